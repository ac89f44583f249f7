#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "formats/gif/lzw_codes.h"
#include "foundation/streams/read_stream.h"

// Reads the image data of a GIF: the minimum code size, data blocks, and the codes packed into them.
class LzwDecoder {
 public:
  explicit LzwDecoder(SReadStream& source, LzwOptions options = {});

  // Fills `indexes`; false when the codes are damaged or end early.
  bool Decode(std::span<uint8_t> indexes);

 private:
  struct Entry {
    uint16_t prefix;
    uint8_t first;  // of the run
    uint8_t last;
  };

  bool ReadRun();  // puts the next code's run into run_; false at the end of the data
  uint32_t ReadCode();
  void AddEntry(uint8_t last);
  void Reset();

  SReadStream& source_;
  int root_bits_;
  uint32_t early_change_;
  int bits_ = 0;
  uint32_t next_code_ = 0;
  uint32_t previous_;
  uint32_t pending_ = 0;
  int pending_bits_ = 0;
  int block_left_ = 0;
  bool blocks_ended_ = false;
  bool ended_ = false;
  std::array<Entry, kMaxCodes> table_;
  std::array<uint8_t, kMaxCodes> run_;  // filled from its end
  size_t run_start_;
};
