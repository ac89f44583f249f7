#include "metadata/hidden_colors.h"

#include <algorithm>

#include "formats/png/parallel_deflate.h"
#include "formats/png/png_filter.h"
#include "foundation/exceptions.h"
#include "foundation/png/png_row_reader.h"
#include "foundation/rounding.h"
#include "platform/memory.h"

namespace {

// Sets pixels to 0 whose last sample, the alpha, is 0. Answers whether one of them had a colour.
bool ClearTransparentPixels(std::span<uint8_t> row, size_t pixel_bytes, size_t alpha_bytes) {
  const auto is_zero = [](uint8_t byte) { return byte == 0; };
  bool found = false;
  for (; !row.empty(); row = row.subspan(pixel_bytes)) {
    const std::span<uint8_t> pixel = row.first(pixel_bytes);
    if (!std::ranges::all_of(pixel.last(alpha_bytes), is_zero) || std::ranges::all_of(pixel, is_zero)) continue;
    std::ranges::fill(pixel, uint8_t(0));
    found = true;
  }
  return found;
}

// Gives all transparent pixels the same index: where their colours are equal, different ones would still tell what was
// there. Answers whether they differed.
bool MergeTransparentIndexes(std::span<uint8_t> row, int bits, std::span<const uint8_t> transparent) {
  const int most = (1 << bits) - 1, first = transparent[0];
  bool found = false;
  for (uint8_t& byte : row) {
    for (int shift = 8 - bits; shift >= 0; shift -= bits) {
      const int index = byte >> shift & most;
      if (index == first || !std::ranges::binary_search(transparent, index)) continue;
      byte ^= uint8_t((index ^ first) << shift);
      found = true;
    }
  }
  return found;
}

}  // namespace

PngHiddenColors::PngHiddenColors(std::span<const uint8_t> header, std::span<const uint8_t> transparency) {
  constexpr size_t kHeaderSize = 13;
  if (header.size() < kHeaderSize) return;
  const uint8_t depth = header[8], type = header[9];
  const bool has_alpha = type == uint8_t(PngColorType::kGrayAlpha) || type == uint8_t(PngColorType::kRGBA);
  const bool is_sound = has_alpha ? depth == 8 || depth == 16 : depth == 1 || depth == 2 || depth == 4 || depth == 8;
  if (!is_sound || (!has_alpha && type != uint8_t(PngColorType::kPalette))) return;
  color_type_ = PngColorType(type);
  bit_depth_ = depth;
  interlaced_ = header[12] != 0;
  if (has_alpha) return;
  for (size_t i = 0; i < std::min<size_t>(transparency.size(), 256); ++i)
    if (transparency[i] == 0) transparent_.push_back(uint8_t(i));
}

std::vector<uint8_t> PngHiddenColors::RemoveFromPalette(std::span<const uint8_t> colors) const {
  std::vector<uint8_t> left(colors.begin(), colors.end());
  for (const size_t index : transparent_)
    if (3 * index + 3 <= left.size()) std::fill_n(left.begin() + ptrdiff_t(3 * index), 3, uint8_t(0));
  return left;
}

bool PngHiddenColors::RemoveFromRow(std::span<uint8_t> row) const {
  if (color_type_ == PngColorType::kPalette) return MergeTransparentIndexes(row, bit_depth_, transparent_);
  const size_t sample_bytes = bit_depth_ / 8;
  return ClearTransparentPixels(row, GetSampleCount(color_type_) * sample_bytes, sample_bytes);
}

std::vector<uint8_t> PngHiddenColors::RemoveFromRows(std::vector<uint8_t> packed, int32_t width, int32_t height) const {
  const bool is_indexed = color_type_ == PngColorType::kPalette;
  if (color_type_ == PngColorType::kRGB || (is_indexed && transparent_.size() < 2)) return packed;
  const size_t pixel_bits = GetSampleCount(color_type_) * bit_depth_, pixel_bytes = DivideUp(pixel_bits, 8);
  const auto get_bytes = [&](int32_t pixels) { return DivideUp(size_t(pixels) * pixel_bits, 8); };
  std::vector<uint8_t> filtered;
  bool found = false;
  try {
    const size_t filtered_bytes = 1 + get_bytes(width);
    PngRowReader rows(packed, height, filtered_bytes, pixel_bytes, "");
    platform::RequireMemory(uint64_t(height) * (filtered_bytes + sizeof(PngScanline)));
    const PngPass* pass = nullptr;
    std::vector<uint8_t> row, above;
    for (const PngScanline& line : ListScanlines(width, height, interlaced_)) {
      row = rows.Read(line.pass, get_bytes(line.pixels));
      found |= RemoveFromRow(row);
      if (line.pass != pass) above.assign(row.size(), 0);
      pass = line.pass;
      const size_t start = filtered.size();
      filtered.resize(start + 1 + row.size());
      FilterRow(rows.GetFilter(), row, above.data(), pixel_bytes, &filtered[start]);
      row.swap(above);
    }
  } catch (const NanoTrellis::OperationFailedException&) {
    found = true;  // nobody knows what else is in there
  }
  if (!found) return packed;
  ParallelDeflate deflate(int64_t{width} * height);
  deflate.Add(filtered, true);
  return deflate.TakeStream();
}
