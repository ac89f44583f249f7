#include "imaging/core/styles/tweening/effects_tween.h"

#include <type_traits>

#include "imaging/core/styles/effects.h"
#include "imaging/core/styles/tweening/gradient_tween.h"
#include "imaging/core/value_lerp.h"

namespace {

// Each `Move` takes something from where it is part of the way to `to`.
struct Tween {
  double t;
  int32_t from_angle, to_angle;
  int32_t from_altitude, to_altitude;
  bool from_shows, to_shows;  // what a master switch hides counts as off

  template <class Effect>
  void Apply(CLayerFX& effects, const CLayerFX& to_effects) const {
    const Effect& to = to_effects.Get<Effect>();
    const bool was_on = from_shows && effects.Get<Effect>().IsOn(), is_on = to_shows && to.IsOn();
    if (!was_on && !is_on) {
      if (to_shows && effects.Get<Effect>().IsOn()) effects.Edit<Effect>().SetEnabled(false);
      return;
    }

    Effect& effect = effects.Edit<Effect>();
    if (!was_on) effect = to;
    const auto fade = [&](uint8_t& opacity, uint8_t to_opacity) {
      opacity = ByteLerp(was_on ? opacity : 0, is_on ? to_opacity : 0, t);
    };
    fade(effect.opacity, to.opacity);
    if constexpr (std::is_same_v<Effect, BevelFX>) fade(effect.shadow_opacity, to.shadow_opacity);
    if (was_on && is_on) Move(effect, to);
  }

  void Move(uint8_t& share, uint8_t to) const { share = ByteLerp(share, to, t); }
  void Move(EffectsPoint& point, EffectsPoint to) const { point = PointLerp(point, to, t); }
  void Move(Tamarind::Color& color, const Tamarind::Color& to) const { color = ColorLerp(color, to, t); }
  void Move(EffectContour& contour, const EffectContour& to) const { contour = InterpolateContours(contour, to, t); }
  void Move(Fixed& number, Fixed to, SettingRange range) const {
    number = range.Store(NumberLerp(FixedToDouble(number), FixedToDouble(to), t));
  }
  Fixed AngleBetween(Fixed from, Fixed to) const {
    return kAngleRange.Store(AngleLerp(FixedToDouble(from), FixedToDouble(to), t));
  }

  void Move(EffectLight& light, const EffectLight& to) const {
    light.angle = AngleBetween(light.GetAngle(from_angle), to.GetAngle(to_angle));
    light.use_global = light.use_global && to.use_global;
  }

  void Move(GradientPaint& paint, const GradientPaint& to) const {
    if (paint.style != to.style) return;
    paint.gradient = TweenGradient(paint.gradient, to.gradient, t);
    paint.angle = AngleLerp(paint.angle, to.angle, t);
    Move(paint.scale, to.scale, kAnyRange);
    if (paint.align == to.align) Move(paint.offset, to.offset);
  }

  void Move(PatternPaint& paint, const PatternPaint& to) const {
    Move(paint.scale, to.scale, kAnyRange);
    if (paint.linked == to.linked) Move(paint.phase, to.phase);
  }

  void Move(ShadowFX& shadow, const ShadowFX& to) const {
    Move(shadow.color, to.color);
    Move(shadow.size, to.size, kSizeRange);
    Move(shadow.light, to.light);
    Move(shadow.distance, to.distance, kDistanceRange);
    shadow.noise = Saturate<uint8_t>(DoubleToLong(NumberLerp(shadow.noise, to.noise, t)));
    Move(shadow.choke, to.choke, kAnyRange);
    Move(shadow.contour, to.contour);
  }

  void Move(GlowFX& glow, const GlowFX& to) const {
    glow.gradient = TweenGradient(glow.gradient, to.gradient, t);
    Move(glow.size, to.size, kSizeRange);
    Move(glow.choke, to.choke, kAnyRange);
    Move(glow.jitter, to.jitter);
    Move(glow.noise, to.noise);
    Move(glow.contour, to.contour);
    Move(glow.range, to.range);
  }

  void Move(BevelFX& bevel, const BevelFX& to) const {
    Move(bevel.highlight_color, to.highlight_color);
    Move(bevel.shadow_color, to.shadow_color);
    Move(bevel.size, to.size, kSizeRange);
    Move(bevel.soften, to.soften, kAnyRange);
    Move(bevel.depth, to.depth, kDepthRange);
    bevel.altitude = AngleBetween(bevel.GetAltitude(from_altitude), to.GetAltitude(to_altitude));
    Move(bevel.light, to.light);  // only now: it decides whose altitude counts
    Move(bevel.gloss_contour, to.gloss_contour);
    Move(bevel.contour, to.contour);
    Move(bevel.range, to.range);
    Move(bevel.texture.phase, to.texture.phase);
    Move(bevel.texture.scale, to.texture.scale, kAnyRange);
    Move(bevel.texture_depth, to.texture_depth, kAnyRange);
  }

  void Move(SatinFX& satin, const SatinFX& to) const {
    Move(satin.color, to.color);
    satin.angle = AngleBetween(satin.angle, to.angle);
    Move(satin.distance, to.distance, kDistanceRange);
    Move(satin.size, to.size, kSatinSizeRange);
    Move(satin.contour, to.contour);
  }

  void Move(StrokeFX& stroke, const StrokeFX& to) const {
    stroke.size = LongToFixed(DoubleToLong(NumberLerp(FixedToLong(stroke.size), FixedToLong(to.size), t)));
    if (stroke.paint != to.paint) return;
    if (stroke.paint == StrokePaint::kGradient) Move(stroke.gradient, to.gradient);
    if (stroke.paint == StrokePaint::kColor) Move(stroke.color, to.color);
    if (stroke.paint == StrokePaint::kPattern) Move(stroke.pattern, to.pattern);
  }

  void Move(ColorFillFX& overlay, const ColorFillFX& to) const { Move(overlay.color, to.color); }
  void Move(GradientFillFX& overlay, const GradientFillFX& to) const { Move(overlay.paint, to.paint); }
  void Move(PatternFillFX& overlay, const PatternFillFX& to) const { Move(overlay.paint, to.paint); }
};

}  // namespace

CLayerFX TweenLayerFX(const CLayerFX& from, const CLayerFX& to, double t, int32_t from_angle, int32_t to_angle,
                      int32_t from_altitude, int32_t to_altitude) {
  const Tween tween{t, from_angle, to_angle, from_altitude, to_altitude, from.GetMasterSwitch(), to.GetMasterSwitch()};
  CLayerFX between = from;
  between.SetMasterSwitch(from.GetMasterSwitch() || to.GetMasterSwitch());
  tween.Apply<DropShadowFX>(between, to);
  tween.Apply<InnerShadowFX>(between, to);
  tween.Apply<OuterGlowFX>(between, to);
  tween.Apply<InnerGlowFX>(between, to);
  tween.Apply<BevelFX>(between, to);
  tween.Apply<SatinFX>(between, to);
  tween.Apply<StrokeFX>(between, to);
  tween.Apply<ColorFillFX>(between, to);
  tween.Apply<GradientFillFX>(between, to);
  tween.Apply<PatternFillFX>(between, to);
  between.ResolveGradientColors();
  return between;
}
