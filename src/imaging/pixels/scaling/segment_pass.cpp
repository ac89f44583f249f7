#include "imaging/pixels/scaling/segment_pass.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "foundation/exceptions.h"
#include "imaging/geometry/float_rect.h"
#include "imaging/geometry/resize_table.h"
#include "imaging/pixels/scaling/mix_band.h"
#include "imaging/suites/resample/resample_suite.h"

namespace {

constexpr double kSparsest = 0.7;  // a kernel that steps further than this leaves samples out
constexpr double kSegmentUnits = 256;

static_assert(ResampleSuite::MarginBefore(16) <= kLineMargin && ResampleSuite::MarginBehind(16) <= kLineMargin);

int32_t CountKeptSamples(int32_t width, Interval length) {
  const double longest = std::max(std::abs(length.start), std::abs(length.end));
  return std::clamp(RoundToLong(longest / kSparsest), 1, width);
}

Interval Times(Interval interval, double factor) { return {interval.start * factor, interval.end * factor}; }

}  // namespace

MixedChannels ShearLinesPass(bool horizontal, const MixedChannels& source, const Segments& segments,
                             Interpolation interpolation, Background background, bool pre_reduce) {
  const VRect from = AsRows(segments.source, horizontal), to = AsRows(segments.target, horizontal);
  NanoTrellis::Require(from.Height() == to.Height());
  if (from.IsEmpty()) return MixedChannels(source.size());
  const bool is_nearest = interpolation == Interpolation::kNearest;
  const int32_t width = pre_reduce && !is_nearest ? CountKeptSamples(from.Width(), segments.length) : from.Width();
  const std::vector<int32_t> boxes = MakeEvenBoxes(from.Width(), width < from.Width() ? width : 0);
  const ResampleKernel kernel = is_nearest ? ResampleKernel{} : MakeResampleKernel(interpolation);

  return MakeInBands(source.size(), segments.target, horizontal, !horizontal, [&](const VRect& band, uint8_t* result) {
    const int32_t first = AsRows(band, horizontal).top - to.top, lines = AsRows(band, horizontal).Height();
    const VRect read = WithLineMargins({from.top + first, from.left, from.top + first + lines, from.right});
    std::array<int32_t, kBandLines> starts, lengths;
    for (int32_t i = 0; i < lines; ++i) {
      const double share = (first + i + 0.5) / to.Height(), length = segments.length.At(share);
      // The suite measures from the centre of the first sample, on both sides.
      const double start = segments.start.At(share) + (length / width - 1) / 2;
      starts[size_t(i)] = FloorAndClampToLong(start * kSegmentUnits + 0.5);
      lengths[size_t(i)] = FloorAndClampToLong(length * kSegmentUnits + 0.5);
    }
    const auto shear = [&]<class Sample>(Sample* samples, Background edges, Sample* sheared) {
      const ptrdiff_t line_bytes = read.Width() * ptrdiff_t{sizeof(Sample)};
      samples += kLineMargin;
      if (!boxes.empty()) {
        ResampleSuite::BoxReduceH(samples, samples, lines, width, boxes.data(), line_bytes, line_bytes);
        for (int32_t i = 0; i < lines; ++i) FillMargins(samples + ptrdiff_t{i} * read.Width(), size_t(width), 1, edges);
      }
      ResampleSuite::ResampleRows<Sample>({kernel.taps, kernel.weights}, samples, sheared, lines, width, to.Width(),
                                          starts.data(), lengths.data(), line_bytes,
                                          to.Width() * ptrdiff_t{sizeof(Sample)}, is_nearest);
    };
    MixBand(source, background, AsRows(read, horizontal), !horizontal, result, size_t(band.Area()), shear);
  });
}

MixedChannels ShearRows(const MixedChannels& source, const VRect& source_rect, const VRect& target, Interval start,
                        Interval scale, Interpolation interpolation, Background background) {
  return ShearLinesPass(true, source, {source_rect, target, start, Times(scale, source_rect.Width())}, interpolation,
                        background, false);
}

MixedChannels ShearColumns(const MixedChannels& source, const VRect& source_rect, const VRect& target, Interval start,
                           Interval scale, Interpolation interpolation, Background background) {
  return ShearLinesPass(false, source, {source_rect, target, start, Times(scale, source_rect.Height())}, interpolation,
                        background, false);
}
