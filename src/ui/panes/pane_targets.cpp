#include "ui/panes/pane_targets.h"

#include <algorithm>
#include <set>

#include "foundation/exceptions.h"
#include "framework/core/properties/property_scope.h"
#include "target_settings/last_used_settings.h"
#include "webdoc/slices/reconcile.h"
#include "webdoc/slices/slice_iterator.h"

using NanoTrellis::UnicodeString;

namespace {

// Values by the count of variants, then by position.
using VariantTable = int32_t[3][3];
constexpr VariantTable kQuartersOfQuality = {{2}, {2, 1}, {3, 2, 1}};
constexpr VariantTable kQualityForPNG24 = {{60}, {30, 10}, {60, 30, 10}};
constexpr VariantTable kDitherForWBMP = {{100}, {50, 0}, {100, 50, 0}};

// Half the colours; dithering the other way round; a quarter of the colours.
void VaryPalette(TargetSettings& settings, int position) {
  int32_t colors = settings.num_colors;
  int32_t dither = settings.dither_algorithm == DitherAlgorithm::kDiffusion ? settings.dither_percent : 0;
  if (position == 1) colors = colors <= 2 ? 2 : colors / 2;
  if (position == 2) dither = dither > 0 ? 0 : 100;
  if (position == 3) colors = colors <= 8 ? 4 : colors / 4;
  settings.auto_reduce = false;
  settings.num_colors = std::max(colors, 2);  // half of three is no palette
  settings.dither_algorithm = dither != 0 ? DitherAlgorithm::kDiffusion : DitherAlgorithm::kNone;
  settings.dither_percent = dither;
}

UnicodeString ReadPanePreference(size_t slot, size_t count) {
  constexpr const char* kTwoUp[] = {"Prefs/2Up1st/Settings", "Prefs/2Up2nd/Settings"};
  constexpr const char* kFourUp[] = {"Prefs/4Up1st/Settings", "Prefs/4Up2nd/Settings", "Prefs/4Up3rd/Settings",
                                     "Prefs/4Up4th/Settings"};
  if (count == 1) return {};
  try {
    return GetGlobalProperties().GetUnicodeString(count == 2 ? kTwoUp[slot] : kFourUp[slot]);
  } catch (const NanoTrellis::AssertionFailedException&) {
    return {};
  }
}

// Preferences hold the word in the language that they were written in.
bool IsWord(const UnicodeString& text, const char* key) {
  const std::string_view english = std::string_view(key).substr(std::string_view(key).find('=') + 1);
  return text.UTF8() == english || text == NanoTrellis::LocalizeStringKey(key);
}

// Nothing for a variant.
std::optional<ImagePaneTarget> GetPreferredTarget(const UnicodeString& preference, const COptimizationSettings& current,
                                                  const NamedSettingsFinder& find_named) {
  if (preference.IsEmpty() || IsWord(preference, "$$$/Prefs/Optimization/Current=Current"))
    return ImagePaneTarget::Optimized(current);
  if (IsWord(preference, "$$$/Prefs/Optimization/Original=Original")) return ImagePaneTarget::Original();
  if (IsWord(preference, "$$$/Prefs/Optimization/Auto=Auto")) return std::nullopt;
  const std::optional<TargetSettings> named = find_named(preference);
  const bool is_usable = named && named->file_format != FileFormat::kNone;
  return ImagePaneTarget::Optimized(is_usable ? COptimizationSettings(*named) : current);
}

}  // namespace

std::string GetBrowserDitherKey(int slot) { return "Pane" + std::to_string(slot + 1) + "BrowserDither"; }
std::string GetColorCompMethodKey(int slot) { return "Pane" + std::to_string(slot + 1) + "ColorCompMethod"; }

TargetSettings MakeAutoVariant(const TargetSettings& settings, int position, int count) {
  NanoTrellis::Require(1 <= position && position <= count && count <= 3);
  const auto pick = [&](const VariantTable& table) { return table[count - 1][position - 1]; };
  TargetSettings variant = settings;
  switch (settings.file_format) {
    case FileFormat::kGIF:
    case FileFormat::kPNG8:
      VaryPalette(variant, position);
      break;
    case FileFormat::kJPEG:
      variant.quality = settings.quality * pick(kQuartersOfQuality) / 4;
      break;
    case FileFormat::kPNG24:
      ConvertTargetSettingsToFormat(variant, FileFormat::kJPEG);
      variant.quality = pick(kQualityForPNG24);
      break;
    case FileFormat::kWBMP:
      ConvertTargetSettingsToFormat(variant, FileFormat::kWBMP);
      variant.dither_percent = pick(kDitherForWBMP);
      break;
    default:
      break;
  }
  return variant;
}

COptimizationSettings MakeAutoSettings(const COptimizationSettings& settings, const Vireo::SliceList& slices,
                                       int position, int count) {
  std::set<SliceGroupID> groups{kDefaultSliceGroup};
  for (const Vireo::Slice& slice : SliceIterator(slices, SliceDepth::kSets, SliceMask::kNotSets))
    groups.insert(slice.GetGroupID());
  COptimizationSettings variants = settings;
  for (SliceGroupID group : groups)
    if (settings.HasTargetSettings(group))
      variants.SetTargetSettings(MakeAutoVariant(settings.GetTargetSettings(group), position, count), group);
  return ConformOptimizationSettings(variants, slices);
}

std::vector<ImagePaneTarget> ChoosePaneTargets(std::vector<ImagePaneTarget> targets,
                                               const COptimizationSettings& current, const Vireo::SliceList& slices,
                                               const NamedSettingsFinder& find_named) {
  const size_t count = targets.size();
  if (count != 1 && count != 2 && count != 4) return targets;

  std::vector<size_t> variant_slots;
  for (size_t slot = 0; slot < count; ++slot) {
    if (const auto target = GetPreferredTarget(ReadPanePreference(slot, count), current, find_named)) {
      targets[slot] = *target;
    } else if (slot > 0) {
      variant_slots.push_back(slot);
    }
  }
  int position = 0;
  for (size_t slot : variant_slots)
    targets[slot] =
        ImagePaneTarget::Optimized(MakeAutoSettings(current, slices, ++position, int(variant_slots.size())));
  return targets;
}
