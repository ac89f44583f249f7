// Satin, the stroke, and the three overlays. An overlay whose descriptor has no opacity gets 128.
#pragma once

#include "foundation/regions/grect.h"
#include "imaging/core/pixels/color.h"
#include "imaging/core/styles/effect_contour.h"
#include "imaging/core/styles/effect_paints.h"
#include "imaging/core/styles/single_fx.h"

// Folds where two blurred copies of the shape, moved against each other, differ.
struct SatinFX : SingleFX {
  // 127 of 255 is about 50 %. The state starts as absent, so a new satin draws nothing until it is
  // switched on.
  SatinFX() : SingleFX(127, BlendMode::kMultiply) {}

  Tamarind::Color color;
  Fixed angle = LongToFixed(19);
  Fixed distance = LongToFixed(11);
  Fixed size = LongToFixed(14);
  bool invert = true;
  bool anti_alias = false;
  EffectContour contour{2};

  // Limits what is drawn, not what is kept: a size of 300 pixels comes back as 250 here and is
  // still written out as 300.
  Fixed ClampedSize() const { return ClampEffectSize(size); }
  GPoint GetOffset() const;  // of one copy

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  // Not virtual, so it must be called on the concrete type. The defaulted `==` picks up a new
  // field by itself, but this comparison has to be extended by hand.
  bool RendersSameAs(const SatinFX& other) const;
  friend bool operator==(const SatinFX&, const SatinFX&) = default;
};

enum class StrokePosition : int32_t { kOutside = 0, kInside = 1, kCenter = 2 };
enum class StrokePaint : int32_t { kGradient = 0, kColor = 1, kPattern = 2 };

struct StrokeFX : SingleFX {
  StrokeFX() : SingleFX(255, BlendMode::kNormal) {}

  Fixed size = kFixedOne;
  StrokePosition position = StrokePosition::kInside;
  StrokePaint paint = StrokePaint::kColor;  // which of the next three is used
  // Colour, gradient and pattern keep their values whichever one is in use. Two strokes painted
  // with the same colour that differ only in their patterns are unequal under `==` but render the
  // same.
  Tamarind::Color color;
  GradientPaint gradient;
  PatternPaint pattern;

  Fixed ClampedSize() const { return ClampEffectSize(size); }

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const StrokeFX& other) const;
  friend bool operator==(const StrokeFX&, const StrokeFX&) = default;
};

struct ColorFillFX : SingleFX {
  // Holds for an overlay made in code; reading replaces the 255 even when the descriptor is silent
  // about opacity.
  ColorFillFX() : SingleFX(255, BlendMode::kNormal) {}

  Tamarind::Color color{255, 0, 0};

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const ColorFillFX& other) const;
  friend bool operator==(const ColorFillFX&, const ColorFillFX&) = default;
};

struct GradientFillFX : SingleFX {
  GradientFillFX() : SingleFX(255, BlendMode::kNormal) {}

  GradientPaint paint;
  // Reading leaves it as it was: a false that is written out and read into a new effect comes back
  // as true.
  bool dither = true;  // no descriptor holds it

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const GradientFillFX& other) const;
  friend bool operator==(const GradientFillFX&, const GradientFillFX&) = default;
};

struct PatternFillFX : SingleFX {
  PatternFillFX() : SingleFX(255, BlendMode::kNormal) {}

  PatternPaint paint;

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const PatternFillFX& other) const;
  friend bool operator==(const PatternFillFX&, const PatternFillFX&) = default;
};
