#include "formats/jpeg/codec/jpeg_samples.h"

#include <algorithm>

namespace {

// The sample that stands at `place` of a block with only `valid` samples: mirrored at the middle of the smallest half,
// quarter or pair that holds it.
int MirroredPlace(int place, int valid) {
  while (place >= valid) place = (place >= 4 ? 7 : place >= 2 ? 3 : 1) - place;
  return place;
}

void ConvertGrayRow(const uint8_t* gray, int width, float* __restrict y) {
  for (int i = 0; i < width; ++i) y[i] = float(gray[i]) - 128.0f;
}

void ConvertColorRow(const std::array<const uint8_t*, 3>& rgb, int width, float* __restrict y, float* __restrict cb,
                     float* __restrict cr) {
  const uint8_t *red = rgb[0], *green = rgb[1], *blue = rgb[2];
  for (int i = 0; i < width; ++i) {
    const float r = red[i], g = green[i], b = blue[i];
    y[i] = 0.299f * r + 0.587f * g + 0.114f * b - 128.0f;
    cb[i] = -0.168736f * r - 0.331264f * g + 0.5f * b;
    cr[i] = 0.5f * r - 0.418688f * g - 0.081312f * b;
  }
}

// Means of 2 × 2 samples; the row has an even number of them.
void AverageRows(const float* upper, const float* lower, int half_width, float* means) {
  for (int i = 0; i < half_width; ++i)
    means[i] = (upper[2 * i] + upper[2 * i + 1] + lower[2 * i] + lower[2 * i + 1]) * 0.25f;
}

// Rounds the plane up to whole blocks.
void CompletePlane(SamplePlane& plane, int width, int height) {
  plane.width = (width + kBlockSize - 1) / kBlockSize * kBlockSize;
  plane.height = (height + kBlockSize - 1) / kBlockSize * kBlockSize;
  const int last_column = plane.width - kBlockSize, last_row = plane.height - kBlockSize;
  for (int y = 0; y < height; ++y)
    for (int x = width; x < plane.width; ++x)
      plane.Row(y)[x] = plane.Row(y)[last_column + MirroredPlace(x - last_column, width - last_column)];
  for (int y = height; y < plane.height; ++y)
    std::copy_n(plane.Row(last_row + MirroredPlace(y - last_row, height - last_row)), plane.width, plane.Row(y));
}

std::array<const uint8_t*, 3> PixelRow(const JpegRows& rows, int left, int y) {
  const ptrdiff_t offset = y * rows.row_bytes + left;
  return {rows.planes[0] + offset, rows.planes[1] + offset, rows.planes[2] + offset};
}

}  // namespace

void SamplePiece::Fill(const JpegRows& rows, int left, int width, int height, int components, bool subsampled) {
  if (components == 1) {
    for (int y = 0; y < height; ++y)
      ConvertGrayRow(rows.planes[0] + y * rows.row_bytes + left, width, planes_[0].Row(y));
  } else if (subsampled) {
    FillSubsampled(rows, left, width, height);
  } else {
    for (int y = 0; y < height; ++y)
      ConvertColorRow(PixelRow(rows, left, y), width, planes_[0].Row(y), planes_[1].Row(y), planes_[2].Row(y));
  }
  const int divisor = subsampled ? 2 : 1;
  CompletePlane(planes_[0], width, height);
  for (int i = 1; i < components; ++i)
    CompletePlane(planes_[i], (width + divisor - 1) / divisor, (height + divisor - 1) / divisor);
}

void SamplePiece::FillSubsampled(const JpegRows& rows, int left, int width, int height) {
  // Two rows of either colour at full size; an odd number of columns or rows is completed by the last one.
  float colors[2][2][kMaxWidth + 1];
  for (int y = 0; y < height; ++y) {
    float *cb = colors[0][y % 2], *cr = colors[1][y % 2];
    ConvertColorRow(PixelRow(rows, left, y), width, planes_[0].Row(y), cb, cr);
    cb[width] = cb[width - 1];
    cr[width] = cr[width - 1];
    if (y % 2 == 0 && y + 1 < height) continue;
    for (int i = 0; i < 2; ++i) AverageRows(colors[i][0], colors[i][y % 2], (width + 1) / 2, planes_[i + 1].Row(y / 2));
  }
}
