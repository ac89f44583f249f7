/*
 * Holds the settings of the satin effect, with limits applied in the getters rather than to the
 * stored fields, which keep what was read.
 */
#pragma once

#include "foundation/regions/grect.h"
#include "imaging/core/styles/effect_contour.h"
#include "imaging/core/styles/kinds/single_fx.h"
#include "imaging/pixels/colors/color.h"

// Folds where two blurred copies of the shape, moved against each other, differ.
struct SatinFX : SingleFX {
  SatinFX() : SingleFX(127, BlendMode::kMultiply) {}

  Tamarind::Color color;
  Fixed angle = LongToFixed(19);
  Fixed distance = LongToFixed(11);
  Fixed size = LongToFixed(14);
  bool invert = true;
  bool anti_alias = false;
  EffectContour contour{2};

  Fixed ClampedSize() const { return ClampEffectSize(size); }
  GPoint GetOffset() const;  // of one copy

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  // An inactive satin matches any other inactive one, so this can be true where `==` is false.
  bool RendersSameAs(const SatinFX& other) const;
  friend bool operator==(const SatinFX&, const SatinFX&) = default;
};
