/*
 * Checks that layer settings survive being written as a descriptor that holds only their
 * difference from a reference, and being read back over the same reference. Write passes the
 * descriptor through big-endian bytes and parses it again, so most round trips cover the byte form
 * as well as the dictionary. Reader and writer need equal references, because whatever the
 * descriptor leaves out is taken from the reference. Further cases cover the older form of the
 * descriptor and values that reader or writer has no name for.
 */
#include "imaging/persistence/frames/layer_settings_descriptor.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/values/descriptor.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/core/styles/descriptor_values.h"
#include "imaging/core/styles/effects_descriptor.h"
#include "tests/imaging/record_bytes.h"
#include "tests/imaging/sample_effects.h"

namespace {

const Tamarind::ColorSpace& RGB() { return *Tamarind::RGBColorSpace::Instance(); }

ValueDictionary Write(const CLayerSettings& settings, const CLayerSettings& reference = CLayerSettings(),
                      KeySpelling spelling = KeySpelling::kLong) {
  const auto bytes = WrittenBy(
      [&](SWriteStream& out) { WriteActionDescriptor(out, WriteLayerSettings(settings, reference, RGB(), spelling)); });
  SReadStream stream(bytes, std::endian::big);
  return ReadActionDescriptor(stream);
}

// The result is a reference that callers take from a temporary descriptor, so it has to be used up
// within the same full expression.
const Value& ItemOf(const ValueDictionary& descriptor, Atom part, Atom key) {
  return descriptor.Get(part).GetDictionary().Get(key);
}

// Channels count from 0, so 1 is the middle one of red, green and blue.
ChannelBitSet OnlyGreen() {
  ChannelBitSet channels;
  channels.Add(1);
  return channels;
}

// A round trip proves something only for a setting that differs between the two objects, so a
// setting added to the class has to be changed here as well to be covered.
TEST(LayerSettingsDescriptor, TellsEverySettingInBothDirections) {
  CLayerSettings settings(false), plain;
  settings.SetOrigin({-4, 9});
  settings.SetLayerMaskOffset({1, 2});
  settings.SetVectorMaskOffset({5, 7});
  settings.SetFXReferencePoint({0.25, -8});
  settings.SetBlendMode(BlendMode::kLinearBurn);
  settings.SetFillOpacity(3);
  settings.SetKnockout(Knockout::kDeep);
  settings.SetKnockoutBlocking(Knockout::kShallow);
  settings.SetDisabledChannels(OnlyGreen());
  settings.SetEffects(EffectsWith({EffectIndex::kStroke}));
  BlendRanges ranges;
  ranges[2].underlying.white_low = 200;
  settings.SetBlendRanges(ranges);
  using S = CLayerSettings;
  for (const auto set : {&S::SetLayerMaskEnabled, &S::SetLayerMaskLinked, &S::SetVectorMaskEnabled,
                         &S::SetVectorMaskLinked, &S::SetBlendClipped, &S::SetTransparencyShapesLayer})
    (settings.*set)(false);
  for (const auto set :
       {&S::SetVectorMaskInverted, &S::SetBlendInterior, &S::SetLayerMaskAsGlobalMask, &S::SetVectorMaskAsGlobalMask})
    (settings.*set)(true);

  // The reader isn't told the spelling and has to accept both. The key _IMsk appears in the code
  // spelling alone, which shows that the two descriptors really differ.
  for (const KeySpelling spelling : {KeySpelling::kLong, KeySpelling::kCodes}) {
    EXPECT_EQ(Write(settings, plain, spelling).Contains("_IMsk"), spelling == KeySpelling::kCodes);
    EXPECT_TRUE(ReadLayerSettings(Write(settings, plain, spelling), plain, RGB()) == settings);
    // The opposite direction makes the writer state plain values explicitly, since a missing item
    // would leave the changed value of the reference in place.
    EXPECT_TRUE(ReadLayerSettings(Write(plain, settings, spelling), settings, RGB()) == plain);
  }
  // One of the three channels is disabled and the list counts two, so it names the channels that
  // stay enabled.
  EXPECT_EQ(ItemOf(Write(settings), "blendOptions", "channelRestrictions").GetList().GetCount(), 2u);
  // Going back from a deep knockout has to be written as "none"; without the item the reader would
  // keep the deep one.
  EXPECT_EQ(GetEnumValue(ItemOf(Write(plain, settings), "blendOptions", "knockout")), Atom("none"));

  // All 256 opacities must come back exactly. Whole percents, with just 101 steps, would merge
  // neighbouring values.
  for (int opacity = 0; opacity < 256; ++opacity) {
    settings.SetOpacity(uint8_t(opacity));
    EXPECT_EQ(ReadLayerSettings(Write(settings), plain, RGB()).GetOpacity(), opacity);
  }
}

TEST(LayerSettingsDescriptor, HoldsOnlyTheDifference) {
  CLayerSettings reference;
  reference.SetOrigin({100, 100});
  reference.SetFXReferencePoint({0.5, 3});
  reference.SetVectorMaskOffset({2, 2});
  // The reference is captured by reference, so the assignment further down changes what later
  // calls compare with.
  const auto difference = [&](const CLayerSettings& settings) {
    return WriteLayerSettings(settings, reference, RGB(), KeySpelling::kLong);
  };
  // Equal settings give an empty dictionary, without even the _enab item.
  EXPECT_EQ(difference(reference), ValueDictionary());

  CLayerSettings moved = reference;
  moved.OffsetOrigins({10, 0});
  moved.SetVectorMaskOffset({5, 7});
  const auto point = [](int32_t x, int32_t y) { return ValueDictionary{{"_Hrzn", x}, {"_Vrtc", y}}; };
  // The origin is written as it stands, 100 + 10 = 110 across and 100 down, while the vector mask
  // offset is written relative to the reference: (5, 7) less (2, 2) is (3, 5).
  EXPECT_EQ(difference(moved),
            (ValueDictionary{
                {"_enab", true}, {"_Ofst", point(110, 100)}, {"vectorMask", ValueDictionary{{"_Ofst", point(3, 5)}}}}));
  EXPECT_TRUE(ReadLayerSettings(difference(moved), reference, RGB()) == moved);

  CLayerSettings like_default;
  // Changing the opacity and putting it back still leaves a difference from fresh settings, but it
  // shows only as the _enab item and no opacity is written.
  like_default.SetOpacity(1);
  like_default.SetOpacity(255);
  reference = CLayerSettings();
  EXPECT_EQ(difference(like_default), (ValueDictionary{{"_enab", true}}));
}

TEST(LayerSettingsDescriptor, ReadsTheOlderFormOnlyWhenTold) {
  // Unlike channelRestrictions, _RChn lists the disabled channels themselves, so the 1 here means
  // that green is off. The fill opacity of 40 is a plain level and comes back as 40.
  const ValueDictionary blending{{"_Md__", MakeBlendModeValue(BlendMode::kScreen)},
                                 {"_RChn", ValueList{1}},
                                 {"_IOpc", 40},
                                 {"_BiFX", true},
                                 {"_BkDp", BuildEnumValue("_BkDp", "_Glob")}};
  const ValueDictionary old{{"_Opct", MakeOpacityValue(128)},
                            {"_LaFX", MakeEffectsDescriptor(EffectsWith({EffectIndex::kSatin}))},
                            {"_LaBl", blending}};
  CLayerSettings expected;
  // Read as the current format, the older keys are passed over without failure and the result is
  // the untouched reference. The caller therefore has to say which format it has.
  EXPECT_TRUE(ReadLayerSettings(old, CLayerSettings(), RGB(), FrameDataFormat::kCurrent) == expected);
  expected.SetOpacity(128);
  expected.SetEffects(EffectsWith({EffectIndex::kSatin}));
  expected.SetBlendMode(BlendMode::kScreen);
  expected.SetDisabledChannels(OnlyGreen());
  expected.SetFillOpacity(40);
  expected.SetBlendInterior(true);
  expected.SetKnockout(Knockout::kDeep);
  EXPECT_TRUE(ReadLayerSettings(old, CLayerSettings(), RGB(), FrameDataFormat::kOld) == expected);
}

TEST(LayerSettingsDescriptor, BearsWhatItDoesNotKnow) {
  CLayerSettings reference, nameless;
  reference.SetBlendMode(BlendMode::kScreen);
  // The writer has no name for this mode and leaves out the whole blendOptions part instead of
  // failing.
  nameless.SetBlendMode(BlendMode(1));
  EXPECT_FALSE(Write(nameless).Contains("blendOptions"));
  // A mode name that the reader doesn't know keeps the mode of the reference, here screen.
  EXPECT_TRUE(ReadBlendOptions({{"_Md__", BuildEnumValue("_BlnM", "future")}}, reference, RGB()) == reference);

  // Layer-specific settings are carried along as they come: read under the short key, they are
  // written again under the long one with the 7 unchanged.
  const CLayerSettings kept = ReadLayerSettings({{"_LSpec", ValueDictionary{{"text", 7}}}}, reference, RGB());
  EXPECT_EQ(ItemOf(Write(kept), "layerSpecific", "text"), Value(7));
  EXPECT_FALSE(ReadLayerSettings({{"_LSpc", NewDescriptor("some")}}, kept, RGB()).GetLayerSpecificSettings());

  // The item must be a true boolean; the integer 1 is refused, not converted.
  EXPECT_THROW(ReadLayerSettings({{"_enab", 1}}, reference, RGB()), NanoTrellis::AssertionFailedException);
}

}  // namespace
