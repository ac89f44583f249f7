#include "imaging/core/styles/tweening/effects_tween.h"

#include <gtest/gtest.h>

#include "imaging/core/styles/tweening/gradient_tween.h"
#include "imaging/core/value_lerp.h"
#include "tests/imaging/sample_effects.h"

using enum EffectIndex;
using namespace Tamarind;

namespace {

const Color kBlack(0, 0, 0), kWhite(255, 255, 255);

CLayerFX Halfway(const CLayerFX& from, const CLayerFX& to) { return TweenLayerFX(from, to, 0.5, 30, 90, 10, 50); }

TEST(Tweening, AnglesTakeTheShorterArc) {
  const std::array<double, 3> rows[] = {{170, -170, 180}, {-170, 170, 180}, {10, 350, 0}, {0, -180, 90}};
  for (const auto& [a, b, between] : rows) EXPECT_EQ(AngleLerp(a, b, 0.5), between) << a << " " << b;
  EXPECT_EQ(ByteLerp(255, 0, 0.5), 128);
  EXPECT_EQ(IntPointLerp({0, -10}, {5, -20}, 0.5), (GPoint{3, -14}));
}

TEST(Tweening, AnEffectOfOneFrameFadesAsItIs) {
  CLayerFX with = EffectsWith({kDropShadow, kBevel}), without;
  with.SetDropShadowSize(20);
  without.SetMasterSwitch(false);
  CLayerFX expected = with;
  expected.SetDropShadowOpacity(96);
  expected.SetBevelHighlightOpacity(96);
  expected.SetBevelShadowOpacity(96);
  EXPECT_TRUE(Halfway(with, without) == expected);
  EXPECT_TRUE(Halfway(without, with) == expected);
}

TEST(Tweening, WhatNeitherFrameShowsStaysAway) {
  CLayerFX hidden = EffectsWith({kDropShadow});
  hidden.SetMasterSwitch(false);
  const CLayerFX stroke = EffectsWith({kStroke});
  for (const CLayerFX& between : {Halfway(hidden, stroke), Halfway(stroke, hidden)}) {
    EXPECT_TRUE(between.HasActiveEffect());
    EXPECT_FALSE(between.IsEffectOn(kDropShadow));
  }
}

TEST(Tweening, AnEffectOfBothFramesMovesItsNumbers) {
  const CLayerFX from = EffectsWith({kAll});
  CLayerFX to = from;
  to.SetDropShadowColor(kWhite);
  to.SetDropShadowNoise(255);
  to.SetDropShadowMode(BlendMode::kHue);
  to.SetOuterGlowSize(10);
  to.SetBevelUseGlobalAngle(false);
  to.SetBevelAltitude(70);
  to.Edit<SatinFX>().size = LongToFixed(250);
  to.SetStrokeSize(4);
  to.SetStrokeColor(kWhite);
  to.SetStrokePaintType(StrokePaint::kGradient);
  to.SetGradientFillOffset({10, 20});
  to.SetPatternFillLink(false);
  to.SetPatternFillPhase({10, 20});
  to.SetPatternFillScale(50);

  CLayerFX expected = from;
  expected.SetDropShadowColor(Color(128, 128, 128));
  expected.SetDropShadowNoise(127);
  expected.SetDropShadowAngle(60);
  expected.SetInnerShadowAngle(60);
  expected.SetOuterGlowSize(7.5);
  expected.SetBevelUseGlobalAngle(false);
  expected.SetBevelAngle(75);
  expected.SetBevelAltitude(40);
  expected.SetSatinSize(100);
  expected.SetStrokeSize(2);
  expected.SetGradientFillOffset({5, 10});
  expected.SetPatternFillScale(75);
  EXPECT_TRUE(Halfway(from, to) == expected);
}

TEST(Tweening, TwoStrokesShareOnlyTheirKindOfPaint) {
  for (const StrokePaint paint : {StrokePaint::kColor, StrokePaint::kGradient, StrokePaint::kPattern}) {
    CLayerFX from = EffectsWith({kStroke}), to = from;
    from.SetStrokePaintType(paint);
    to.SetStrokePaintType(paint);
    StrokeFX& end = to.Edit<StrokeFX>();
    end.color = kWhite;
    end.gradient.angle = 40;
    end.pattern.phase = {6, 8};
    CLayerFX expected = from;
    StrokeFX& middle = expected.Edit<StrokeFX>();
    if (paint == StrokePaint::kColor) middle.color = Color(128, 128, 128);
    if (paint == StrokePaint::kGradient) middle.gradient.angle = 20 + from.Get<StrokeFX>().gradient.angle / 2;
    if (paint == StrokePaint::kPattern) middle.pattern.phase = {3, 4};
    EXPECT_TRUE(Halfway(from, to) == expected) << int(paint);
  }
}

TEST(Tweening, InsertedStopsKeepTheLook) {
  for (double midpoint : {0.5, 0.2, 0.7}) {
    for (int32_t added = 1; added <= 5; ++added) {
      Gradient original;
      original.SetSmoothness(0);
      original.SetColorStops({{0, 0.5, kBlack}, {0.25, 0.4, kWhite}, {1, midpoint, kBlack}});
      Gradient finer = original;
      InsertColorStops(finer, added);
      ASSERT_EQ(finer.GetColorStopCount(), 3 + added);
      const auto ramp = [](const Gradient& gradient) {
        return gradient.GetRamp256(false, 0, RGBColorSpace::Instance());
      };
      const auto before = ramp(original), after = ramp(finer);
      for (size_t x = 0; x < 256; ++x)
        ASSERT_NEAR(after[x] / 256.0, before[x] / 256.0, 1) << midpoint << " " << added << " " << x;
    }
  }
}

TEST(Tweening, GradientsPairTheirStops) {
  Gradient fading(kBlack);
  fading.AddTransparencyStop({0.3, 0.5, 55});
  const Gradient between = TweenGradient(Gradient(kWhite, kWhite), fading, 0.5);
  EXPECT_EQ(between.GetFirstColor(), Color(128, 128, 128));
  EXPECT_EQ(between.GetTransparencyStops(),
            (Gradient::TransparencyStops{{0, 0.5, 255}, {0.4, 0.5, 155}, {1, 0.5, 128}}));

  Gradient noise;
  noise.SetForm(GradientForm::kColorNoise);
  EXPECT_TRUE(TweenGradient(fading, noise, 0.5) == fading);
}

}  // namespace
