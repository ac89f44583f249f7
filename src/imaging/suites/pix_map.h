#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/suites/short_rect.h"

// Describes packed pixels that somebody else owns: a mask of bits, or a piece of the screen. A new one is a mask.
struct PixMap {
  static constexpr int32_t k72PixelsPerInch = 72 << 16;

  uint8_t* base = nullptr;
  uint16_t row_bytes = 0;  // the highest bit is a flag
  CRect bounds;
  int16_t version = 0;
  int16_t pack_type = 0;
  int32_t pack_size = 0;
  int32_t horizontal_resolution = k72PixelsPerInch;
  int32_t vertical_resolution = k72PixelsPerInch;
  int16_t pixel_type = 0;
  int16_t pixel_size = 1;  // in bits
  int16_t component_count = 1;
  int16_t component_size = 1;
  int32_t plane_bytes = 0;
  const void* color_table = nullptr;
  int32_t reserved = 0;

  ptrdiff_t GetRowBytes() const { return row_bytes & 0x7FFF; }
  uint8_t* Row(int32_t v) const { return base + (v - bounds.top) * GetRowBytes(); }
};
