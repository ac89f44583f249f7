#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "foundation/png/png_scanlines.h"
#include "platform/png_prediction.h"

struct z_stream_s;

// Unpacks the rows of a PNG picture from the content of its IDAT chunks, and undoes their filters.
class PngRowReader {
 public:
  // Data that is damaged or ends early raises the message `bad_file`: at once when it can't hold that many rows, so
  // that a header's promise costs no memory.
  PngRowReader(std::span<const uint8_t> data, int32_t height, size_t row_bytes, size_t pixel_bytes,
               const char* bad_file);

  const std::vector<uint8_t>& Read(const PngPass* pass, size_t row_bytes);  // good until the next call
  platform::PngFilter GetFilter() const { return filter_; }                 // which the file uses for that row

 private:
  struct EndInflating {
    void operator()(z_stream_s* stream) const;
  };

  void Inflate(std::span<uint8_t> out);

  std::span<const uint8_t> data_;
  const size_t pixel_bytes_;
  const char* const bad_file_;
  std::unique_ptr<z_stream_s, EndInflating> stream_;
  const PngPass* pass_ = nullptr;
  platform::PngFilter filter_ = platform::PngFilter::kNone;
  std::vector<uint8_t> row_;
  std::vector<uint8_t> above_;
};
