#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "formats/jpeg/codec/jpeg_codec.h"
#include "formats/jpeg/codec/jpeg_quantization.h"
#include "foundation/rounding.h"

// A picture as a file holds it, in coefficients, which become pixels strip by strip.
struct JpegPicture {
  struct Component {
    McuShare share;
    CoefficientPlane blocks;
    std::optional<BlockDequantizer> dequantizer;  // none as long as the component has no coefficients
  };

  int width = 0;
  int height = 0;
  JpegColors colors = JpegColors::kAsStored;
  McuShare largest;
  std::vector<Component> components;

  int StripHeight() const { return kBlockSize * largest.rows; }
  int StripCount() const { return DivideUp(height, StripHeight()); }
  // Writes the strip's rows: grey, red, green and blue, or the four inks as the file has them, one plane each. The last
  // strip may be lower. Several threads may decode strips of a picture at once.
  void DecodeStrip(int strip, std::span<uint8_t* const> planes, ptrdiff_t row_bytes) const;
};
