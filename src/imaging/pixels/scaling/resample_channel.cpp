#include "imaging/pixels/scaling/resample_channel.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "foundation/memory/scratch_memory.h"
#include "framework/core/progress_scope.h"
#include "imaging/pixels/scaling/axis_taps.h"
#include "imaging/pixels/scaling/color_spread.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/pixels/scaling/mixed_pixels.h"
#include "imaging/pixels/scaling/transpose.h"
#include "imaging/pixels/tiles/channel_bands.h"

using Tamarind::Channel;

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

Channel ScaleWidth(const MixedPixels& source, const AxisTaps& taps, const GRect& bounds, LProgressScope* progress) {
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    const int32_t lines = band.Height();
    ForEachRun(taps, 0, band.Width(), [&](int32_t begin, int32_t end, int32_t source_begin, int32_t source_end) {
      // Columns become rows, so that a whole column is mixed at a time, and back.
      StScratchBuffer scaled(size_t(end - begin) * size_t(lines));
      const auto mix = [&](const auto* columns, auto* mixed) {
        for (int32_t x = begin; x < end; ++x) {
          MixSamples(columns + ptrdiff_t{taps.first[size_t(x)] - source_begin} * lines, lines,
                     taps.GetWeights(size_t(x)), lines, mixed + ptrdiff_t{x - begin} * lines);
        }
      };
      source.MixBand({band.top, source_begin, band.bottom, source_end}, true, scaled.data(), scaled.size(), mix);
      TransposeBytes(scaled.data(), lines, end - begin, lines, result + begin, band.Width());
    });
  };
  return Tamarind::MakeChannelInBands(bounds, scale_band, progress);
}

Channel ScaleHeight(const MixedPixels& source, const AxisTaps& taps, const GRect& bounds, LProgressScope* progress) {
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    const auto scale_run = [&](int32_t begin, int32_t end, int32_t source_begin, int32_t source_end) {
      StScratchBuffer scaled(size_t(end - begin) * size_t(kMixedLines));
      for (int32_t left = 0; left < band.Width(); left += kMixedLines) {
        const int32_t lines = std::min(kMixedLines, band.Width() - left);
        const auto mix = [&](const auto* rows, auto* mixed) {
          for (int32_t y = begin; y < end; ++y) {
            MixSamples(rows + ptrdiff_t{taps.first[size_t(y)] - source_begin} * lines, lines,
                       taps.GetWeights(size_t(y)), lines, mixed + ptrdiff_t{y - begin} * lines);
          }
        };
        source.MixBand({source_begin, band.left + left, source_end, band.left + left + lines}, false, scaled.data(),
                       size_t(end - begin) * size_t(lines), mix);
        for (int32_t y = begin; y < end; ++y) {
          std::copy_n(scaled.data() + ptrdiff_t{y - begin} * lines, lines,
                      result + ptrdiff_t{bounds.top + y - band.top} * band.Width() + left);
        }
      }
    };
    ForEachRun(taps, band.top - bounds.top, band.bottom - bounds.top, scale_run);
  };
  return Tamarind::MakeChannelInBands(bounds, scale_band, progress);
}

// One direction of scaling, and the pixels that it makes.
struct Pass {
  decltype(ScaleWidth)& scale;
  AxisTaps taps;
  GRect bounds;

  Channel Scale(const Channel& pixels, const Channel* alpha, LProgressScope* progress) const {
    if (const auto value = pixels.GetKnownValue(pixels.GetBounds())) return Channel(bounds, *value);
    return scale(MixedPixels(pixels, alpha), taps, bounds, progress);
  }
};

// The direction that leaves fewer pixels for the second pass comes first.
std::array<Pass, 2> MakePasses(const GRect& source, const GRect& destination, ResampleMethod method) {
  const bool bicubic = method != ResampleMethod::kBilinear;
  const AxisTaps across = MakeAxisTaps(source.left, source.right, destination.Width(), bicubic);
  const AxisTaps down = MakeAxisTaps(source.top, source.bottom, destination.Height(), bicubic);
  const GRect narrow{destination.left, source.top, destination.right, source.bottom};
  const GRect low{source.left, destination.top, source.right, destination.bottom};
  if (narrow.Area() <= low.Area()) return {{{ScaleWidth, across, narrow}, {ScaleHeight, down, destination}}};
  return {{{ScaleHeight, down, low}, {ScaleWidth, across, destination}}};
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

  const auto [first, second] = MakePasses(source_rect, destination_rect, method);
  LProgressScope first_half(progress, 0.5);
  const Channel scaled = first.Scale(source, nullptr, &first_half);
  LProgressScope second_half(progress, 1);
  return second.Scale(scaled, nullptr, &second_half);
}

void ResampleImage(Tamarind::ImageTileArray& image, const GRect& source_rect, const GRect& destination_rect,
                   ResampleMethod method, LProgressScope* progress) {
  Tamarind::ImageTileArray result = image;
  if (method == ResampleMethod::kNearest || image.IsOpaque() || destination_rect.IsEmpty()) {
    result.ProcessChannels(
        [&](Channel& channel, uint8_t, LProgressScope& step) {
          channel = ResampleChannel(channel, source_rect, destination_rect, method, &step);
        },
        progress);
  } else {
    SpreadColors(result);
    const auto scale_all = [&](const Pass& pass, double end) {
      const Channel alpha = result.GetChannel(Tamarind::kAlphaChannel);
      LProgressScope part(progress, end);
      result.ProcessChannels(
          [&](Channel& channel, uint8_t, LProgressScope& step) {
            const bool is_color = &channel != &result.GetChannel(Tamarind::kAlphaChannel);
            channel = pass.Scale(channel, is_color ? &alpha : nullptr, &step);
          },
          &part);
    };
    const auto [first, second] = MakePasses(source_rect, destination_rect, method);
    scale_all(first, 0.5);
    scale_all(second, 1);
  }
  image = result;
}
