#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/parallel.h"

// Compresses data into one zlib stream on several cores. The data are cut into blocks of a fixed size that know nothing
// of each other, so the stream is the same whatever the number of cores.
class ParallelDeflate {
 public:
  static constexpr size_t kBlockSize = 1 << 19;  // done within a second, so that the user can give up

  explicit ParallelDeflate(int64_t pixels);  // of the whole picture: for a large one fewer ways are tried

  // All data but the last must be multiples of kBlockSize.
  void Add(std::span<const uint8_t> data, bool last, const ParallelWatch& watch = {});

  std::vector<uint8_t> TakeStream() { return std::move(stream_); }

 private:
  int level_;
  std::vector<uint8_t> stream_;
  static constexpr uint32_t kChecksumOfNothing = 1;  // Adler-32
  uint32_t checksum_ = kChecksumOfNothing;
};

// About how small some data become. Only their beginning is tried, and in haste.
size_t EstimateCompression(std::span<const uint8_t> data);
