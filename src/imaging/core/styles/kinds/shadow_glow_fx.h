// The four effects that spread a layer's shape outward or inward.
#pragma once

#include "foundation/regions/grect.h"
#include "imaging/core/styles/effect_contour.h"
#include "imaging/core/styles/effect_paints.h"
#include "imaging/core/styles/kinds/single_fx.h"
#include "imaging/pixels/colors/color.h"

struct ShadowFX : SingleFX {
  Tamarind::Color color;
  Fixed size = LongToFixed(5);
  EffectLight light;
  Fixed distance = LongToFixed(5);
  uint8_t noise = 0;
  bool anti_alias = false;
  Fixed choke = 0;  // the percentage of the size that is solid
  EffectContour contour;

  Fixed ClampedSize() const { return ClampEffectSize(size); }
  Fixed ClampedChoke() const { return ClampEffectChoke(choke); }
  GPoint GetOffset(int32_t global_angle) const;  // away from the light

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const ShadowFX& other) const;
  friend bool operator==(const ShadowFX&, const ShadowFX&) = default;

 protected:
  ShadowFX() : SingleFX(191, BlendMode::kMultiply) {}
};

struct DropShadowFX : ShadowFX {
  bool layer_conceals = true;  // the shadow doesn't show through the layer

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const DropShadowFX& other) const;
  friend bool operator==(const DropShadowFX&, const DropShadowFX&) = default;
};

struct InnerShadowFX : ShadowFX {
  friend bool operator==(const InnerShadowFX&, const InnerShadowFX&) = default;
};

struct GlowFX : SingleFX {
  Tamarind::Gradient gradient;  // a plain colour is the gradient that fades it out
  Fixed size = LongToFixed(5);
  Fixed choke = 0;  // the percentage of the size that is solid
  uint8_t jitter = 0;
  uint8_t noise = 0;
  EffectTechnique technique = EffectTechnique::kSofter;
  bool anti_alias = false;
  EffectContour contour;
  uint8_t range = 128;  // of the contour; 154 when a descriptor has neither

  Fixed ClampedSize() const { return ClampEffectSize(size); }
  Fixed ClampedChoke() const { return ClampEffectChoke(choke); }

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const GlowFX& other) const;
  friend bool operator==(const GlowFX&, const GlowFX&) = default;

 protected:
  GlowFX();
};

struct OuterGlowFX : GlowFX {
  friend bool operator==(const OuterGlowFX&, const OuterGlowFX&) = default;
};

struct InnerGlowFX : GlowFX {
  bool from_edge = true;  // else from the centre

  void ReadDescriptor(const ValueDictionary& descriptor) override;
  void WriteDescriptor(ValueDictionary& descriptor) const override;
  bool RendersSameAs(const InnerGlowFX& other) const;
  friend bool operator==(const InnerGlowFX&, const InnerGlowFX&) = default;
};
