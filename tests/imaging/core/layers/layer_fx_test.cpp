/*
 * Checks a layer's set of effects: sharing between copies, the states of each effect, limits on
 * values, and the comparison of what two sets draw. It also covers how patterns and gradients are
 * resolved and which questions the compositor can ask. Most tests start from a set with chosen
 * effects turned on, change one thing and look at the outcome. Several tell apart an effect's
 * stored values from its state, because values can remain while the effect is off or absent.
 */
#include "imaging/core/layers/layer_fx.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "tests/imaging/sample_effects.h"
#include "tests/imaging/sample_layers.h"

using enum EffectIndex;
using enum EffectState;
using namespace Tamarind;

namespace {

TEST(LayerFX, CopiesShareUntilOneChanges) {
  const CLayerFX original = EffectsWith({kAll});
  CLayerFX copy = original;
  // This call has nothing to change here, so it must not split the shared effects; equal addresses
  // prove that.
  copy.ResolveGradientColors();
  EXPECT_EQ(&copy.Get<SatinFX>(), &original.Get<SatinFX>());

  copy.SetDropShadowSize(9);
  copy.SetEffectEnabled(kSatin, false);
  EXPECT_EQ(original.GetDropShadowSize(), 5);
  EXPECT_TRUE(original.IsEffectOn(kSatin));
  EXPECT_FALSE(copy.IsEffectOn(kSatin));
  EXPECT_TRUE(copy.Differs(original));
  EXPECT_FALSE(CLayerFX().HasAnyEffect());
}

TEST(LayerFX, TheEmptyObjectEqualsOnlyUntouchedSets) {
  CLayerFX touched;
  // The value stays the same, so both equality tests still hold. Differs is stricter and tells a
  // set that was written to from the empty object.
  touched.SetMasterSwitch(true);
  EXPECT_TRUE(touched == CLayerFX::Empty());
  EXPECT_TRUE(touched.IsEqual(CLayerFX()));
  EXPECT_TRUE(touched.Differs(CLayerFX::Empty()));
  EXPECT_TRUE(CLayerFX::Empty().IsEqual(CLayerFX()));
}

TEST(LayerFX, MovesBetweenStates) {
  struct Row {
    EffectState from, disabled, present, not_present;
  };
  // Enabling gives kOn from any state, and disabling never creates an absent effect. Making an
  // effect present leaves an absent one off, not on. Removing it takes one step at a time: kOn
  // becomes kOff, and kOff becomes kAbsent.
  for (const Row& row : {Row{kAbsent, kAbsent, kOff, kAbsent}, {kOff, kOff, kOff, kAbsent}, {kOn, kOff, kOn, kOff}}) {
    const auto after = [&](void (CLayerFX::*set)(EffectIndex, bool), bool flag) {
      CLayerFX effects;
      effects.SetEffectState(kBevel, row.from);
      EXPECT_EQ(effects.HasAnyEffect(), row.from != kAbsent);
      EXPECT_EQ(effects.HasActiveEffect(), row.from == kOn);
      (effects.*set)(kBevel, flag);
      return effects.GetEffectState(kBevel);
    };
    EXPECT_EQ(after(&CLayerFX::SetEffectEnabled, true), kOn);
    EXPECT_EQ(after(&CLayerFX::SetEffectEnabled, false), row.disabled);
    EXPECT_EQ(after(&CLayerFX::SetEffectPresent, true), row.present);
    EXPECT_EQ(after(&CLayerFX::SetEffectPresent, false), row.not_present);
  }

  CLayerFX effects = EffectsWith({kSatin});
  effects.SetSatinSize(3);
  // With false the effects are turned off but keep their values, so the size is still 3. Resetting
  // then restores the default 14 without turning the effect on again. With true nothing is left,
  // and the set equals a new one.
  effects.SetAllEffectsOff(false);
  EXPECT_EQ(effects.GetSatinSize(), 3);
  effects.ResetEffect(kSatin);
  EXPECT_EQ(effects.GetSatinSize(), 14);
  EXPECT_EQ(effects.GetEffectState(kSatin), kOff);
  effects.SetAllEffectsOff(true);
  EXPECT_TRUE(effects == CLayerFX());
  // kAll is no single effect and 10 lies past the last index, so neither has a state.
  EXPECT_THROW(effects.GetEffectState(kAll), NanoTrellis::AssertionFailedException);
  EXPECT_THROW(effects.SetEffectState(EffectIndex(10), kOn), NanoTrellis::AssertionFailedException);
}

TEST(LayerFX, SettersLimitAndConvert) {
  CLayerFX effects;
  // Sizes stay within 0 to 250 and are kept in 65536ths, rounded down: 2.3 * 65536 is 150732.8,
  // which is stored as 150732.
  for (const auto& [given, kept] : {std::pair{300.0, 250.0}, {-1, 0}, {2.3, 150732 / 65536.0}}) {
    effects.SetDropShadowSize(given);
    EXPECT_EQ(effects.GetDropShadowSize(), kept);
  }
  effects.SetBevelDepth(0);
  EXPECT_EQ(effects.GetBevelDepth(), 1);
  // Writing the field directly stores 2.5, which the getter gives back as 2.
  effects.Edit<StrokeFX>().size = LongToFixed(5) / 2;
  EXPECT_EQ(effects.GetStrokeSize(), 2);
  effects.SetOuterGlowColor(Color(1, 2, 3));
  // The glow's colour is stored as a gradient that fades this one colour, and the getter reads it
  // from there.
  EXPECT_TRUE(IsSolidColorFade(effects.GetOuterGlowGradient(), false));
  EXPECT_EQ(effects.GetOuterGlowColor(), Color(1, 2, 3));
}

TEST(LayerFX, ResolvesTheGradientsInUse) {
  CLayerFX effects = EffectsWith({kAll});
  EXPECT_EQ(effects.GetGradientFillGradient().GetFirstColor(), Color(255, 255, 255));
  // The stroke doesn't paint with its gradient yet, so that may still refer to the foreground or
  // background colour. Choosing gradient paint resolves it.
  EXPECT_TRUE(effects.GetStrokeGradient().UsesForegroundOrBackground());
  effects.SetStrokePaintType(StrokePaint::kGradient);
  EXPECT_FALSE(effects.GetStrokeGradient().UsesForegroundOrBackground());
}

TEST(LayerFX, RendersSameUnlessAChangeShows) {
  using FX = CLayerFX;
  struct Row {
    void (*change)(FX&);
    bool shows;
  };
  // Each row changes a stored value, so the sets are never equal, but the change shows only if a
  // drawn effect uses that value. The texture scale, for one, doesn't matter while the bevel has
  // no texture.
  const Row rows[] = {
      {[](FX& fx) { fx.SetDropShadowAngle(10); }, false},  // the global light is used
      {[](FX& fx) { fx.SetDropShadowUseGlobalAngle(false); }, true},
      {[](FX& fx) { fx.SetDropShadowLayerConceals(false); }, true},
      {[](FX& fx) {
         fx.SetDropShadowColor(Color(ColorCode::kRGB, {1, 1, 1, 0}));
       },
       false},
      {[](FX& fx) { fx.SetInnerShadowSize(1); }, false},  // it is clear
      {[](FX& fx) { fx.SetEffectEnabled(kInnerShadow, false); }, false},
      {[](FX& fx) { fx.SetOuterGlowColor(Color(1, 2, 3)); }, true},
      {[](FX& fx) { fx.SetInnerGlowSource(false); }, true},
      {[](FX& fx) { fx.SetBevelTextureScale(50); }, false},
      {[](FX& fx) { fx.SetBevelSize(1); }, true},  // its shadow isn't clear
      {[](FX& fx) { fx.SetSatinInvert(false); }, true},
      {[](FX& fx) { fx.SetStrokeReverse(true); }, false},  // it paints a colour
      {[](FX& fx) { fx.SetStrokeSize(2); }, true},
      {[](FX& fx) { fx.SetColorFillMode(BlendMode::kHue); }, true},
      {[](FX& fx) { fx.SetGradientFillDither(false); }, true},
      {[](FX& fx) { fx.SetPatternFillPattern(MakeFlatPattern(1)); }, true},
      {[](FX& fx) { fx.SetMasterSwitch(false); }, true},
  };
  FX original = EffectsWith({kAll});
  // With these opacities the inner shadow draws nothing, and the bevel draws only its shadow. That
  // is why a new inner shadow size stays unseen and a new bevel size does not.
  original.SetInnerShadowOpacity(0);
  original.SetBevelHighlightOpacity(0);
  for (const Row& row : rows) {
    FX changed = original;
    row.change(changed);
    EXPECT_FALSE(changed == original) << &row - rows;
    EXPECT_NE(changed.RendersSame(original), row.shows) << &row - rows;
    // Asking from both sides makes sure that the comparison is symmetric.
    EXPECT_NE(original.RendersSame(changed), row.shows) << &row - rows;
  }
  // With the master switch off, a full set looks like one without effects.
  original.SetMasterSwitch(false);
  EXPECT_TRUE(original.RendersSame(FX()));
}

TEST(LayerFX, FindsThePixelsOfItsPatterns) {
  const VDPattern loaded = MakeFlatPattern(1);
  // The reference has a name but no pixels, as if its pattern had still to be found.
  VDPattern reference;
  reference.SetName(NanoTrellis::UnicodeString("known by another identifier"));
  CLayerFX effects = EffectsWith({kBevel});
  effects.SetBevelTexturePattern(reference);
  effects.SetStrokePattern(reference);
  // A missing pattern doesn't matter while the bevel's texture is unused. Once it is used, the set
  // can't be converted until the pixels are found.
  EXPECT_TRUE(effects.CanConvertTo(ColorCode::kRGB));
  effects.SetBevelUseTexture(true);
  effects.ReplacePatterns({loaded});
  EXPECT_FALSE(effects.CanConvertTo(ColorCode::kRGB));

  // The identifiers don't match, so the plain replacement above finds nothing. This function
  // translates an unknown identifier into that of the loaded pattern. The stroke's pattern is
  // replaced too, though the stroke is not turned on.
  effects.ReplacePatterns({loaded}, [&](const UUID&) { return loaded.GetID(); });
  EXPECT_TRUE(effects.CanConvertTo(ColorCode::kRGB));
  EXPECT_EQ(effects.GetStrokePattern(), loaded);
  VDPatternList collected;
  effects.CollectPatterns(collected);
  // The bevel and the stroke share this pattern, but it is collected once.
  EXPECT_EQ(collected, VDPatternList{loaded});
}

TEST(LayerFX, AdoptsOnlyTheOverlaysThatItLacks) {
  CLayerFX other = EffectsWith({kAll});
  other.SetGradientFillAngle(10);
  other.SetPatternFillScale(50);
  CLayerFX effects = EffectsWith({kGradientFill});
  effects.AdoptOverlays(other);
  // The gradient fill is already there, so its angle stays and the other set's 10 is ignored. The
  // pattern fill comes over with its scale, while the other set's colour fill and its shadows do
  // not.
  CLayerFX expected = EffectsWith({kGradientFill, kPatternFill});
  expected.SetPatternFillScale(50);
  EXPECT_TRUE(effects == expected);
}

TEST(LayerFX, TellsTheCompositorWhatToDraw) {
  CImage image(4, 4);
  image.AddLayer(MakeLayer(GRect::FromSize(4, 4), kRed));
  const CLayer& layer = image.GetLayer(0);
  // Each question that is answered with yes adds its letter, so a string shows the questions that
  // say no as well.
  const auto classes = [&](const CLayerFX& fx) {
    std::string found;
    for (const auto& [has, letter] : {std::pair{fx.HasVisibleEffectsBehind(layer), 'b'},
                                      {fx.HasVisibleUnconcealedShadow(layer), 'u'},
                                      {fx.HasVisibleInnerEffects(layer), 'i'},
                                      {fx.HasVisibleInnerShadow(layer), 'h'},
                                      {fx.HasStroke(layer), 's'},
                                      {fx.HasActiveBevel(layer), 'v'},
                                      {fx.HasEmboss(layer), 'e'}})
      if (has) found += letter;
    return found;
  };
  const char* const of_each[kEffectCount] = {"b", "h", "b", "i", "v", "i", "s", "i", "i", "i"};
  for (int32_t i = 0; i < kEffectCount; ++i) EXPECT_EQ(classes(EffectsWith({EffectIndex(i)})), of_each[i]) << i;

  CLayerFX effects = EffectsWith({kDropShadow, kBevel});
  // A shadow that its layer doesn't conceal moves from 'b' to 'u'. A stroke emboss without a
  // stroke counts as no bevel, which leaves just "u".
  effects.SetDropShadowLayerConceals(false);
  effects.SetBevelStyle(BevelStyle::kStrokeEmboss);
  EXPECT_EQ(classes(effects), "u");
  BevelStyle style;
  effects.SetStrokePosition(StrokePosition::kOutside);
  // The style is still filled in from the stroke's position, outside giving kOuter, although the
  // result says that it has no effect without a stroke.
  EXPECT_FALSE(effects.GetEffectiveBevelStyle(style));
  EXPECT_EQ(style, BevelStyle::kOuter);
  effects.SetBevelStyle(BevelStyle::kEmboss);
  EXPECT_EQ(classes(effects), "uve");
  // The questions take the layer because its image can hide all effects.
  image.SetLayerEffectsVisible(false);
  EXPECT_EQ(classes(effects), "");
}

TEST(LayerFX, KnowsAnOpaqueStroke) {
  const auto is_opaque = [](auto change) {
    CLayerFX effects = EffectsWith({kStroke});
    change(effects.Edit<StrokeFX>());
    return effects.HasOpaqueStroke();
  };
  EXPECT_TRUE(is_opaque([](StrokeFX& stroke) { stroke.mode = BlendMode::kDissolve; }));
  EXPECT_FALSE(is_opaque([](StrokeFX& stroke) { stroke.mode = BlendMode::kMultiply; }));
  EXPECT_FALSE(is_opaque([](StrokeFX& stroke) { stroke.opacity = 254; }));
  for (bool clear : {false, true}) {
    // The two must differ: a pattern stroke is opaque exactly when its pattern is not clear.
    EXPECT_NE(clear, is_opaque([&](StrokeFX& stroke) {
                stroke.paint = StrokePaint::kPattern;
                stroke.pattern.pattern = MakeFlatPattern(1, clear);
              }));
  }
}

}  // namespace
