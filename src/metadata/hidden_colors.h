#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "formats/png/png_writer.h"

// Takes out of a PNG file's picture what its transparent pixels hide: who has cut something away doesn't want to
// publish it. Everything looks as before, and keeps its depth and interlacing.
class PngHiddenColors {
 public:
  // The data of the file's chunks IHDR and tRNS; the latter is empty where there is none.
  PngHiddenColors(std::span<const uint8_t> header, std::span<const uint8_t> transparency);

  // Makes the transparent colours of a palette black.
  std::vector<uint8_t> RemoveFromPalette(std::span<const uint8_t> colors) const;

  // Answers the packed rows of the picture, or of a frame, without hidden colours; `packed` as it is when there are
  // none. Of damaged rows those are left that can be read.
  std::vector<uint8_t> RemoveFromRows(std::vector<uint8_t> packed, int32_t width, int32_t height) const;

 private:
  bool RemoveFromRow(std::span<uint8_t> row) const;  // answers whether there were any

  PngColorType color_type_ = PngColorType::kRGB;  // also stands for others that can't hide anything
  uint8_t bit_depth_ = 8;
  bool interlaced_ = false;
  std::vector<uint8_t> transparent_;  // indexes of the palette, in order
};
