#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/parallel.h"

// Compresses data into one zlib stream on several cores. The data are cut into blocks of a fixed size; each is deflated
// with the end of the block before it as its dictionary, so that little is lost, and the stream is the same whatever
// the number of cores.
class ParallelDeflate {
 public:
  static constexpr size_t kBlockSize = 1 << 19;

  ParallelDeflate();

  // All data but the last must be multiples of kBlockSize. `differences` are small numbers that hardly repeat: only
  // their long repetitions are worth a reference.
  void Add(std::span<const uint8_t> data, bool differences, bool last, const ParallelWatch& watch = {});

  std::vector<uint8_t> TakeStream() { return std::move(stream_); }

 private:
  std::vector<uint8_t> stream_;
  std::vector<uint8_t> dictionary_;  // the end of the data before
  uint32_t checksum_;
};
