#include "ui/panes/pane_targets.h"

#include <gmock/gmock.h>

#include "framework/core/properties/property_scope.h"
#include "webdoc/slices/slice_list.h"

namespace {

using testing::ElementsAre;

std::string Describe(const TargetSettings& settings) {
  if (settings.file_format == FileFormat::kJPEG) return "q" + std::to_string(settings.quality);
  const int32_t dither = settings.dither_algorithm == DitherAlgorithm::kNone ? 0 : settings.dither_percent;
  if (settings.file_format == FileFormat::kWBMP) return "d" + std::to_string(dither);
  return "c" + std::to_string(settings.num_colors) + "d" + std::to_string(dither);
}

TargetSettings Make(FileFormat format, int32_t colors = 64, DitherAlgorithm dither = DitherAlgorithm::kDiffusion) {
  TargetSettings settings = MakeDefaultSettings(format);
  settings.num_colors = colors;
  settings.quality = 80;
  settings.dither_algorithm = dither;
  settings.dither_percent = 100;
  return settings;
}

TEST(PaneTargets, VariantsAreSmaller) {
  const struct {
    TargetSettings settings;
    std::vector<std::string> variants;
  } cases[] = {
      {Make(FileFormat::kGIF), {"c32d100", "c64d0", "c16d100"}},
      {Make(FileFormat::kPNG8, 3, DitherAlgorithm::kPattern), {"c2d0", "c3d100", "c4d0"}},
      {Make(FileFormat::kJPEG), {"q40", "q20"}},
      {Make(FileFormat::kJPEG), {"q60", "q40", "q20"}},
      {Make(FileFormat::kPNG24), {"q60"}},
      {Make(FileFormat::kWBMP, 2), {"d50", "d0"}},
  };
  for (const auto& [settings, variants] : cases)
    for (size_t i = 0; i < variants.size(); ++i)
      EXPECT_EQ(Describe(MakeAutoVariant(settings, int(i + 1), int(variants.size()))), variants[i]);
}

std::vector<std::string> Choose(const std::vector<const char*>& preferences) {
  const char* keys[] = {"Prefs/4Up1st/Settings", "Prefs/4Up2nd/Settings", "Prefs/4Up3rd/Settings",
                        "Prefs/4Up4th/Settings"};
  for (size_t i = 0; i < 4; ++i) GetGlobalProperties().SetValue(keys[i], NanoTrellis::UnicodeString(preferences[i]));
  const auto find = [](const NanoTrellis::UnicodeString& name) {
    return name == u"Mine" ? std::optional(Make(FileFormat::kGIF)) : std::nullopt;
  };
  const std::vector shown(4, ImagePaneTarget::Optimized(COptimizationSettings(Make(FileFormat::kGIF, 8))));
  std::vector<std::string> texts;
  for (const auto& target : ChoosePaneTargets(shown, COptimizationSettings(Make(FileFormat::kJPEG)), {}, find)) {
    texts.push_back(target.optimized ? Describe(target.settings.GetTargetSettings(kDefaultSliceGroup)) : "original");
  }
  GetGlobalProperties().ResetValues();
  return texts;
}

TEST(PaneTargets, FollowThePreferences) {
  EXPECT_THAT(Choose({"Original", "Current", "Auto", "Auto"}), ElementsAre("original", "q80", "q40", "q20"));
  EXPECT_THAT(Choose({"Auto", "Mine", "Deleted", "Original"}), ElementsAre("c8d100", "c64d100", "q80", "original"));
}

}  // namespace
