/*
 * Checks a layer's settings: when copies share a body, which fields each copy method takes over,
 * and which differences count when two layers are compared for how they look. One table puts every
 * listed field through all the copy methods and comparisons, so a field placed in the wrong group
 * shows up at once. Smaller tests cover the stored keys of blend modes and the word that holds the
 * locks.
 */
#include "imaging/core/layers/layer_settings.h"

#include <gtest/gtest.h>

#include <functional>

#include "foundation/streams/read_stream.h"
#include "foundation/text/four_char_code.h"
#include "imaging/core/layers/blending/blend_mode_keys.h"
#include "imaging/core/layers/layer_locks.h"

namespace {

TEST(CLayerSettings, SharesWhatIsEqual) {
  const CLayerSettings untouched;
  CLayerSettings settings;
  // 255 is already the opacity, so this write must not give the settings their own body.
  settings.SetOpacity(255);
  EXPECT_TRUE(settings.SharesBodyWith(untouched));
  settings.SetVisible(false);
  // Hidden settings without other changes share a body too, so switching visibility back and forth
  // ends in the original one.
  EXPECT_TRUE(settings.SharesBodyWith(CLayerSettings(false)));
  settings.SetVisible(true);
  EXPECT_TRUE(settings.SharesBodyWith(untouched));

  // The first real change separates the bodies. Setting 255 again restores the value but not the
  // sharing.
  settings.SetOpacity(10);
  EXPECT_EQ(untouched.GetOpacity(), 255);
  settings.SetOpacity(255);
  EXPECT_EQ(settings, untouched);  // though in a body of its own
}

TEST(CLayerSettings, ComparesWhatCanBeSeen) {
  CLayerSettings moved;
  moved.OffsetOrigins({3, -2});
  // Moving the origins takes the reference point of the effects along. The appearance stays equal
  // because only the place has changed.
  EXPECT_EQ(moved.FXReferencePoint(), (EffectsPoint{3, -2}));
  EXPECT_TRUE(moved.AppearanceEqual(CLayerSettings()));
  EXPECT_FALSE(moved.RenderEquivalent(CLayerSettings(), false, false));

  CLayerSettings other;
  // At opacity 0 neither layer paints anything, so their positions no longer matter. A hidden
  // layer still isn't equivalent to a visible clear one.
  for (CLayerSettings* settings : {&moved, &other}) settings->SetOpacity(0);
  EXPECT_TRUE(moved.RenderEquivalent(other, false, false));
  EXPECT_FALSE(moved.RenderEquivalent(CLayerSettings(false), false, false));
}

// Looks like no settings at all when its number is 0.
struct Numbered : Tamarind::LayerSpecificSettings {
  explicit Numbered(int value) : number(value) {}
  std::unique_ptr<LayerSpecificSettings> Clone() const override { return std::make_unique<Numbered>(number); }
  bool IsEqual(const LayerSpecificSettings& other) const override {
    // The cast isn't checked, so the other object must be a Numbered as well.
    return number == static_cast<const Numbered&>(other).number;
  }
  void Interpolate(const LayerSpecificSettings*, const LayerSpecificSettings*, int32_t, int32_t) override {}
  bool IsNeutral() const override { return number == 0; }
  bool GetDescriptor(ValueDictionary&, const LayerSpecificSettings*) const override { return false; }
  int number;
};

// Each field is changed alone and then run through all copies and comparisons. The letters name
// the groups that take it over or notice it.
TEST(CLayerSettings, EachFieldBelongsToItsGroups) {
  using S = CLayerSettings;
  // Masks, position, blending, opacity and mode, appearance, specific.
  const std::pair<char, void (S::*)(const S&)> kCopies[] = {
      {'m', &S::CopyVisibilityAndMasksFrom},     {'p', &S::CopyPositionFrom},   {'b', &S::CopyBlendingFrom},
      {'o', &S::CopyOpacityModeAndBlendingFrom}, {'a', &S::CopyAppearanceFrom}, {'s', &S::CopyLayerSpecificFrom}};
  // These values differ from the defaults in one place each, which is enough to make the settings
  // unequal.
  BlendRanges ranges;
  ranges[1].layer.black_high = 9;
  ChannelBitSet channels;
  channels.Add(1);
  CLayerFX effects;
  effects.SetMasterSwitch(false);
  // The groups nest: what blending covers is also covered by opacity and mode, and by appearance,
  // hence "boa". Link flags are copied with the masks but change nothing visible. The layer ID
  // belongs to no group. The effects differ only in their master switch and hold nothing to draw,
  // so they are copied but not seen, just like neutral specific settings.
  const struct {
    std::function<void(S&)> change;
    std::string copied_by;
    std::string seen_by;
  } kFields[] = {
      {[](S& s) { s.SetLayerID(LayerID(3)); }, "", ""},
      {[](S& s) { s.SetVisible(false); }, "m", "m"},
      {[](S& s) { s.SetLayerMaskEnabled(false); }, "m", "m"},
      {[](S& s) { s.SetLayerMaskLinked(false); }, "m", ""},
      {[](S& s) { s.SetVectorMaskEnabled(false); }, "m", "m"},
      {[](S& s) { s.SetVectorMaskLinked(false); }, "m", ""},
      {[](S& s) { s.SetVectorMaskInverted(true); }, "m", "m"},
      {[](S& s) {
         s.OffsetOrigins({1, 0});
       },
       "p", "p"},
      {[](S& s) {
         s.SetLayerMaskOffset({1, 0});
       },
       "p", "p"},
      {[](S& s) {
         s.SetVectorMaskOffset({1, 0});
       },
       "p", "p"},
      {[&](S& s) { s.SetBlendRanges(ranges); }, "boa", "boa"},
      {[&](S& s) { s.SetDisabledChannels(channels); }, "boa", "boa"},
      {[](S& s) { s.SetFillOpacity(1); }, "boa", "boa"},
      {[](S& s) { s.SetKnockout(Knockout::kDeep); }, "boa", "boa"},
      {[](S& s) { s.SetKnockoutBlocking(Knockout::kDeep); }, "boa", "boa"},
      {[](S& s) { s.SetTransparencyShapesLayer(false); }, "boa", "boa"},
      {[](S& s) { s.SetLayerMaskAsGlobalMask(true); }, "boa", "boa"},
      {[](S& s) { s.SetVectorMaskAsGlobalMask(true); }, "boa", "boa"},
      {[](S& s) { s.SetBlendClipped(false); }, "boa", "boa"},
      {[](S& s) { s.SetBlendInterior(true); }, "boa", "boa"},
      {[](S& s) { s.SetOpacity(1); }, "oa", "oa"},
      {[](S& s) { s.SetBlendMode(BlendMode::kScreen); }, "oa", "oa"},
      {[](S& s) {
         s.SetFXReferencePoint({0.5, 0});
       },
       "a", "a"},
      {[&](S& s) { s.SetEffects(effects); }, "a", ""},
      {[](S& s) { s.SetLayerSpecificSettings(Numbered(1)); }, "s", "s"},
      {[](S& s) { s.SetLayerSpecificSettings(Numbered(0)); }, "s", ""},
  };
  const S plain;
  for (const auto& field : kFields) {
    SCOPED_TRACE(&field - kFields);
    S changed;
    field.change(changed);
    // Without this a setter that did nothing would pass the rows that have no letters.
    EXPECT_NE(changed, plain);
    std::string copied_by, seen_by;
    for (const auto& [letter, copy] : kCopies) {
      S settings;
      (settings.*copy)(changed);
      if (settings == plain) continue;
      // A copy that takes any part of the change must take all of it, or a field was left behind.
      // Offsetting the origins tests this best, as it moves several points at once.
      EXPECT_EQ(settings, changed);
      copied_by += letter;
    }
    if (!plain.MaskFlagsEqual(changed, true, true)) seen_by += 'm';
    if (!plain.PositionsEqual(changed, true, true)) seen_by += 'p';
    if (!plain.BlendingEqual(changed)) seen_by += 'b';
    if (!plain.OpacityModeBlendingEqual(changed)) seen_by += 'o';
    if (!plain.AppearanceEqual(changed)) seen_by += 'a';
    if (!plain.LayerSpecificEquivalent(changed)) seen_by += 's';
    EXPECT_EQ(copied_by, field.copied_by);
    EXPECT_EQ(seen_by, field.seen_by);
    // With both masks counted, two settings are equivalent exactly when no group sees a
    // difference. The next line asks from the other side.
    EXPECT_EQ(plain.RenderEquivalent(changed, true, true), seen_by.empty());
    EXPECT_EQ(changed.RenderEquivalent(plain, true, true), seen_by.empty());
  }
}

TEST(CLayerSettings, AMaskCountsOnlyForLayersThatHaveIt) {
  CLayerSettings changed;
  changed.SetVectorMaskOffset({1, 0});
  changed.SetVectorMaskInverted(true);
  // The last two arguments say whether the layer has a layer mask and a vector mask. Changes to
  // the path are ignored when only the first is there.
  EXPECT_TRUE(changed.RenderEquivalent(CLayerSettings(), true, false));
  EXPECT_FALSE(changed.RenderEquivalent(CLayerSettings(), false, true));
}

TEST(BlendModeKeys, SurviveBeingStored) {
  // The round trip includes kPassThrough, which must keep a key of its own.
  for (BlendMode mode : {BlendMode::kNormal, BlendMode::kExclusion, BlendMode::kPassThrough, BlendMode::kHardMix})
    EXPECT_EQ(KeyToBlendMode(BlendModeToKey(mode)), mode);
  const uint32_t signature = BlendModeToKey(BlendMode::kNormal).signature;
  // This further key is read as kLinearDodge. A key in the wrong case or with another signature
  // falls back to kNormal.
  EXPECT_EQ(KeyToBlendMode({signature, FourCC("tint")}), BlendMode::kLinearDodge);
  EXPECT_EQ(KeyToBlendMode({signature, FourCC("Mul ")}), BlendMode::kNormal);
  EXPECT_EQ(KeyToBlendMode({0, FourCC("mul ")}), BlendMode::kNormal);
}

TEST(LayerLocks, FollowTheLockWord) {
  // Flags must come back unchanged, including the combination 6 and the top bit.
  for (uint32_t flags : {0u, 1u, 2u, 4u, 6u, 0x80000000u}) EXPECT_EQ(LayerLocks::FromFlags(flags).ToFlags(), flags);
  const LayerLocks pixels = LayerLocks::FromFlags(2);
  // Flag 2 also locks the transparency but leaves the position free.
  EXPECT_TRUE(pixels.Lock(LayerLocks::Kind::kTransparency));
  EXPECT_FALSE(pixels.Lock(LayerLocks::Kind::kPosition));
  EXPECT_TRUE(LayerLocks::FromFlags(0x80000001).Lock(LayerLocks::Kind::kPosition));
}

}  // namespace
