/*
 * Checks how settings are compared for a format, and how a group of settings for several slices
 * answers and changes as one. Make() starts from the defaults of a format and applies one change,
 * so a difference can come only from that change. Mix() joins two such settings under separate
 * slice groups. The comparison tests ask which fields a format uses; the mixed tests ask when a
 * value counts as mixed and whether a setter reaches all entries.
 */
#include "target_settings/mixed_settings.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "target_settings/settings_comparison.h"

using enum FileFormat;

namespace {

using Change = std::function<void(TargetSettings&)>;

TargetSettings Make(FileFormat format, const Change& change = {}) {
  TargetSettings settings = MakeDefaultSettings(format);
  // An empty std::function throws when called, and the default argument is empty.
  if (change) change(settings);
  return settings;
}

// The groups have different numbers, and tests use 7 to find the second entry again.
CMixedOptimizationSettings Mix(const TargetSettings& a, const TargetSettings& b) {
  return CMixedOptimizationSettings({{SliceGroupID{3}, a}, {SliceGroupID{7}, b}});
}

// Each row changes one field and names a format for which the change makes no difference and one
// for which it does. Rows marked is_of_table change the colour table or its control, which only
// the comparison with tables looks at; the other must still find the settings equal.
TEST(SettingsComparison, CountsWhatTheFormatUses) {
  const struct {
    const char* field;
    Change change;
    FileFormat ignored_by;
    FileFormat used_by;
    bool is_of_table = false;
  } cases[] = {
      {"progressive", [](auto& s) { s.progressive = true; }, kGIF, kJPEG},
      {"quality", [](auto& s) { s.quality = 3; }, kGIF, kJPEG},
      {"lossy", [](auto& s) { s.lossy = 3; }, kPNG8, kGIF},
      {"colours", [](auto& s) { s.num_colors = 9; }, kJPEG, kPNG8},
      {"colours of a fixed table", [](auto& s) { s.num_colors = 9; }, kWBMP, kGIF},
      {"reduction", [](auto& s) { s.reduction_algorithm = ReductionAlgorithm::kWeb; }, kWBMP, kGIF},
      {"name", [](auto& s) { s.named_palette = u"Sunset"; }, kPNG24, kGIF},
      {"matte", [](auto& s) { s.no_matte_color = true; }, kWBMP, kPNG24},
      {"zone", [](auto& s) { s.zones[Zone::kLossiness].floor = 5; }, kPNG8, kGIF},
      {"table",
       [](auto& s) {
         s.color_table = {{1, 2, 3, 255}};
       },
       kJPEG, kGIF, true},
      {"lock",
       [](auto& s) {
         s.color_table_control.Lock({1, 2, 3, 255});
       },
       kWBMP, kPNG8, true},
  };
  for (const auto& [field, change, ignored_by, used_by, is_of_table] : cases) {
    SCOPED_TRACE(field);
    EXPECT_TRUE(TargetSettingsAndTablesEqualForFormat(Make(ignored_by), Make(ignored_by, change)));
    EXPECT_FALSE(TargetSettingsAndTablesEqualForFormat(Make(used_by), Make(used_by, change)));
    EXPECT_EQ(TargetSettingsEqualForFormat(Make(used_by), Make(used_by, change)), is_of_table);
  }
  // Automatic reduction makes no difference with the default reduction of PNG8, but it does once
  // both sides use the web palette.
  TargetSettings a = Make(kPNG8), b = Make(kPNG8, [](auto&s) { s.auto_reduce = true; });
  EXPECT_TRUE(TargetSettingsEqualForFormat(a, b));
  a.reduction_algorithm = b.reduction_algorithm = ReductionAlgorithm::kWeb;
  EXPECT_FALSE(TargetSettingsEqualForFormat(a, b));
  EXPECT_TRUE(TargetSettingsAndTablesEqualForFormat({}, {}));
  EXPECT_FALSE(TargetSettingsEqualForFormat({}, a));
}

TEST(MixedSettings, AChangeGoesToAll) {
  CMixedOptimizationSettings mixed = Mix(Make(kGIF), Make(kJPEG, [](auto& s) { s.blur_amount = 1; }));
  EXPECT_TRUE(mixed.IsMixedQuality());
  mixed.SetQuality(70);
  EXPECT_FALSE(mixed.IsMixedQuality());
  // The first entry is a GIF, for which the common quality is kept in lossy.
  EXPECT_EQ(mixed.GetFirst().lossy, 70);

  // This must be a copy, as it is compared with the entry after the change of format. An entry
  // that already has the format keeps its values, so its blur of 1 still differs from the other's.
  const TargetSettings jpeg = mixed.GetEntries().at(SliceGroupID{7});
  mixed.SetFileFormat(kJPEG);
  EXPECT_FALSE(mixed.IsMixed(&TargetSettings::file_format));
  EXPECT_EQ(mixed.GetEntries().at(SliceGroupID{7}), jpeg);
  EXPECT_TRUE(mixed.IsMixed(&TargetSettings::blur_amount));
  mixed.Set(&TargetSettings::blur_amount, 2);
  EXPECT_FALSE(mixed.IsMixed(&TargetSettings::blur_amount));

  mixed.SetAll(jpeg);
  EXPECT_FALSE(mixed.IsMixed());
  EXPECT_EQ(mixed, Mix(jpeg, jpeg));
  // Equality takes in the slice groups, so equal settings alone aren't enough.
  EXPECT_NE(mixed, CMixedOptimizationSettings(jpeg));
  // There must be at least one entry.
  EXPECT_THROW(CMixedOptimizationSettings(CMixedOptimizationSettings::Entries()),
               NanoTrellis::AssertionFailedException);
}

// The dither of transparency differs in both pairs, but counts as mixed only for GIF, not for
// JPEG. One entry without a custom palette is enough to raise the colour limit to 256; with two
// custom ones, given no colours here, it is 2.
TEST(MixedSettings, AnswersFollowFormatAndPalette) {
  const Change dithered = [](auto& s) { s.transparency_dither_algorithm = DitherAlgorithm::kPattern; };
  EXPECT_TRUE(Mix(Make(kGIF), Make(kGIF, dithered)).IsMixedTransparencyDither());
  EXPECT_FALSE(Mix(Make(kJPEG), Make(kJPEG, dithered)).IsMixedTransparencyDither());
  const TargetSettings custom = Make(kGIF, [](auto& s) { s.reduction_algorithm = ReductionAlgorithm::kCustom; });
  EXPECT_EQ(Mix(custom, Make(kGIF)).GetColorLimit(), 256);
  EXPECT_EQ(Mix(custom, custom).GetColorLimit(), 2);
}

}  // namespace
