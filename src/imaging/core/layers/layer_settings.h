#pragma once

#include <cstdint>
#include <memory>

#include "foundation/regions/grect.h"
#include "foundation/shared_handle.h"
#include "imaging/core/image_ids.h"
#include "imaging/core/layers/blending/blend_ranges.h"
#include "imaging/core/layers/layer_fx.h"
#include "imaging/core/layers/layer_specific_settings.h"
#include "imaging/pixels/patterns/effects_point.h"
#include "imaging/pixels/tiles/channel_bit_set.h"
#include "imaging/suites/blend_mode.h"

// How a layer hides what lies beneath its group.
enum class Knockout : int32_t { kNone = 0, kShallow = 1, kDeep = 2 };

// Everything about a layer that isn't pixels. Layers and animation frames each keep one: copies share their content
// until one of them is changed, and settings that were never touched all share one.
class CLayerSettings {
 public:
  explicit CLayerSettings(bool visible = true);

  LayerID GetLayerID() const { return body_->layer_id; }
  GPoint Origin() const { return body_->origin; }
  bool GetVisible() const { return body_->visible; }
  BlendMode GetBlendMode() const { return body_->blend_mode; }
  uint8_t GetOpacity() const { return body_->opacity; }
  uint8_t GetFillOpacity() const { return body_->fill_opacity; }  // leaves effects alone
  GPoint LayerMaskOffset() const { return body_->layer_mask_offset; }
  bool GetLayerMaskEnabled() const { return body_->layer_mask_enabled; }
  bool GetLayerMaskLinked() const { return body_->layer_mask_linked; }
  GPoint VectorMaskOffset() const { return body_->vector_mask_offset; }
  bool GetVectorMaskEnabled() const { return body_->vector_mask_enabled; }
  bool GetVectorMaskLinked() const { return body_->vector_mask_linked; }
  bool GetVectorMaskInverted() const { return body_->vector_mask_inverted; }
  bool GetBlendClipped() const { return body_->blend_clipped; }  // clipped layers blend with the layer before it lands
  bool GetBlendInterior() const { return body_->blend_interior; }  // and so do the effects inside of it
  bool GetTransparencyShapesLayer() const { return body_->transparency_shapes_layer; }
  // A global mask hides the layer's effects, too, instead of shaping them.
  bool GetLayerMaskAsGlobalMask() const { return body_->layer_mask_as_global_mask; }
  bool GetVectorMaskAsGlobalMask() const { return body_->vector_mask_as_global_mask; }
  Knockout GetKnockout() const { return body_->knockout; }
  Knockout GetKnockoutBlocking() const { return body_->knockout_blocking; }
  const CLayerFX& GetEffects() const { return body_->effects; }
  const BlendRanges& GetBlendRanges() const { return body_->blend_ranges; }
  ChannelBitSet GetDisabledChannels() const { return body_->disabled_channels; }  // which the layer must not change
  EffectsPoint FXReferencePoint() const { return body_->fx_reference_point; }
  const Tamarind::LayerSpecificSettings* GetLayerSpecificSettings() const { return body_->specific.settings.get(); }

  void SetLayerID(LayerID id) { Set(&Body::layer_id, id); }
  void SetOrigin(GPoint origin) { Set(&Body::origin, origin); }
  void SetVisible(bool visible);
  void SetBlendMode(BlendMode mode) { Set(&Body::blend_mode, mode); }
  void SetOpacity(uint8_t opacity) { Set(&Body::opacity, opacity); }
  void SetFillOpacity(uint8_t opacity) { Set(&Body::fill_opacity, opacity); }
  void SetLayerMaskOffset(GPoint offset) { Set(&Body::layer_mask_offset, offset); }
  void SetLayerMaskEnabled(bool enabled) { Set(&Body::layer_mask_enabled, enabled); }
  void SetLayerMaskLinked(bool linked) { Set(&Body::layer_mask_linked, linked); }
  void SetVectorMaskOffset(GPoint offset) { Set(&Body::vector_mask_offset, offset); }
  void SetVectorMaskEnabled(bool enabled) { Set(&Body::vector_mask_enabled, enabled); }
  void SetVectorMaskLinked(bool linked) { Set(&Body::vector_mask_linked, linked); }
  void SetVectorMaskInverted(bool inverted) { Set(&Body::vector_mask_inverted, inverted); }
  void SetBlendClipped(bool blend) { Set(&Body::blend_clipped, blend); }
  void SetBlendInterior(bool blend) { Set(&Body::blend_interior, blend); }
  void SetTransparencyShapesLayer(bool shapes) { Set(&Body::transparency_shapes_layer, shapes); }
  void SetLayerMaskAsGlobalMask(bool global) { Set(&Body::layer_mask_as_global_mask, global); }
  void SetVectorMaskAsGlobalMask(bool global) { Set(&Body::vector_mask_as_global_mask, global); }
  void SetKnockout(Knockout knockout) { Set(&Body::knockout, knockout); }
  void SetKnockoutBlocking(Knockout blocking) { Set(&Body::knockout_blocking, blocking); }
  void SetEffects(const CLayerFX& effects) { Set(&Body::effects, effects); }
  void SetBlendRanges(const BlendRanges& ranges) { Set(&Body::blend_ranges, ranges); }
  void SetDisabledChannels(ChannelBitSet channels) { Set(&Body::disabled_channels, channels); }
  void SetFXReferencePoint(EffectsPoint point) { Set(&Body::fx_reference_point, point); }
  void SetLayerSpecificSettings(const Tamarind::LayerSpecificSettings& settings);  // keeps a copy
  void ClearLayerSpecificSettings() { Set(&Body::specific, Specific{}); }

