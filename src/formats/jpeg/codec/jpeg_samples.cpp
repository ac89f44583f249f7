#include "formats/jpeg/codec/jpeg_samples.h"

#include <algorithm>
#include <cmath>

#include "foundation/rounding.h"

namespace {

// The sample that stands at `place` of a block with only `valid` samples: mirrored at the middle of the smallest half,
// quarter or pair that holds it.
int MirroredPlace(int place, int valid) {
  while (place >= valid) place = (place >= 4 ? 7 : place >= 2 ? 3 : 1) - place;
  return place;
}

using PixelRow = std::array<const uint8_t*, kMaxJpegComponents>;
using SampleRow = std::array<float*, kMaxJpegComponents>;

void ConvertPlainRow(const uint8_t* pixels, int width, float* __restrict samples) {
  for (int i = 0; i < width; ++i) samples[i] = float(pixels[i]) - 128.0f;
}

// Inks are the complements of red, green and blue.
template <bool kInks>
void ConvertColorRow(const PixelRow& pixels, int width, float* __restrict y, float* __restrict cb,
                     float* __restrict cr) {
  const uint8_t *red = pixels[0], *green = pixels[1], *blue = pixels[2];
  const auto light = [](uint8_t sample) { return float(kInks ? 255 - sample : sample); };
  for (int i = 0; i < width; ++i) {
    const float r = light(red[i]), g = light(green[i]), b = light(blue[i]);
    y[i] = 0.299f * r + 0.587f * g + 0.114f * b - 128.0f;
    cb[i] = -0.168736f * r - 0.331264f * g + 0.5f * b;
    cr[i] = 0.5f * r - 0.418688f * g - 0.081312f * b;
  }
}

void RoundRow(float* samples, int width) {
  for (int i = 0; i < width; ++i) samples[i] = std::min(std::floor(samples[i] + 0.5f), 127.0f);
}

void ConvertRow(const SampleLayout& layout, const PixelRow& pixels, int width, const SampleRow& out) {
  if (layout.colors == JpegColors::kYCbCr) ConvertColorRow<false>(pixels, width, out[0], out[1], out[2]);
  if (layout.colors == JpegColors::kYCCK) ConvertColorRow<true>(pixels, width, out[0], out[1], out[2]);
  const size_t converted = layout.colors == JpegColors::kAsStored ? 0 : 3;
  if (!layout.precise)
    for (size_t i = 0; i < converted; ++i) RoundRow(out[i], width);
  for (size_t i = converted; i < layout.shares.size(); ++i) ConvertPlainRow(pixels[i], width, out[i]);
}

// What each pixel of a group gives to a sample, in quarters.
using Quarters = std::array<int, kMaxShare>;

// The quarters for sample `index` of the `count` that stand for a group of `pixels` columns or rows.
Quarters GetQuarters(int pixels, int count, int index, bool blended) {
  Quarters quarters{};
  if (!blended || count == pixels) {
    quarters[DivideUp(index * pixels, count)] = 4;
    return quarters;
  }
  constexpr Quarters kOfTwo[1][1] = {{{2, 2}}};
  constexpr Quarters kOfThree[2][2] = {{{1, 2, 1}}, {{3, 1, 0}, {0, 1, 3}}};
  constexpr Quarters kOfFour[3][3] = {
      {{1, 1, 1, 1}}, {{2, 2, 0, 0}, {0, 0, 2, 2}}, {{4, 0, 0, 0}, {0, 2, 2, 0}, {0, 0, 0, 4}}};
  return (pixels == 2 ? kOfTwo[0] : pixels == 3 ? kOfThree[count - 1] : kOfFour[count - 1])[index];
}

// Means of 2 × 2 samples; the row has an even number of them.
void AverageRows(const float* upper, const float* lower, int half_width, float* means) {
  for (int i = 0; i < half_width; ++i)
    means[i] = (upper[2 * i] + upper[2 * i + 1] + lower[2 * i] + lower[2 * i + 1]) * 0.25f;
}

using GroupRows = std::array<const float*, kMaxShare>;

// Row `index` of those that a smaller component has for a group of rows, which are `groups` whole groups wide.
void ShrinkRows(const SampleLayout& layout, McuShare share, const GroupRows& rows, int groups, int index, float* out) {
  const McuShare largest = layout.largest;
  if (layout.blended && largest == McuShare{2, 2} && share == McuShare{1, 1})
    return AverageRows(rows[0], rows[1], groups, out);

  const Quarters down = GetQuarters(largest.rows, share.rows, index, layout.blended);
  for (int column = 0; column < share.columns; ++column) {
    const Quarters across = GetQuarters(largest.columns, share.columns, column, layout.blended);
    for (int group = 0; group < groups; ++group) {
      float sum = 0;
      for (int y = 0; y < largest.rows; ++y)
        for (int x = 0; x < largest.columns; ++x)
          sum += float(down[y] * across[x]) * rows[y][group * largest.columns + x];
      out[group * share.columns + column] = sum / 16;
    }
  }
}

// Rounds the plane up to whole blocks.
void CompletePlane(SamplePlane& plane, int width, int height) {
  plane.width = DivideUp(width, kBlockSize) * kBlockSize;
  plane.height = DivideUp(height, kBlockSize) * kBlockSize;
  const int last_column = plane.width - kBlockSize, last_row = plane.height - kBlockSize;
  for (int y = 0; y < height; ++y)
    for (int x = width; x < plane.width; ++x)
      plane.Row(y)[x] = plane.Row(y)[last_column + MirroredPlace(x - last_column, width - last_column)];
  for (int y = height; y < plane.height; ++y)
    std::copy_n(plane.Row(last_row + MirroredPlace(y - last_row, height - last_row)), plane.width, plane.Row(y));
}

}  // namespace

