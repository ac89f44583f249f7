/*
 * Resizes one plane of bytes in up to two passes, one for each direction. ScalePlane maps the
 * bounds and chooses the order. ScaleWidth works in bands: it turns rows into columns, averages
 * boxes and mixes samples as the ResizeTable says, and turns the result back. ScaleHeight is the
 * same pass on a transposed channel.
 */
#include "imaging/core/scaling/plane_scaler.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

#include "framework/core/progress_scope.h"
#include "imaging/core/pixels/channel_bands.h"
#include "imaging/core/scaling/mix_samples.h"
#include "imaging/core/scaling/transpose.h"
#include "imaging/geometry/resize_table.h"

using Tamarind::Channel;
using Tamarind::EdgeMode;

namespace {

// So many samples beyond each end are at hand: the widest kernel reaches no further.
constexpr int32_t kMargin = 10;

// In the functions below, the samples of all lines with one position lie side by side, `lines` bytes in all.

uint8_t MeanOf(uint32_t sum, uint32_t count) {
  // Larger boxes are divided by their reciprocal, as the editor does.
  return uint8_t(count <= 8 ? (sum + count / 2) / count : (sum + count / 2) * ((1u << 24) / count) >> 24);
}

// Takes the mean of each box of samples, in place.
void AverageBoxes(uint8_t* samples, const std::vector<int32_t>& boxes, int32_t lines) {
  // Reading stays ahead of writing: a box of one or more samples leaves one mean, so nothing is
  // overwritten before it is added up.
  const uint8_t* box = samples;
  for (const int32_t count : boxes) {
    // There is room for kMixedLines lines, so a band may have no more.
    std::array<uint32_t, kMixedLines> sums{};
    for (int32_t i = 0; i < count; ++i, box += lines) {
      for (int32_t line = 0; line < lines; ++line) sums[size_t(line)] += box[line];
    }
    // Above 8 samples the truncated reciprocal can differ from a true division: a sum of 1005 over
    // 10 gives 100, not 101. The product fits 32 bits, because the sum is at most 255 times the
    // count.
    for (int32_t line = 0; line < lines; ++line) *samples++ = MeanOf(sums[size_t(line)], uint32_t(count));
  }
}

// Repeats the first and the last of `count` samples.
void FillMargins(uint8_t* samples, size_t count, int32_t lines) {
  const size_t size = size_t(lines);
  uint8_t* const end = samples + count * size;
  for (size_t i = 1; i <= kMargin; ++i) {
    std::memcpy(samples - i * size, samples, size);
    std::memcpy(end + (i - 1) * size, end - size, size);
  }
}

void ScaleLines(uint8_t* samples, const ResizeTable& table, int32_t lines, uint8_t* result) {
  if (!table.boxes.empty()) {
    AverageBoxes(samples, table.boxes, lines);
    // The margins still hold source samples, and the list may have grown shorter, so they are made
    // anew from the means. The positions below then count boxes, not source samples.
    FillMargins(samples, table.boxes.size(), lines);
  }
  for (size_t i = 0; i < table.positions.size(); ++i, result += lines) {
    const uint8_t* sample = samples + ptrdiff_t{table.positions[i]} * lines;
    if (table.phases.empty()) {
      std::memcpy(result, sample, size_t(lines));
    } else {
      MixSamples(sample + ptrdiff_t{table.kernel.GetFirstTap()} * lines, lines,
                 table.kernel.GetWeights(table.phases[i]), lines, result);
    }
  }
}

Channel ScaleWidth(const Channel& source, const ResizeAxis& axis, Interpolation interpolation,
                   LProgressScope* progress) {
  const ResizeTable table = MakeResizeTable(axis, interpolation);
  const int32_t read_count = axis.source_high - axis.source_low + 2 * kMargin;
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    const int32_t lines = band.Height();
    std::vector<uint8_t> rows(size_t(read_count) * size_t(lines)), columns(rows.size()), scaled(size_t(band.Area()));
    source.ReadPixels({axis.source_low - kMargin, band.top, axis.source_high + kMargin, band.bottom}, rows.data(),
                      read_count, 1, EdgeMode::kRepeat);
    TransposeBytes(rows.data(), read_count, lines, read_count, columns.data(), lines);
    // Position 0 is the sample at source_low; the kMargin positions before it serve kernels that
    // reach back.
    ScaleLines(columns.data() + ptrdiff_t{kMargin} * lines, table, lines, scaled.data());
    TransposeBytes(scaled.data(), lines, band.Width(), lines, result, band.Width());
  };
  const GRect& from = source.GetBounds();
  return Tamarind::MakeChannelInBands({axis.target_low, from.top, axis.target_high, from.bottom}, scale_band, progress);
}

Channel ScaleHeight(const Channel& source, const ResizeAxis& axis, Interpolation interpolation,
                    LProgressScope* progress) {
  // Transposing lays the vertical axis flat, so `axis` holds top and bottom where ScaleWidth
  // expects left and right.
  return TransposeChannel(ScaleWidth(TransposeChannel(source), axis, interpolation, progress));
}

}  // namespace

Channel ScalePlane(const Channel& source, const RectMapping& mapping, Interpolation interpolation,
                   LProgressScope* progress) {
  const GRect& from = source.GetBounds();
  const GRect to = mapping.MapRect(from);
  const FloatMatrix matrix = mapping.GetMatrix();
  // Each axis holds both the whole-pixel bounds and the edges as the matrix maps them. A pass
  // changes the bounds in its own direction only, so both axes stay valid in either order.
  const ResizeAxis across{
      from.left, from.right, to.left, to.right, matrix.MapX(from.left, 0), matrix.MapX(from.right, 0)};
  const ResizeAxis down{
      from.top, from.bottom, to.top, to.bottom, matrix.MapY(0, from.top), matrix.MapY(0, from.bottom)};

  // From 1000 by 100 to 100 by 200, width first leaves 100 * 100 pixels in between and height
  // first 1000 * 200, so width goes first.
  const bool scales_width = from.Width() != to.Width(), scales_height = from.Height() != to.Height();
  // The direction that leaves fewer pixels for the second pass comes first.
  const bool width_first = int64_t{from.Height()} * to.Width() <= int64_t{from.Width()} * to.Height();
  LProgressScope first(progress, scales_width && scales_height ? 0.5 : 1);
  Channel result = source;
  if (scales_width && width_first) result = ScaleWidth(result, across, interpolation, &first);
  if (scales_height) {
    LProgressScope second(progress);
    result = ScaleHeight(result, down, interpolation, scales_width && width_first ? &second : &first);
  }
  if (scales_width && !width_first) {
    LProgressScope second(progress);
    result = ScaleWidth(result, across, interpolation, &second);
  }
  // A direction that wasn't scaled still has the source's origin, so the place is set at the end.
  result.SetOrigin(to.Origin());
  return result;
}
