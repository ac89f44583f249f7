#include "imaging/pixels/scaling/resample_channel.h"

#include <cstring>

#include "framework/core/progress_scope.h"
#include "imaging/pixels/scaling/axis_taps.h"
#include "imaging/pixels/scaling/color_spread.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/pixels/scaling/mixed_pixels.h"
#include "imaging/pixels/tiles/channel_bands.h"
#include "imaging/suites/progress_steps.h"

using Tamarind::Channel;

namespace {

// Scales along one axis. The whole destination is filled.
void ScaleAxis(bool horizontal, const AxisTaps& taps, const PixelPlane& source, PixelPlane& destination) {
  const MixedPixels pixels(source, kExtendEdges);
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
    pixels.MixBand(AsRows(read, horizontal), horizontal, result, size_t(band.Area()), scale);
  };
  WriteInBands(destination, GetPlaneBounds(destination), horizontal, horizontal, scale_band);
}

// Scales what lies in `from` to the whole destination.
void ScaleAxes(const PixelPlane& source, const VRect& from, PixelPlane& destination, ResampleMethod method,
               LProgressScope* progress) {
  const VRect to = GetPlaneBounds(destination);
  const bool bicubic = method != ResampleMethod::kBilinear;
  const AxisTaps across = MakeAxisTaps(from.left, from.right, to.Width(), bicubic);
  const AxisTaps down = MakeAxisTaps(from.top, from.bottom, to.Height(), bicubic);
  // The direction that leaves fewer pixels for the second pass comes first.
  const VRect narrow{from.top, to.left, from.bottom, to.right}, low{to.top, from.left, to.bottom, from.right};
  const bool width_first = narrow.Area() <= low.Area();
  const CountedBlockRef between = MakePlaneBetween(source, width_first ? narrow : low);
  const VDProgressScope scope(progress);
  StVDProgressStep step(0.5);
  ScaleAxis(width_first, width_first ? across : down, source, *between);
  step.Close();
  ScaleAxis(!width_first, width_first ? down : across, *between, destination);
  if (progress) progress->SetProgress(1);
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

  const CountedBlockRef result = MakeZeroPlane(ToVRect(destination_rect));
  ScaleAxes(*MakePlaneSharingChannel(source), ToVRect(source_rect), *result, method, progress);
  return PlaneToChannel(*result);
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
    const CountedBlockRef source = MakePlaneWithColors(result),
                          scaled = MakePlaneBetween(*source, ToVRect(destination_rect));
    ScaleAxes(*source, ToVRect(source_rect), *scaled, method, progress);
    TakePlaneWithColors(result, *scaled);
  }
  image = result;
}