int SamplePiece::GetMaxWidth() const {
  const int mcu_width = kBlockSize * layout_.largest.columns;
  return SamplePlane::kMaxWidth / mcu_width * mcu_width;
}

void SamplePiece::Fill(const JpegRows& rows, int left, int width, int height) {
  const McuShare largest = layout_.largest;
  for (int top = 0; top < height; top += largest.rows)
    FillGroup(rows, left, width, top / largest.rows, std::min(largest.rows, height - top));
  for (size_t i = 0; i < layout_.shares.size(); ++i)
    CompletePlane(planes_[i], DivideUp(width * layout_.shares[i].columns, largest.columns),
                  DivideUp(height * layout_.shares[i].rows, largest.rows));
}

void SamplePiece::FillGroup(const JpegRows& rows, int left, int width, int group, int count) {
  const McuShare largest = layout_.largest;
  const size_t components = layout_.shares.size();
  alignas(32) float full_size[kMaxJpegComponents][kMaxShare][SamplePlane::kMaxWidth];  // of the smaller components
  for (int row = 0; row < count; ++row) {
    const int y = group * largest.rows + row;
    PixelRow pixels{};
    SampleRow samples{};
    for (size_t i = 0; i < components; ++i) {
      pixels[i] = rows.planes[i] + y * rows.row_bytes + left;
      samples[i] = layout_.shares[i] == largest ? planes_[i].Row(y) : full_size[i][row];
    }
    ConvertRow(layout_, pixels, width, samples);
  }

  const int groups = DivideUp(width, largest.columns);
  for (size_t i = 0; i < components; ++i) {
    const McuShare share = layout_.shares[i];
    if (share == largest) continue;
    // The last column and the last row complete their groups.
    GroupRows sources{};
    for (int row = 0; row < largest.rows; ++row) {
      float* source = full_size[i][std::min(row, count - 1)];
      std::fill(source + width, source + groups * largest.columns, source[width - 1]);
      sources[row] = source;
    }
    for (int row = 0; row < share.rows; ++row) {
      float* out = planes_[i].Row(group * share.rows + row);
      ShrinkRows(layout_, share, sources, groups, row, out);
      if (!layout_.precise) RoundRow(out, groups * share.columns);
    }
  }
}
