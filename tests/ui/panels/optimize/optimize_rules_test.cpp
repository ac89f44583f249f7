/*
 * Checks the rules that keep the items of the optimize panel consistent, along with the captions,
 * ranges and colour popup near them. Most tests work on a CMixedOptimizationSettings, which holds
 * settings by slice group: After builds one group's settings through the same ApplyItemValue the
 * tests examine, Both joins two groups, and Shown and IsEnabled read back what the panel would
 * display. An empty value stands for slices that disagree.
 */
#include "ui/panels/optimize/optimize_rules.h"

#include <gmock/gmock.h>

#include "ui/color_table/color_popup.h"
#include "ui/context/item_ids.h"
#include "ui/panels/optimize/number_fields.h"
#include "ui/panels/optimize/ratio_link.h"
#include "ui/panels/optimize/zoned_captions.h"

namespace {

using namespace ItemID;
using enum FileFormat;
using Mixed = CMixedOptimizationSettings;

// The format's defaults after the user has set some items.
TargetSettings After(FileFormat format, std::vector<std::pair<int32_t, double>> changes = {}) {
  Mixed mixed(MakeDefaultSettings(format));
  // Applied in the given order, since one item can alter others, as Progressive does with
  // Optimized.
  for (const auto& [id, value] : changes) ApplyItemValue(id, value, mixed);
  return mixed.GetFirst();
}

Mixed Both(const TargetSettings& a, const TargetSettings& b) {
  return Mixed({{SliceGroupID(1), a}, {SliceGroupID(2), b}});
}

std::optional<double> Shown(const Mixed& mixed, int32_t id) {
  const auto values = ListItemValues(mixed, true);
  // The id has to be one that is listed, because the result of the search is used directly. The
  // same goes for IsEnabled.
  return std::ranges::find(values, id, &ItemValue::id)->value;
}

bool IsEnabled(const Mixed& mixed, int32_t id) {
  const auto uses = ListItemUses(mixed, true);
  return std::ranges::find(uses, id, &ItemUse::id)->enabled;
}

TEST(OptimizeRules, ItemsFollowEachOther) {
  // A quality level covers a span: 59 still belongs to level 30 and 99 to level 80. Progressive
  // switches Optimized off and locks it, and turning it off again brings Optimized back. Rows
  // without a last value check the number only.
  const struct {
    TargetSettings settings;
    int32_t id;
    double value;
    std::optional<bool> enabled = {};
  } cases[] = {
      {After(kJPEG, {{kQuality, 0}}), kQualityLevel, 10},
      {After(kJPEG, {{kQuality, 59}}), kQualityLevel, 30},
      {After(kJPEG, {{kQuality, 99}}), kQualityLevel, 80},
      {After(kJPEG, {{kQualityLevel, 100}}), kQuality, 100},
      {After(kJPEG, {{kProgressive, 1}}), kOptimized, 0, false},
      {After(kJPEG, {{kProgressive, 1}, {kProgressive, 0}}), kOptimized, 1, true},
      {After(kGIF, {{kLossy, 20}}), kLossy, 20, true},
      {After(kGIF, {{kDitherMethod, 2}}), kLossy, 0, false},
      {After(kGIF, {{kDitherMethod, 2}}), kDither, 100, false},
      {After(kGIF, {{kGIFInterlaced, 1}}), kLossy, 0, false},
      {After(kGIF, {{kTransparencyDitherMethod, 1}}), kTransparencyDither, 100, true},
      {After(kGIF, {{kMatte, kColorChoiceNone}}), kPNG24Matte, kColorChoiceNone, false},
      {After(kPNG24, {{kPNG24Transparency, 0}, {kMatte, kColorChoiceNone}, {kMatte, 255}}), kPNG24Matte, 255, true},
  };
  for (const auto& row : cases) {
    // The row is a reference into the array, so the difference of addresses is its index.
    SCOPED_TRACE(&row - cases);
    EXPECT_EQ(Shown(Mixed(row.settings), row.id), row.value);
    if (row.enabled) {
      EXPECT_EQ(IsEnabled(Mixed(row.settings), row.id), *row.enabled);
    }
  }
}

TEST(OptimizeRules, WhatSlicesDisagreeOnIsBlank) {
  // Only the dither differs, 50 against 80, so it alone is blank; the web snap is equal in both.
  Mixed mixed = Both(After(kGIF, {{kDither, 50}}), After(kGIF, {{kDither, 80}}));
  EXPECT_EQ(Shown(mixed, kDither), std::nullopt);
  EXPECT_EQ(Shown(mixed, kWebSnap), 0);
  // Applies to both groups, after which they agree and the number is shown again.
  ApplyItemValue(kDither, 80, mixed);
  EXPECT_EQ(Shown(mixed, kDither), 80);

  // GIF and JPEG together have no common format, so there are no items. Giving both one format
  // must keep the 7 colours the first slice had.
  mixed = Both(After(kGIF, {{kColors, 7}}), After(kJPEG));
  EXPECT_THAT(ListFormatItems(GetShownFormat(mixed)), testing::IsEmpty());
  mixed.SetFileFormat(kGIF);
  EXPECT_EQ(GetShownFormat(mixed), kGIF);
  EXPECT_EQ(mixed.GetFirst().num_colors, 7);
}

TEST(OptimizeRules, AFormatThatCannotBeWrittenHasNoItems) {
  TargetSettings settings;
  settings.file_format = kSVG;
  EXPECT_THAT(ListFormatItems(kSVG), testing::IsEmpty());
  EXPECT_EQ(Shown(Mixed(settings), kTransparencyDitherMethod), 0);
  EXPECT_FALSE(IsEnabled(Mixed(settings), kLossy));
}

TEST(OptimizeRules, OnlyGivenPalettesCountTheirColoursByThemselves) {
  Mixed mixed(After(kGIF, {{kColors, 64}}));
  // Three entries, which become the maximum once the custom palette is chosen.
  mixed.Set(&TargetSettings::color_table, ColorTable{{}, {}, {}});
  // Each call goes on from the state the previous one left, so the order of the checks below
  // matters.
  const auto choose = [&](ReductionAlgorithm algorithm) {
    ApplyReduction(algorithm, mixed);
    const ColorCountDisplay display = GetColorCountDisplay(mixed);
    return std::pair(*display.count, display.maximum);
  };
  EXPECT_EQ(choose(ReductionAlgorithm::kWeb), std::pair(kAutoColors, kAutoColors));
  EXPECT_EQ(choose(ReductionAlgorithm::kCustom), std::pair(kAutoColors, 3));
  EXPECT_EQ(choose(ReductionAlgorithm::kPerceptual), std::pair(64, 256));
  // Coming from a counted reduction, the custom palette shows its own 3 colours; coming from the
  // web palette above, the count stayed automatic.
  EXPECT_EQ(choose(ReductionAlgorithm::kCustom), std::pair(3, 3));
  mixed.Set(&TargetSettings::num_colors, 2);  // a colour was deleted
  // The 64 chosen by the user returns, not the 2 left in the palette.
  EXPECT_EQ(choose(ReductionAlgorithm::kSelective), std::pair(64, 256));
}

TEST(OptimizeRules, BlurIsCutToTwoDecimals) {
  // 0.29f lies slightly below 0.29, so a hundred times it is 28.999999. Plain cutting would show
  // 0.28, yet 1.999 must still be cut to 1.99 and not rounded up.
  for (const auto& [blur, text] : {std::pair(0.29f, "0.29"), {1.15f, "1.15"}, {1.999f, "1.99"}, {2.0f, "2.00"}})
    EXPECT_EQ(BlurValueToText(100.0 * blur), text);
}

TEST(ZonedCaptions, NameChannelAndRangeWhenTheyAreKnown) {
  // Takes the settings by value, so each caption starts from unchanged ones. The caret and digit
  // in the channel's name must come out as they are.
  const auto caption = [](Mixed mixed, Zone zone, ZonedInfo info) {
    mixed.SetZonedSettings(zone, info);
    return MakeZoneCaption(mixed, zone, ZString::FromNativeBytes("A^1")).ToNativeString();
  };
  const TargetSettings gif = After(kGIF, {{kDither, 80}, {kLossy, 40}});
  // The lower end is 25% of 80, which is 20.
  EXPECT_EQ(caption(Mixed(gif), Zone::kDither, {1, 25}), "Channel “A^1” modifies dither between 20% and 80%");
  // Lossiness runs upwards instead: half of the 60 between 40 and 100 is added to 40, giving 70.
  EXPECT_EQ(caption(Mixed(gif), Zone::kLossiness, {1, 50}), "Channel “A^1” modifies lossiness between 40 and 70");
  // 33% of the default quality 60 is 19.8, shown as 20.
  EXPECT_EQ(caption(Mixed(After(kJPEG)), Zone::kQuality, {1, 33}), "Channel “A^1” modifies quality between 20 and 60");
  // Without a channel, or when the slices differ in dither, no single range would be true, so the
  // general sentence is used.
  for (const std::string& general : {caption(Mixed(gif), Zone::kDither, {.emphasize_text = true}),
                                     caption(Both(gif, After(kGIF)), Zone::kDither, {1, 25})})
    EXPECT_EQ(general, "A channel is in use to modify dither setting");
}

TEST(ZonedSettings, ReachAllSlicesOnlyWhereTheyWereChanged) {
  // The first slice has quality 30. Passing 30 again leaves the other slice at 60, a new channel
  // reaches it without touching its quality, and 50 reaches both.
  const struct {
    int32_t setting;
    ZonedInfo info;
    int32_t other_quality;
    int32_t other_channel;
  } cases[] = {{30, {}, 60, ZonedInfo::kNoChannel}, {30, {1, 25}, 60, 1}, {50, {}, 50, ZonedInfo::kNoChannel}};
  for (const auto& row : cases) {
    Mixed mixed = Both(After(kJPEG, {{kQuality, 30}}), After(kJPEG, {{kQuality, 60}}));
    ChangeZone(Zone::kQuality, row.setting, row.info, mixed);
    const TargetSettings& other = mixed.GetEntries().at(SliceGroupID(2));
    EXPECT_EQ(other.quality, row.other_quality);
    EXPECT_EQ(other.zones[Zone::kQuality].channel_id, row.other_channel);
  }
}

TEST(RatioLink, KeepsTheRangeInStep) {
  // Normally adjusted is the ratio's share of the setting: 40 at 25% gives 10. Held back, adjusted
  // stays at 20 and the ratio becomes 20 / 40, or 50. Reversed, the range runs from the setting up
  // to 100: 20 at 50% gives 60. Adjusted stops at the setting, and an empty range keeps the old
  // ratio, as there is nothing to divide by.
  const struct {
    bool reversed;
    int32_t setting, ratio;
    const char* changed;
    int32_t to;
    bool held_back;
    int32_t adjusted_after, ratio_after;
  } cases[] = {
      {false, 80, 25, "setting", 40, false, 10, 25},  {false, 80, 25, "setting", 40, true, 20, 50},
      {false, 40, 25, "adjusted", 30, false, 30, 75}, {false, 40, 25, "adjusted", 70, false, 40, 100},
      {false, 80, 25, "setting", 0, true, 0, 25},     {true, 0, 50, "setting", 20, false, 60, 50},
      {true, 20, 50, "adjusted", 100, false, 100, 0}, {true, 20, 50, "adjusted", 5, false, 20, 100},
      {true, 20, 50, "setting", 100, true, 100, 50},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(&row - cases);
    PropertyScope scope("range");
    // Setting and ratio must be there before the link is made, because the starting value of
    // adjusted follows from them.
    scope.SetInteger("setting", row.setting);
    scope.SetInteger("ratio", row.ratio);
    const RatioPropertyAdapter link(
        scope, {"ratio", "adjusted", "setting"}, row.reversed, 100,
        row.held_back ? +[] { return true; } : +[] { return false; });
    scope.SetInteger(Atom(row.changed), row.to);
    EXPECT_EQ(scope.GetInteger("adjusted", -1), row.adjusted_after);
    EXPECT_EQ(scope.GetInteger("ratio", -1), row.ratio_after);
  }
}

TEST(ColorPopup, OffersWhatItsOptionsSay) {
  const auto list = [](const ColorPopupOptions& options) {
    std::string initials;
    // One letter for each entry and a dash for each without text, so order and separators can be
    // compared at once.
    for (const ColorPopupEntry& entry : ListColorPopupEntries(options))
      initials += entry.text ? KVXText(entry.text).UTF8()[0] : '-';
    return initials;
  };
  EXPECT_EQ(list({}), "EWB-O");
  // The background is white like the White entry, and looking up white must still give White. Each
  // choice is turned into a colour and searched for again.
  const ColorPopupOptions all{.offer_none = true,
                              .offer_matte = true,
                              .offer_editor_colors = true,
                              .foreground = MakeOpaqueColor(0x123456),
                              .background = MakeOpaqueColor(0xFFFFFF)};
  EXPECT_EQ(list(all), "N-M-EFBWB-O");
  // The entry that is ticked
  for (ColorChoice choice : {kColorChoiceNone, kColorChoiceWhite, kColorChoiceBlack, kColorChoiceForeground})
    EXPECT_EQ(FindColorChoice(*GetColorPopupValue(choice, all), all), choice);
  // A colour that matches no entry counts as Other.
  EXPECT_EQ(FindColorChoice(0x654321, all), kColorChoiceOther);
}

}  // namespace
