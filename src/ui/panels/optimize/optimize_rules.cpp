#include "ui/panels/optimize/optimize_rules.h"

#include <algorithm>

#include "formats/format_helper.h"
#include "target_settings/settings_comparison.h"
#include "ui/color_table/color_popup.h"
#include "ui/context/item_ids.h"

using namespace ItemID;

namespace {

using Settings = TargetSettings;

constexpr int32_t kGIFItems[] = {kLossyLabel, kLossy, kLossyZone, kGIFInterlaced};
constexpr int32_t kPNGItems[] = {kPNGInterlaced};
constexpr int32_t kPaletteItems[] = {kReduction, kReductionZone, kColorsLabel, kColors, kWebSnapLabel, kWebSnap};
constexpr int32_t kDitherItems[] = {kDitherMethod, kDitherLabel, kDither, kDitherZone};
constexpr int32_t kTransparencyItems[] = {kTransparency, kTransparencyDitherMethod, kTransparencyDitherLabel,
                                          kTransparencyDither};
constexpr int32_t kMatteItems[] = {kMatteLabel, kMatte, kMatteMenu};
constexpr int32_t kJPEGItems[] = {kOptimized,   kQualityLevel, kQualityLabel, kQuality,     kQualityZone,
                                  kProgressive, kBlurLabel,    kBlur,         kEmbedProfile};
constexpr int32_t kPNG24Items[] = {kPNG24Transparency, kPNG24MatteLabel, kPNG24Matte, kPNG24MatteMenu};
constexpr int32_t kWBMPItems[] = {kWBMPDitherMethod, kWBMPDitherLabel, kWBMPDither, kWBMPDitherZone};

std::vector<int32_t> Join(std::initializer_list<std::span<const int32_t>> groups) {
  std::vector<int32_t> items;
  for (const auto group : groups) items.insert(items.end(), group.begin(), group.end());
  return items;
}

bool MakesItsPalette(ReductionAlgorithm algorithm) {
  return algorithm >= ReductionAlgorithm::kAdaptive && algorithm <= ReductionAlgorithm::kPerceptual;
}

DitherAlgorithm GetTransparencyDither(const Settings& settings) {
  return CanWriteFormat(settings.file_format) ? GetSupportedTransparencyDither(settings) : DitherAlgorithm::kNone;
}

int32_t GetMatte(const Settings& settings) {
  return settings.no_matte_color ? int32_t(kColorChoiceNone) : ColorWithoutAlpha(settings.matte_color);
}

void ApplyMatte(int32_t value, CMixedOptimizationSettings& mixed) {
  mixed.Set(&Settings::no_matte_color, value == kColorChoiceNone);
  if (value != kColorChoiceNone) mixed.Set(&Settings::matte_color, MakeOpaqueColor(value));
}

void ApplyColorCount(int32_t count, CMixedOptimizationSettings& mixed) {
  mixed.Set(&Settings::auto_reduce, count == kAutoColors);
  if (count != kAutoColors) mixed.SetColorCount(count);
}

}  // namespace

FileFormat GetShownFormat(const CMixedOptimizationSettings& mixed) {
  return mixed.IsMixed(&Settings::file_format) ? kMixedFormats : mixed.GetFirst().file_format;
}

std::vector<int32_t> ListFormatItems(FileFormat format) {
  switch (format) {
    case FileFormat::kGIF:
      return Join({kGIFItems, kPaletteItems, kDitherItems, kTransparencyItems, kMatteItems});
    case FileFormat::kJPEG:
      return Join({kJPEGItems, kMatteItems});
    case FileFormat::kPNG8:
      return Join({kPNGItems, kPaletteItems, kDitherItems, kTransparencyItems, kMatteItems});
    case FileFormat::kPNG24:
      return Join({kPNGItems, kPNG24Items});
    case FileFormat::kWBMP:
      return Join({kWBMPItems});
    default:
      return {};
  }
}

std::vector<int32_t> ListAllFormatItems() {
  return Join({kGIFItems, kPNGItems, kPaletteItems, kDitherItems, kTransparencyItems, kMatteItems, kJPEGItems,
               kPNG24Items, kWBMPItems});
}

int32_t JPEGQualityPreset(int32_t quality) {
  for (int32_t level : {100, 80, 60, 30})
    if (quality >= level) return level;
  return 10;
}

