#include "imaging/pixels/scaling/resample_channel.h"

#include <algorithm>
#include <array>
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

// Pixels to be scaled. Colours have an alpha, and count as much as they are seen; others have none.
struct Source {
  const Channel& pixels;
  const Channel* alpha = nullptr;
};

// A part of a source in memory, where pixels that are mixed lie some bytes apart.
class SourcePart {
 public:
  explicit SourcePart(size_t size) : pixels_(size), alphas_(size) {}

  template <class ReadPixels>
  void Read(const Source& source, const GRect& rect, ReadPixels read) {
    read(source.pixels, rect, pixels_.data());
    is_opaque_ = source.alpha == nullptr || source.alpha->IsAllFull(rect);
    if (!is_opaque_) read(*source.alpha, rect, alphas_.data());
  }

  void Mix(ptrdiff_t first, ptrdiff_t step, std::span<const int16_t> weights, int32_t lines, uint8_t* result) const {
    if (is_opaque_) {
      MixSamples(pixels_.data() + first, step, weights, lines, result);
    } else {
      MixSamplesByAlpha(pixels_.data() + first, alphas_.data() + first, step, weights, lines, result);
    }
  }

 private:
  StScratchBuffer pixels_, alphas_;
  bool is_opaque_ = true;
};

// Columns become rows, so that a whole column is mixed at a time.
void ReadColumns(const Channel& channel, const GRect& rect, uint8_t* columns) {
  StScratchBuffer rows(size_t(rect.Area()));
  channel.ReadPixels(rect, rows.data(), rect.Width(), 1, EdgeMode::kRepeat);
  TransposeBytes(rows.data(), rect.Width(), rect.Height(), rect.Width(), columns, rect.Height());
}

Channel ScaleWidth(const Source& source, const AxisTaps& taps, const GRect& bounds, LProgressScope* progress) {
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    const int32_t lines = band.Height();
    ForEachRun(taps, 0, band.Width(), [&](int32_t begin, int32_t end, int32_t source_begin, int32_t source_end) {
      SourcePart columns(size_t(source_end - source_begin) * size_t(lines));
      columns.Read(source, {source_begin, band.top, source_end, band.bottom}, ReadColumns);
      StScratchBuffer scaled(size_t(end - begin) * size_t(lines));
      for (int32_t x = begin; x < end; ++x) {
        columns.Mix(ptrdiff_t{taps.first[size_t(x)] - source_begin} * lines, lines, taps.GetWeights(size_t(x)), lines,
                    scaled.data() + ptrdiff_t{x - begin} * lines);
      }
      TransposeBytes(scaled.data(), lines, end - begin, lines, result + begin, band.Width());
    });
  };
  return Tamarind::MakeChannelInBands(bounds, scale_band, progress);
}

Channel ScaleHeight(const Source& source, const AxisTaps& taps, const GRect& bounds, LProgressScope* progress) {
  const auto read_rows = [](const Channel& channel, const GRect& rect, uint8_t* rows) {
    channel.ReadPixels(rect, rows, kMixedLines, 1, EdgeMode::kRepeat);
  };
  const auto scale_band = [&](const GRect& band, uint8_t* result) {
    const auto scale_run = [&](int32_t begin, int32_t end, int32_t source_begin, int32_t source_end) {
      SourcePart rows(size_t(source_end - source_begin) * size_t(kMixedLines));
      for (int32_t left = 0; left < band.Width(); left += kMixedLines) {
        const int32_t lines = std::min(kMixedLines, band.Width() - left);
        rows.Read(source, {band.left + left, source_begin, band.left + left + lines, source_end}, read_rows);
        for (int32_t y = begin; y < end; ++y) {
          rows.Mix(ptrdiff_t{taps.first[size_t(y)] - source_begin} * kMixedLines, kMixedLines,
                   taps.GetWeights(size_t(y)), lines,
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

  Channel Scale(const Source& source, LProgressScope* progress) const {
    if (const auto value = source.pixels.GetKnownValue(source.pixels.GetBounds())) return Channel(bounds, *value);
    return scale(source, taps, bounds, progress);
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
  const Channel scaled = first.Scale({source}, &first_half);
  LProgressScope second_half(progress, 1);
  return second.Scale({scaled}, &second_half);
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
            channel = pass.Scale({channel, is_color ? &alpha : nullptr}, &step);
          },
          &part);
    };
    const auto [first, second] = MakePasses(source_rect, destination_rect, method);
    scale_all(first, 0.5);
    scale_all(second, 1);
  }
  image = result;
}
