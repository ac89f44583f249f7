#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/core/styles/effect_geometry.h"
#include "tests/imaging/sample_effects.h"

using enum EffectIndex;

namespace {

using FX = CLayerFX;
constexpr GRect kLayer{100, 200, 150, 260};

// How far each side has moved out: left, top, right, bottom.
using Reach = std::array<int32_t, 4>;
Reach ReachOf(const GRect& rect) {
  return {kLayer.left - rect.left, kLayer.top - rect.top, rect.right - kLayer.right, rect.bottom - kLayer.bottom};
}

TEST(EffectBounds, FollowTheSettings) {
  struct Row {
    EffectIndex effect;
    void (*change)(FX&);
    Reach outer, inner;
  };
  const Row rows[] = {
      {kDropShadow, [](FX&) {}, {1, 0, 8, 9}, {}},
      {kDropShadow, [](FX& fx) { fx.SetDropShadowOpacity(0); }, {}, {}},
      {kDropShadow, [](FX& fx) { fx.SetMasterSwitch(false); }, {}, {}},
      {kDropShadow, [](FX& fx) { fx.SetDropShadowDistance(0), fx.SetDropShadowSize(0); }, {}, {}},
      {kDropShadow, [](FX& fx) { fx.SetDropShadowDistance(0), fx.SetDropShadowSize(1); }, {1, 1, 2, 2}, {}},
      {kInnerShadow,
       [](FX& fx) { fx.SetInnerShadowUseGlobalAngle(false), fx.SetInnerShadowAngle(0); },
       {},
       {9, 4, 0, 5}},
      {kOuterGlow, [](FX& fx) { fx.SetOuterGlowSize(10), fx.SetOuterGlowChoke(50); }, {11, 11, 12, 12}, {}},
      {kOuterGlow,
       [](FX& fx) { fx.SetOuterGlowSize(0), fx.SetOuterGlowTechnique(EffectTechnique::kPrecise); },
       {2, 2, 2, 2},
       {}},
      {kOuterGlow,
       [](FX& fx) { fx.Edit<OuterGlowFX>().size = INT32_MAX, fx.SetOuterGlowChoke(900); },
       {252, 252, 252, 252},
       {}},
      {kInnerGlow, [](FX& fx) { fx.SetInnerGlowAntiAlias(true); }, {}, {5, 5, 5, 5}},
      {kBevel, [](FX& fx) { fx.SetBevelSoften(0.5); }, {}, {6, 6, 8, 8}},
      {kBevel,
       [](FX& fx) { fx.SetBevelStyle(BevelStyle::kEmboss), fx.SetBevelGlossAntiAlias(true); },
       {4, 4, 4, 4},
       {}},
      {kBevel,
       [](FX& fx) { fx.SetBevelStyle(BevelStyle::kOuter), fx.SetBevelTechnique(EffectTechnique::kPrecise); },
       {8, 8, 8, 8},
       {}},
      {kBevel,
       [](FX& fx) { fx.SetBevelStyle(BevelStyle::kStrokeEmboss), fx.SetEffectEnabled(kStroke, true); },
       {},
       {5, 5, 6, 6}},
      {kSatin, [](FX&) {}, {}, {23, 17, 24, 18}},
      {kStroke, [](FX& fx) { fx.SetStrokeSize(3), fx.SetStrokePosition(StrokePosition::kOutside); }, {5, 5, 5, 5}, {}},
      {kStroke,
       [](FX& fx) { fx.SetStrokeSize(3), fx.SetStrokePosition(StrokePosition::kCenter); },
       {4, 4, 4, 4},
       {4, 4, 4, 4}},
      {kStroke,
       [](FX& fx) { fx.SetStrokeOpacity(0), fx.SetStrokePosition(StrokePosition::kCenter); },
       {},
       {3, 3, 3, 3}},
  };
  for (const Row& row : rows) {
    FX effects = EffectsWith({row.effect});
    row.change(effects);
    EXPECT_EQ(ReachOf(effects.GetOuterBounds(kLayer, 120)), row.outer) << &row - rows;
    EXPECT_EQ(ReachOf(effects.GetInnerBounds(kLayer, 120)), row.inner) << &row - rows;
  }
  EXPECT_EQ(EffectsWith({kAll}).GetOuterBounds({}, 120), GRect{});
  EXPECT_EQ(EffectsWith({kAll}).GetOuterBounds({0, 0, INT32_MAX, 1}, 120).right, INT32_MAX);
}

TEST(EffectBounds, AreMirroredInReverse) {
  FX effects;
  effects.SetDropShadowAntiAlias(true);
  effects.SetBevelAntiAlias(true);
  effects.SetBevelSoften(3);
  const auto all = [&](BoundsDirection direction) {
    return std::array{effects.GetDropShadowBounds(kLayer, direction, 30), effects.GetOuterGlowBounds(kLayer, direction),
                      effects.GetBevelBounds(kLayer, direction), effects.GetSatinBounds(kLayer, direction)};
  };
  for (size_t i = 0; i < 4; ++i) {
    const Reach forward = ReachOf(all(BoundsDirection::kForward)[i]);
    EXPECT_EQ(ReachOf(all(BoundsDirection::kInverse)[i]), (Reach{forward[2], forward[3], forward[0], forward[1]})) << i;
  }
}

TEST(EffectBounds, AlignedGradientsFollowTheEdgesThatTheySpan) {
  GRect wider = kLayer;
  wider.left -= 10;
  FX effects = EffectsWith({kGradientFill});
  for (const auto& [angle, changes] : {std::pair{90, false}, {270, false}, {180, true}, {45, true}}) {
    effects.SetGradientFillAngle(angle);
    EXPECT_EQ(effects.GetAlignedEffectsChange(kLayer, wider, {}), changes ? wider : GRect{}) << angle;
  }
  EXPECT_TRUE(effects.GetAlignedEffectsChange(kLayer, kLayer, kLayer).IsEmpty());

  effects = EffectsWith({kStroke});
  effects.SetStrokePaintType(StrokePaint::kGradient);
  effects.SetStrokeGradientType(Tamarind::GradientStyle::kRadial);
  EXPECT_EQ(ReachOf(effects.GetAlignedEffectsChange(wider, kLayer, kLayer)), (Reach{3, 3, 3, 3}));
  effects.SetStrokeGradientType(Tamarind::GradientStyle::kShapeBurst);
  EXPECT_FALSE(effects.HasLayerAlignedEffect());
}

TEST(EffectHelpers, ShadowsFallAwayFromTheLight) {
  const std::pair<double, GPoint> rows[] = {{120, {3, 4}}, {60, {-3, 4}}, {90, {0, 5}},   {-150, {4, -3}},
                                            {480, {3, 4}}, {0, {-5, 0}},  {119.5, {2, 4}}};
  for (const auto& [angle, offset] : rows) EXPECT_EQ(ComputeEffectOffset(DoubleToFixed(angle), 5), offset) << angle;
  EXPECT_EQ(MakeLightAngle(270, true), LongToFixed(90));
  EXPECT_EQ(MakeLightAngle(-450, false), LongToFixed(270));
}

TEST(EffectHelpers, RoundLengthsAwayFromZero) {
  EXPECT_EQ(RoundUp16(1), kFixedOne);
  EXPECT_EQ(RoundUp16(-1), -kFixedOne);
  EXPECT_EQ(RoundUpNonZero16(0), kFixedOne);
  EXPECT_EQ(RoundUpMin2(kFixedOne), 2 * kFixedOne);
  EXPECT_EQ(RoundUpMin2(0), 0);
  EXPECT_EQ(GetBlurKernelWidth(5 * kFixedOne), 11);
  EXPECT_EQ(SplitSpread(LongToFixed(33), LongToFixed(10)), (BlurAndSpread{LongToFixed(7), LongToFixed(3)}));
  EXPECT_THROW(GrowBySpread(kLayer, kFixedOne / 2), NanoTrellis::OperationFailedException);
}

TEST(EffectHelpers, KeepInputRangesApart) {
  EXPECT_EQ(GetBevelRange(BevelStyle::kInner, 200, true), (InputRange{255, 55}));
  EXPECT_EQ(GetBevelRange(BevelStyle::kOuter, 200, false), (InputRange{255, 0}));
  const std::tuple<InputRange, InputRange, int32_t> rows[] = {
      {{255, 0}, {0, 255}, 1}, {{10, 10}, {10, 11}, 255}, {{255, 255}, {254, 255}, 255}};
  for (auto [range, ordered, slope] : rows) {
    EXPECT_EQ(GetInputRangeSlope(range.first, range.second), LongToFixed(slope));
    EXPECT_EQ(range, ordered);
  }
}

}  // namespace
