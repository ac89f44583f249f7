#pragma once

#include <isa-l/igzip_lib.h>

#include <future>
#include <memory>

#include "host/big_endian.h"

// Unpacks the pixels of a PNG file in half the time that libpng takes, ahead of it and on another core. For libpng they
// remain a file, whose chunks hold them as they are.
class PngPixels {
 public:
  explicit PngPixels(std::span<const uint8_t> file);  // from the pixels on

  // The next chunks. Their checksums mean nothing: those of the file have been checked. None follow on damaged data.
  std::span<const uint8_t> Read();
  // What follows the pixels.
  std::span<const uint8_t> GetRest();

 private:
  size_t Unpack(bool is_start);
  bool FillBlock(uint8_t* block);

  BigEndianReader file_;
  inflate_state state_;
  std::unique_ptr<uint8_t[]> chunks_, next_chunks_;
  std::future<size_t> next_size_;
};