  // Moves the layer and the reference point of its effects, but not its masks.
  void OffsetOrigins(GPoint offset);

  // What was chosen for a mask goes with it: the next one lies where it is put, and is neither off nor inverted.
  void ForgetLayerMask();
  void ForgetVectorMask();

  // Take one group of settings over from `other`.
  void CopyVisibilityAndMasksFrom(const CLayerSettings& other);
  void CopyPositionFrom(const CLayerSettings& other);  // effects move along
  void CopyBlendingFrom(const CLayerSettings& other);  // the options beside opacity and blend mode
  void CopyOpacityModeAndBlendingFrom(const CLayerSettings& other);
  void CopyAppearanceFrom(const CLayerSettings& other);  // all of that, and the effects
  void CopyLayerSpecificFrom(const CLayerSettings& other) { Set(&Body::specific, other.body_->specific); }

  // Compare one group of settings. A mask counts only for layers that have one.
  bool MaskFlagsEqual(const CLayerSettings& other, bool with_layer_mask, bool with_vector_mask) const;
  bool PositionsEqual(const CLayerSettings& other, bool with_layer_mask, bool with_vector_mask) const;
  bool BlendingEqual(const CLayerSettings& other) const;
  bool OpacityModeBlendingEqual(const CLayerSettings& other) const;
  bool AppearanceEqual(const CLayerSettings& other) const;
  bool LayerSpecificEquivalent(const CLayerSettings& other) const;
  // Whether a layer looks the same with either: two hidden layers always do.
  bool RenderEquivalent(const CLayerSettings& other, bool with_layer_mask, bool with_vector_mask) const;

  bool SharesBodyWith(const CLayerSettings& other) const { return body_.SharesBodyWith(other.body_); }
  friend bool operator==(const CLayerSettings& a, const CLayerSettings& b) {
    return a.SharesBodyWith(b) || *a.body_ == *b.body_;
  }

 private:
  struct Specific {
    std::shared_ptr<const Tamarind::LayerSpecificSettings> settings;

    // An object equals itself, whatever it answers.
    friend bool operator==(const Specific& a, const Specific& b) {
      return a.settings == b.settings || (a.settings && b.settings && a.settings->IsEqual(*b.settings));
    }
  };

  struct Body {
    LayerID layer_id = kNoLayer;
    GPoint origin;
    GPoint layer_mask_offset;
    GPoint vector_mask_offset;
    BlendMode blend_mode = BlendMode::kNormal;
    uint8_t opacity = 255;
    uint8_t fill_opacity = 255;
    bool visible = true;
    bool layer_mask_enabled = true;
    bool layer_mask_linked = true;
    bool vector_mask_enabled = true;
    bool vector_mask_linked = true;
    bool vector_mask_inverted = false;
    bool blend_clipped = true;
    bool blend_interior = false;
    bool transparency_shapes_layer = true;
    bool layer_mask_as_global_mask = false;
    bool vector_mask_as_global_mask = false;
    Knockout knockout = Knockout::kNone;
    Knockout knockout_blocking = Knockout::kNone;
    ChannelBitSet disabled_channels;
    BlendRanges blend_ranges;
    CLayerFX effects;
    EffectsPoint fx_reference_point;
    Specific specific;

    friend bool operator==(const Body&, const Body&) = default;
  };

  static const SharedHandle<Body>& Default(bool visible);

  // An equal value leaves the body shared.
  template <class Value>
  void Set(Value Body::*field, const Value& value) {
    if (!(body_.Read().*field == value)) body_.Write().*field = value;
  }

  SharedHandle<Body> body_;
};
