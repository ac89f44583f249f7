#pragma once

#include <cstdint>

#include "foundation/regions/grect.h"
#include "foundation/shared_handle.h"
#include "imaging/core/image_ids.h"
#include "imaging/core/layers/blend_ranges.h"
#include "imaging/core/layers/layer_fx.h"
#include "imaging/core/pixels/channel_bit_set.h"
#include "imaging/suites/blend_mode.h"

// How a layer hides what lies beneath its group.
enum class Knockout : int32_t { kNone = 0, kShallow = 1, kDeep = 2 };

// A point whose coordinates have fractions.
struct EffectsPoint {
  double x = 0;
  double y = 0;

  friend bool operator==(const EffectsPoint&, const EffectsPoint&) = default;
};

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
  bool GetBlendClipped() const { return body_->blend_clipped; }  // clipped layers blend with the layer before it lands
  bool GetTransparencyShapesLayer() const { return body_->transparency_shapes_layer; }
  Knockout GetKnockout() const { return body_->knockout; }
  const CLayerFX& GetEffects() const { return body_->effects; }
  const BlendRanges& GetBlendRanges() const { return body_->blend_ranges; }
  ChannelBitSet GetDisabledChannels() const { return body_->disabled_channels; }  // which the layer must not change
  EffectsPoint FXReferencePoint() const { return body_->fx_reference_point; }

  void SetLayerID(LayerID id) { Set(&Body::layer_id, id); }
  void SetOrigin(GPoint origin) { Set(&Body::origin, origin); }
  void SetVisible(bool visible);
  void SetBlendMode(BlendMode mode) { Set(&Body::blend_mode, mode); }
  void SetOpacity(uint8_t opacity) { Set(&Body::opacity, opacity); }
  void SetFillOpacity(uint8_t opacity) { Set(&Body::fill_opacity, opacity); }
  void SetLayerMaskOffset(GPoint offset) { Set(&Body::layer_mask_offset, offset); }
  void SetLayerMaskEnabled(bool enabled) { Set(&Body::layer_mask_enabled, enabled); }
  void SetLayerMaskLinked(bool linked) { Set(&Body::layer_mask_linked, linked); }
  void SetBlendClipped(bool blend) { Set(&Body::blend_clipped, blend); }
  void SetTransparencyShapesLayer(bool shapes) { Set(&Body::transparency_shapes_layer, shapes); }
  void SetKnockout(Knockout knockout) { Set(&Body::knockout, knockout); }
  void SetEffects(const CLayerFX& effects) { Set(&Body::effects, effects); }
  void SetBlendRanges(const BlendRanges& ranges) { Set(&Body::blend_ranges, ranges); }
  void SetDisabledChannels(ChannelBitSet channels) { Set(&Body::disabled_channels, channels); }
  void SetFXReferencePoint(EffectsPoint point) { Set(&Body::fx_reference_point, point); }

  // Moves the layer and the reference point of its effects, but not its mask.
  void OffsetOrigins(GPoint offset);

  // Take one group of settings over from `other`.
  void CopyVisibilityAndMasksFrom(const CLayerSettings& other);
  void CopyPositionFrom(const CLayerSettings& other);  // effects move along
  void CopyAppearanceFrom(const CLayerSettings& other);

  // Compare one group of settings. The mask counts only for layers that have one.
  bool MaskFlagsEqual(const CLayerSettings& other, bool with_layer_mask) const;
  bool PositionsEqual(const CLayerSettings& other, bool with_layer_mask) const;
  bool AppearanceEqual(const CLayerSettings& other) const;
  // Whether a layer looks the same with either: two hidden layers always do.
  bool RenderEquivalent(const CLayerSettings& other, bool with_layer_mask) const;

  bool SharesBodyWith(const CLayerSettings& other) const { return body_.SharesBodyWith(other.body_); }
  friend bool operator==(const CLayerSettings& a, const CLayerSettings& b) {
    return a.SharesBodyWith(b) || *a.body_ == *b.body_;
  }

 private:
  struct Body {
    LayerID layer_id = kNoLayer;
    GPoint origin;
    GPoint layer_mask_offset;
    BlendMode blend_mode = BlendMode::kNormal;
    uint8_t opacity = 255;
    uint8_t fill_opacity = 255;
    bool visible = true;
    bool layer_mask_enabled = true;
    bool layer_mask_linked = true;
    bool blend_clipped = true;
    bool transparency_shapes_layer = true;
    Knockout knockout = Knockout::kNone;
    ChannelBitSet disabled_channels;
    BlendRanges blend_ranges;
    CLayerFX effects;
    EffectsPoint fx_reference_point;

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