std::vector<ItemValue> ListItemValues(const CMixedOptimizationSettings& mixed, bool has_profile) {
  const auto shared = [&](const auto& get) {
    return mixed.IsMixed(get) ? std::nullopt : std::optional(double(std::invoke(get, mixed.GetFirst())));
  };
  const auto compression = shared([](const Settings& settings) { return GetCompression(settings); });
  const auto level = compression ? std::optional<double>(JPEGQualityPreset(int32_t(*compression))) : std::nullopt;
  const std::optional<double> off = 0;
  return {
      {kFormat, shared(&Settings::file_format)},
      {kLossy, compression},
      {kGIFInterlaced, shared(&Settings::interlaced)},
      {kPNGInterlaced, shared(&Settings::interlaced)},
      {kDitherMethod, shared(&Settings::dither_algorithm)},
      {kWBMPDitherMethod, shared(&Settings::dither_algorithm)},
      {kDither, shared(&Settings::dither_percent)},
      {kWBMPDither, shared(&Settings::dither_percent)},
      {kTransparency, shared(&Settings::transparency)},
      {kPNG24Transparency, shared(&Settings::transparency)},
      {kMatte, shared(&GetMatte)},
      {kPNG24Matte, shared(&GetMatte)},
      {kWebSnap, shared(&Settings::web_shift_percent)},
      {kTransparencyDitherMethod, shared(&GetTransparencyDither)},
      {kTransparencyDither, shared(&Settings::transparency_dither_amount)},
      {kQuality, compression},
      {kQualityLevel, level},
      {kProgressive, shared(&Settings::progressive)},
      {kOptimized, shared(&Settings::progressive) == 1 ? off : shared(&Settings::optimized)},
      {kBlur, shared([](const Settings& settings) { return 100.0 * settings.blur_amount; })},
      {kEmbedProfile, has_profile ? shared(&Settings::embed_icc_profile) : off},
  };
}

std::vector<ItemUse> ListItemUses(const CMixedOptimizationSettings& mixed, bool has_profile) {
  const Settings& first = mixed.GetFirst();
  const bool diffuses = first.dither_algorithm == DitherAlgorithm::kDiffusion;
  const bool may_lose = CanWriteFormat(first.file_format) && AllowsLossyCompression(first);
  const bool is_opaque = !first.transparency && !mixed.IsMixed(&Settings::transparency);
  return {
      {kLossy, may_lose},
      {kLossyZone, may_lose},
      {kDither, diffuses},
      {kDitherZone, diffuses},
      {kWBMPDither, diffuses},
      {kWBMPDitherZone, diffuses},
      {kTransparencyDitherMethod, first.transparency},
      {kTransparencyDitherLabel, first.transparency},
      {kTransparencyDither, first.transparency && GetTransparencyDither(first) == DitherAlgorithm::kDiffusion},
      {kOptimized, !first.progressive || mixed.IsMixed(&Settings::progressive)},
      {kEmbedProfile, has_profile},
      {kPNG24Matte, is_opaque},
      {kPNG24MatteMenu, is_opaque},
  };
}

ColorCountDisplay GetColorCountDisplay(const CMixedOptimizationSettings& mixed) {
  const Settings& first = mixed.GetFirst();
  const bool is_made = MakesItsPalette(first.reduction_algorithm);
  const bool has_limit = is_made || first.reduction_algorithm == ReductionAlgorithm::kCustom;
  const int32_t maximum = has_limit ? mixed.GetColorLimit() : kAutoColors;
  if (mixed.IsMixed(&Settings::num_colors)) return {std::nullopt, maximum};
  return {!is_made && first.auto_reduce ? kAutoColors : std::min(first.num_colors, maximum), maximum};
}

bool IsMixedItem(int32_t id, const CMixedOptimizationSettings& mixed) {
  if (id == kColors) return !GetColorCountDisplay(mixed).count;
  const std::vector<ItemValue> values = ListItemValues(mixed, false);
  const auto shown = std::ranges::find(values, id, &ItemValue::id);
  return shown != values.end() && !shown->value;
}

void ApplyItemValue(int32_t id, double value, CMixedOptimizationSettings& mixed) {
  const auto number = int32_t(value);
  switch (id) {
    case kLossy:
    case kQuality:
    case kQualityLevel:
      return mixed.SetQuality(number);
    case kGIFInterlaced:
    case kPNGInterlaced:
      return mixed.Set(&Settings::interlaced, number != 0);
    case kColors:
      return ApplyColorCount(number, mixed);
    case kDitherMethod:
    case kWBMPDitherMethod:
      return mixed.Set(&Settings::dither_algorithm, DitherAlgorithm(number));
    case kDither:
    case kWBMPDither:
      return mixed.Set(&Settings::dither_percent, number);
    case kTransparency:
    case kPNG24Transparency:
      return mixed.SetTransparency(number != 0);
    case kMatte:
    case kPNG24Matte:
      return ApplyMatte(number, mixed);
    case kWebSnap:
      return mixed.Set(&Settings::web_shift_percent, number);
    case kTransparencyDitherMethod:
      return mixed.Set(&Settings::transparency_dither_algorithm, DitherAlgorithm(number));
    case kTransparencyDither:
      return mixed.Set(&Settings::transparency_dither_amount, number);
    case kOptimized:
      return mixed.Set(&Settings::optimized, number != 0);
    case kProgressive:
      return mixed.Set(&Settings::progressive, number != 0);
    case kBlur:
      return mixed.Set(&Settings::blur_amount, float(value / 100));
    case kEmbedProfile:
      return mixed.Set(&Settings::embed_icc_profile, number != 0);
  }
}

void ApplyReduction(ReductionAlgorithm algorithm, CMixedOptimizationSettings& mixed) {
  mixed.SetReduction(algorithm);
  if (algorithm != ReductionAlgorithm::kCustom) mixed.Set(&Settings::auto_reduce, !MakesItsPalette(algorithm));
}
