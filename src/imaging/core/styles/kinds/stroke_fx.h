// The line along the edge of a layer's shape.
#pragma once

#include "imaging/core/styles/effect_paints.h"
#include "imaging/core/styles/kinds/single_fx.h"
#include "imaging/pixels/colors/color.h"

enum class StrokePosition : int32_t { kOutside = 0, kInside = 1, kCenter = 2 };
enum class StrokePaint : int32_t { kGradient = 0, kColor = 1, kPattern = 2 };

struct StrokeFX : SingleFX {
  StrokeFX() : SingleFX(255, BlendMode::kNormal) {}

  Fixed size = kFixedOne;
  StrokePosition position = StrokePosition::kInside;
  StrokePaint paint = StrokePaint::kColor;  // which of the next three is used
  Tamarind::Color color;
  GradientPaint gradient;
  PatternPaint pattern;

  Fixed ClampedSize() const { return ClampEffectSize(size); }

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const StrokeFX& other) const;
  friend bool operator==(const StrokeFX&, const StrokeFX&) = default;
};
