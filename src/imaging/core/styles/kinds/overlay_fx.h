// The three effects that cover a layer's shape. An overlay whose descriptor has no opacity gets 128.
#pragma once

#include "imaging/core/styles/effect_paints.h"
#include "imaging/core/styles/kinds/single_fx.h"
#include "imaging/pixels/colors/color.h"

struct ColorFillFX : SingleFX {
  // Full opacity, but the absent state keeps a new overlay from drawing until it is switched on.
  ColorFillFX() : SingleFX(255, BlendMode::kNormal) {}

  Tamarind::Color color{255, 0, 0};

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  // Compares the colour only if both overlays are active with equal mode and opacity; two inactive
  // ones match whatever their colours.
  bool RendersSameAs(const ColorFillFX& other) const;
  friend bool operator==(const ColorFillFX&, const ColorFillFX&) = default;
};

struct GradientFillFX : SingleFX {
  GradientFillFX() : SingleFX(255, BlendMode::kNormal) {}

  GradientPaint paint;
  // Still counts in `==` and, for active fills, in RendersSameAs, so two fills that write equal
  // descriptors can differ.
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
  // Takes a PatternFillFX, not the base, so a caller that holds a SingleFX has to know the
  // concrete type first.
  bool RendersSameAs(const PatternFillFX& other) const;
  friend bool operator==(const PatternFillFX&, const PatternFillFX&) = default;
};
