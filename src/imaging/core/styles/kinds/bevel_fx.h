#pragma once

#include "imaging/core/styles/effect_contour.h"
#include "imaging/core/styles/effect_paints.h"
#include "imaging/core/styles/kinds/single_fx.h"
#include "imaging/pixels/colors/color.h"

enum class BevelStyle : int32_t { kOuter = 1, kInner = 2, kEmboss = 3, kPillowEmboss = 4, kStrokeEmboss = 5 };

// A lit relief of the layer's shape, drawn as a highlight and a shadow. `mode` and `opacity` are the highlight's.
struct BevelFX : SingleFX {
  BevelFX() : SingleFX(191, BlendMode::kScreen) {}

  Tamarind::Color highlight_color{255, 255, 255};
  BlendMode shadow_mode = BlendMode::kMultiply;
  uint8_t shadow_opacity = 191;
  Tamarind::Color shadow_color;

  BevelStyle style = BevelStyle::kInner;
  EffectTechnique technique = EffectTechnique::kSofter;
  Fixed size = LongToFixed(5);
  Fixed soften = 0;
  Fixed depth = kHundredPercent;
  bool down = false;  // pressed in, not raised

  EffectLight light;
  Fixed altitude = LongToFixed(30);  // the image's counts instead when its light is used
  EffectContour gloss_contour;
  bool gloss_anti_alias = false;

  bool use_contour = false;  // which shapes the slope
  EffectContour contour;
  bool anti_alias = false;
  uint8_t range = 128;  // 255 when a descriptor has none

  bool use_texture = false;
  PatternPaint texture;
  Fixed texture_depth = kHundredPercent;
  bool invert_texture = false;

  Fixed ClampedSize() const { return ClampEffectSize(size); }
  Fixed ClampedSoften() const { return ClampEffectSize(soften); }
  Fixed GetAltitude(int32_t global_altitude) const {
    return light.use_global ? LongToFixed(global_altitude % 360) : altitude;
  }

  bool IsActive() const override { return IsOn() && (opacity != 0 || shadow_opacity != 0); }
  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const BevelFX& other) const;
  friend bool operator==(const BevelFX&, const BevelFX&) = default;
};
