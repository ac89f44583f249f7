#include "imaging/pixels/scaling/resample_channel.h"

#include <cstring>

#include "framework/core/progress_scope.h"
#include "imaging/pixels/scaling/axis_taps.h"
#include "imaging/pixels/scaling/color_spread.h"
#include "imaging/pixels/scaling/mix_band.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/pixels/tiles/channel_bands.h"
#include "imaging/suites/progress_steps.h"

using Tamarind::Channel;

namespace {

// Scales along one axis.
MixedChannels ScaleAxis(bool horizontal, const AxisTaps& taps, const MixedChannels& source, const VRect& to) {
  const auto scale_band = [&](const VRect& band, uint8_t* result) {
    VRect read = AsRows(band, horizontal);
    read.left = taps.first.front();
    read.right = taps.first.back() + taps.count;
    const int32_t lines = read.Height();
    const auto scale = [&](const auto* samples, Background, auto* scaled) {
      for (size_t i = 0; i < taps.first.size(); ++i, scaled += lines) {
        MixSamples(samples + ptrdiff_t{taps.first[i] - read.left} * lines, lines, taps.GetWeights(i), lines, scaled);
      }
    };
    MixBand(source, kExtendEdges, AsRows(read, horizontal), horizontal, result, size_t(band.Area()), scale);
  };
  return MakeInBands(source.size(), to, horizontal, horizontal, scale_band);
}

MixedChannels ScaleAxes(const MixedChannels& source, const VRect& from, const VRect& to, ResampleMethod method,
                        LProgressScope* progress) {
  const bool bicubic = method != ResampleMethod::kBilinear;
  const AxisTaps across = MakeAxisTaps(from.left, from.right, to.Width(), bicubic);
  const AxisTaps down = MakeAxisTaps(from.top, from.bottom, to.Height(), bicubic);
  // The direction that leaves fewer pixels for the second pass comes first.
  const VRect narrow{from.top, to.left, from.bottom, to.right}, low{to.top, from.left, to.bottom, from.right};
  const bool width_first = narrow.Area() <= low.Area();
  const VDProgressScope scope(progress);
  StVDProgressStep step(0.5);
  const MixedChannels between = ScaleAxis(width_first, width_first ? across : down, source, width_first ? narrow : low);
  step.Close();
  MixedChannels scaled = ScaleAxis(!width_first, width_first ? down : across, between, to);
  if (progress) progress->SetProgress(1);
  return scaled;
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
  return ScaleAxes({source}, ToVRect(source_rect), ToVRect(destination_rect), method, progress).front();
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
    result.SetChannels(
        ScaleAxes(result.GetChannels(), ToVRect(source_rect), ToVRect(destination_rect), method, progress));
  }
  image = result;
}
