#include "ui/panels/optimize/zoned_captions.h"

#include "foundation/rounding.h"
#include "imaging/core/image/image.h"
#include "target_settings/settings_comparison.h"

namespace {

constexpr struct {
  const char* in_detail;
  const char* on;
  const char* off;
} kCaptions[] = {
    // In the order of Zone.
    {"$$$/OptimizePalette/ZonedJPEGOnTemplate=Channel ^[^0^] modifies quality between ^1 and ^2",
     "$$$/OptimizePalette/ZonedJPEGOn=A channel is in use to modify quality setting",
     "$$$/OptimizePalette/ZonedJPEGOff=Use a channel to modify quality setting"},
    {"$$$/OptimizePalette/ZonedHistogramOnTemplate=Channel ^[^0^] influences color reduction",
     "$$$/OptimizePalette/ZonedHistogramOn=A channel is in use to influence color reduction",
     "$$$/OptimizePalette/ZonedHistogramOff=Use a channel to influence color reduction"},
    {"$$$/OptimizePalette/ZonedDitherOnTemplate=Channel ^[^0^] modifies dither between ^1% and ^2%",
     "$$$/OptimizePalette/ZonedDitherOn=A channel is in use to modify dither setting",
     "$$$/OptimizePalette/ZonedDitherOff=Use a channel to modify dither setting"},
    {"$$$/OptimizePalette/ZonedLossyOnTemplate=Channel ^[^0^] modifies lossiness between ^1 and ^2",
     "$$$/OptimizePalette/ZonedLossyOn=A channel is in use to modify lossy setting",
     "$$$/OptimizePalette/ZonedLossyOff=Use a channel to modify lossy setting"},
};

bool IsSettingMixed(const CMixedOptimizationSettings& mixed, Zone zone) {
  if (zone == Zone::kHistogramWeight) return mixed.IsMixed(&TargetSettings::dither_algorithm);
  return mixed.IsMixed([&](const TargetSettings& settings) { return GetZoneSetting(settings, zone); });
}

}  // namespace

ZString ChannelNameForID(const CImage& image, int32_t id) {
  const int32_t index = image.FindChannelByID(id);
  return index < 0 ? ZString() : ZString(image.GetChannelInfo(index).name);
}

int32_t GetZoneSetting(const TargetSettings& settings, Zone zone) {
  if (zone == Zone::kHistogramWeight) return 0;
  return zone == Zone::kDither ? settings.dither_percent : GetCompression(settings);
}

void ChangeZone(Zone zone, int32_t setting, const ZonedInfo& info, CMixedOptimizationSettings& mixed) {
  if (info != mixed.GetFirstZonedSettings()[zone]) mixed.SetZonedSettings(zone, info);
  if (zone == Zone::kHistogramWeight || setting == GetZoneSetting(mixed.GetFirst(), zone)) return;
  zone == Zone::kDither ? mixed.Set(&TargetSettings::dither_percent, setting) : mixed.SetQuality(setting);
}

ZString MakeZoneCaption(const CMixedOptimizationSettings& mixed, Zone zone, const ZString& channel_name) {
  const ZonedInfo& info = mixed.GetFirstZonedSettings()[zone];
  const auto& captions = kCaptions[size_t(zone)];
  if (!info.IsActive()) return ZString::FromKey(captions.off);
  if (info.HasEmphasis() || IsSettingMixed(mixed, zone)) return ZString::FromKey(captions.on);

  const int32_t white = GetZoneSetting(mixed.GetFirst(), zone);
  const double floor = info.floor;
  const int32_t black = RoundToLong(zone == Zone::kLossiness ? 100 - floor * (100 - white) / 100 : floor * white / 100);
  ZString caption = ZString::FromKey(captions.in_detail);
  caption.ReplaceParam(1, ZString::FromInteger(zone == Zone::kLossiness ? white : black));
  caption.ReplaceParam(2, ZString::FromInteger(zone == Zone::kLossiness ? black : white));
  caption.ReplaceParam(0, channel_name);
  return caption;
}
