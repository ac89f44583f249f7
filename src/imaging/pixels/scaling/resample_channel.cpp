#include "imaging/pixels/scaling/resample_channel.h"

#include <algorithm>
#include <cstring>

#include "foundation/memory/scratch_memory.h"
#include "framework/core/progress_scope.h"
#include "imaging/pixels/scaling/axis_taps.h"
#include "imaging/pixels/scaling/color_spread.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/pixels/scaling/transpose.h"
#include "imaging/pixels/tiles/channel_bands.h"

using Tamarind::Channel;
using Tamarind::EdgeMode;

namespace {

// Both directions work on pieces that fit into a scratch buffer: kMixedLines lines and so many samples of each.
constexpr int32_t kSamples = int32_t(StScratchBuffer::kDefaultSize) / kMixedLines;

// Calls `scale` for runs of new samples from `begin` to `end` with the source samples that each run needs.
template <class Scale>
void ForEachRun(const AxisTaps& taps, int32_t begin, int32_t end, Scale scale) {
  const auto first = [&](int32_t sample) { return taps.first[size_t(sample)]; };
  while (begin < end) {
    int32_t run_end = begin + 1;
    while (run_end < end && run_end - begin < kSamples && first(run_end) + taps.count - first(begin) <= kSamples) {
      ++run_end;
    }
    scale(begin, run_end, first(begin), first(run_end - 1) + taps.count);
    begin = run_end;
  }
}

Channel ScaleWidth(const Channel& source, const AxisTaps& taps, const GRect& bounds, LProgressScope* progress) {
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    const int32_t lines = band.Height();
    ForEachRun(taps, 0, band.Width(), [&](int32_t begin, int32_t end, int32_t source_begin, int32_t source_end) {
      const int32_t source_count = source_end - source_begin;
      StScratchBuffer pixels(size_t(source_count) * size_t(lines));
      source.ReadPixels({source_begin, band.top, source_end, band.bottom}, pixels.data(), source_count, 1,
                        EdgeMode::kRepeat);
      // Columns become rows, so that a whole column is mixed at a time, and back.
      StScratchBuffer columns(pixels.size()), scaled(size_t(end - begin) * size_t(lines));
      TransposeBytes(pixels.data(), source_count, lines, source_count, columns.data(), lines);
      for (int32_t x = begin; x < end; ++x) {
        MixSamples(columns.data() + ptrdiff_t{taps.first[size_t(x)] - source_begin} * lines, lines,
                   taps.GetWeights(size_t(x)), lines, scaled.data() + ptrdiff_t{x - begin} * lines);
      }
      TransposeBytes(scaled.data(), lines, end - begin, lines, result + begin, band.Width());
    });
  };
  return Tamarind::MakeChannelInBands(bounds, scale_band, progress);
}

Channel ScaleHeight(const Channel& source, const AxisTaps& taps, const GRect& bounds, LProgressScope* progress) {
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    const auto scale_run = [&](int32_t begin, int32_t end, int32_t source_begin, int32_t source_end) {
      StScratchBuffer pixels(size_t(source_end - source_begin) * size_t(kMixedLines));
      for (int32_t left = 0; left < band.Width(); left += kMixedLines) {
        const int32_t lines = std::min(kMixedLines, band.Width() - left);
        source.ReadPixels({band.left + left, source_begin, band.left + left + lines, source_end}, pixels.data(),
                          kMixedLines, 1, EdgeMode::kRepeat);
        for (int32_t y = begin; y < end; ++y) {
          MixSamples(pixels.data() + ptrdiff_t{taps.first[size_t(y)] - source_begin} * kMixedLines, kMixedLines,
                     taps.GetWeights(size_t(y)), lines,
                     result + ptrdiff_t{bounds.top + y - band.top} * band.Width() + left);
        }
      }
    };
    ForEachRun(taps, band.top - bounds.top, band.bottom - bounds.top, scale_run);
  };
  return Tamarind::MakeChannelInBands(bounds, scale_band, progress);
}

Channel TakeNearest(const Channel& source, const GRect& bounds, LProgressScope* progress) {
  const GRect& from = source.GetBounds();
  const auto take_band = [&](const GRect& band, uint8_t* result) {
    std::vector<uint8_t> row(size_t(from.Width()));
    int32_t row_before = from.top - 1;
    for (int32_t y = band.top; y < band.bottom; ++y, result += band.Width()) {
      const int32_t source_y = from.top + int32_t((int64_t{y} - bounds.top) * from.Height() / bounds.Height());
      if (source_y == row_before) {
        std::memcpy(result, result - band.Width(), size_t(band.Width()));
        continue;
      }
      source.ReadPixels({from.left, source_y, from.right, source_y + 1}, row.data(), from.Width());
      for (int32_t x = 0; x < band.Width(); ++x) result[x] = row[size_t(int64_t{x} * from.Width() / band.Width())];
      row_before = source_y;
    }
  };
  return Tamarind::MakeChannelInBands(bounds, take_band, progress);
}

}  // namespace

Channel ResampleChannel(const Channel& source, const GRect& source_rect, const GRect& destination_rect,
                        ResampleMethod method, LProgressScope* progress) {
  if (destination_rect.IsEmpty()) return Channel();
  if (const auto value = source.GetKnownValue(source.GetBounds())) return Channel(destination_rect, *value);
  if (method == ResampleMethod::kNearest) return TakeNearest(source, destination_rect, progress);

  const bool bicubic = method != ResampleMethod::kBilinear;
  const AxisTaps across = MakeAxisTaps(source_rect.left, source_rect.right, destination_rect.Width(), bicubic);
  const AxisTaps down = MakeAxisTaps(source_rect.top, source_rect.bottom, destination_rect.Height(), bicubic);
  LProgressScope first_half(progress, 0.5);
  // The direction that leaves fewer pixels for the second pass comes first.
  const GRect narrow{destination_rect.left, source_rect.top, destination_rect.right, source_rect.bottom};
  const GRect low{source_rect.left, destination_rect.top, source_rect.right, destination_rect.bottom};
  if (narrow.Area() <= low.Area()) {
    const Channel scaled = ScaleWidth(source, across, narrow, &first_half);
    LProgressScope second_half(progress, 1);
    return ScaleHeight(scaled, down, destination_rect, &second_half);
  }
  const Channel scaled = ScaleHeight(source, down, low, &first_half);
  LProgressScope second_half(progress, 1);
  return ScaleWidth(scaled, across, destination_rect, &second_half);
}

void ResampleImage(Tamarind::ImageTileArray& image, const GRect& source_rect, const GRect& destination_rect,
                   ResampleMethod method, LProgressScope* progress) {
  Tamarind::ImageTileArray result = image;
  if (method != ResampleMethod::kNearest) SpreadColors(result);
  result.ProcessChannels(
      [&](Channel& channel, uint8_t, LProgressScope& step) {
        channel = ResampleChannel(channel, source_rect, destination_rect, method, &step);
      },
      progress);
  image = result;
}
