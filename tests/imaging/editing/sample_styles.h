// A shape with holes and corners, and effects that are easy to tell apart.
#pragma once

#include "imaging/core/styles/effects.h"
#include "tests/imaging/editing/sample_stacks.h"

inline constexpr int32_t kShapeSide = 120;

// A square with a round hole, a notch and a star beside it, in kShapeSide pixels each way from `origin`.
inline std::unique_ptr<Tamarind::PixelLayer> MakeShape(GPoint origin, bool antialias = true) {
  const GRect bounds = GRect::FromSize(kShapeSide, kShapeSide);
  const VDPath path = FilledPath({PolygonOutline({{0, 0}, {0, 80}, {50, 80}, {50, 50}, {80, 50}, {80, 0}}),
                                  CircleOutline({30, 30}, 14), StarOutline({92, 92}, 28)});
  Tamarind::ImageTileArray pixels = MakePixels(bounds, {90, 140, 200, 0});
  const std::vector<uint8_t> alpha = RenderMask(path, {0, 0, kShapeSide, kShapeSide}, antialias);
  pixels.GetChannel(Tamarind::kAlphaChannel).WritePixels(bounds, alpha.data(), kShapeSide);
  pixels.SetOrigin(origin);
  return std::make_unique<Tamarind::PixelLayer>(pixels);
}

// All of them off.
inline CLayerFX MakeSampleEffects() {
  using Tamarind::Color;
  CLayerFX effects;
  effects.SetEffectState(EffectIndex::kAll, EffectState::kOff);
  effects.Edit<DropShadowFX>().distance = LongToFixed(9);
  effects.Edit<OuterGlowFX>().gradient = Tamarind::Gradient(Color(255, 200, 0));
  effects.Edit<OuterGlowFX>().mode = BlendMode::kNormal;
  effects.Edit<OuterGlowFX>().size = LongToFixed(12);
  effects.Edit<InnerGlowFX>().size = LongToFixed(9);
  effects.Edit<BevelFX>().size = LongToFixed(8);
  effects.Edit<StrokeFX>().size = LongToFixed(4);
  effects.Edit<StrokeFX>().position = StrokePosition::kOutside;
  effects.Edit<StrokeFX>().color = Color(0, 160, 0);
  effects.Edit<ColorFillFX>().opacity = 90;
  effects.Edit<GradientFillFX>().opacity = 128;
  effects.Edit<GradientFillFX>().paint.gradient = Tamarind::Gradient(Color(0, 0, 0), Color(255, 0, 255));
  Tamarind::ImageTileArray checks = MakePixels({0, 0, 10, 10}, kWhite);
  checks.FillRect({0, 0, 5, 5}, 60, 255);
  effects.Edit<PatternFillFX>().paint.pattern.SetTile(checks);
  return effects;
}

inline CLayerFX SwitchedOn(CLayerFX effects, std::initializer_list<EffectIndex> indexes) {
  for (const EffectIndex index : indexes) effects.SetEffectState(index, EffectState::kOn);
  return effects;
}
