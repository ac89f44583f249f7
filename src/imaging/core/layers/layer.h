#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "foundation/regions/grect.h"
#include "imaging/core/image/invalidation.h"
#include "imaging/core/image/layer_name.h"
#include "imaging/core/layers/layer_extension.h"
#include "imaging/core/layers/layer_locks.h"
#include "imaging/core/layers/layer_settings.h"
#include "imaging/core/layers/layer_type.h"
#include "imaging/core/pixels/channel.h"

class CImage;
class LProgressScope;
enum class ResampleMethod : int32_t;

namespace Tamarind {
class ChannelBuffer;
class ColorSpace;
class ImageTile;
}  // namespace Tamarind

// The groups of settings that a layer can share among all frames of the animation; bits of its flags word.
enum UnifyFlags : uint32_t {
  kUnifyPosition = 1,
  kUnifyStyle = 2,
  kUnifyVisibility = 4,
  kUnifyAll = 15,  // with a bit for layers that make their own pixels
};

// Largest width and height of a layer or an image.
inline constexpr int32_t kMaxImageSide = 30000;

// One layer of an image: settings, an optional mask and, in the classes below it, pixels. It belongs to at most one
// image and reports every change of what can be seen to it. A layer without an image is changed silently.
//
// Rectangles and tiles are in image coordinates. Several threads may read a layer at a time.
class CLayer {
 public:
  virtual ~CLayer();
  CLayer& operator=(const CLayer&) = delete;

  virtual std::unique_ptr<CLayer> Clone() const = 0;  // shares the pixels; belongs to no image yet
  virtual LayerType GetLayerType() const = 0;
  virtual GRect GetBounds() const = 0;
  virtual GRect GetContentBounds() const = 0;  // where the layer shows anything, whatever its mask says
  virtual bool IsEmpty() const { return GetContentBounds().IsEmpty(); }
  // Whether nothing shows inside the rectangle, as far as that is clear without looking at pixels.
  virtual bool IsKnownBlank(const GRect& /*rect*/) const { return false; }
  // Whether the layer covers all of its bounds, as far as that is clear likewise.
  virtual bool IsKnownOpaque() const { return false; }
  virtual bool HasPixels() const { return true; }
  virtual bool CanUseBlendMode(BlendMode mode) const { return mode != BlendMode::kPassThrough; }
  // Pixels without mask and opacity; transparent white outside the layer.
  virtual void GetTile(Tamarind::ImageTile& tile) const = 0;
  virtual void GetChannelBuffer(Tamarind::ChannelBuffer& buffer, int channel) const = 0;

  // Change the shape of the pixels without a report; the editing of images builds on them.
  virtual void SetPixelBounds(const GRect& /*rect*/) {}  // crops or extends, transparent where it is new
  virtual void ScalePixels(const GRect& /*to*/, ResampleMethod, LProgressScope* /*progress*/) {}

  CImage* GetImage() const { return image_; }
  const Tamarind::ColorSpace* GetColorSpace() const { return color_space_; }
  const CLayerSettings& GetSettings() const { return settings_; }
  LayerID GetLayerID() const { return settings_.GetLayerID(); }
  GPoint GetOrigin() const { return settings_.Origin(); }
  bool IsVisible() const { return settings_.GetVisible(); }
  BlendMode GetBlendMode() const { return settings_.GetBlendMode(); }
  uint8_t GetOpacity() const { return settings_.GetOpacity(); }
  const LayerName& GetName() const { return name_; }
  bool IsClipped() const { return clipped_; }  // shows only where the layer below does
  const LayerLocks& GetLocks() const { return locks_; }
  uint32_t GetFlags() const { return flags_; }
  bool IsBackground() const;
  // With `inherit`, also through the groups around the layer.
  bool IsLocked(LayerLocks::Kind kind, bool inherit) const;
  bool HasFlags(uint32_t flags, bool inherit) const;

  // An unchanged value changes and reports nothing. A background that moves or gets settings of its own becomes an
  // ordinary layer.
  void SetSettings(const CLayerSettings& settings);
  void SetVisible(bool visible);
  void SetBlendMode(BlendMode mode);  // normal when the layer can't use it
  void SetOpacity(uint8_t opacity);
  void SetOrigin(GPoint origin);
  void OffsetOrigins(GPoint offset);  // effects move along, the mask doesn't
  void SetName(const LayerName& name);
  void SetClipped(bool clipped);
  void SetLocks(const LayerLocks& locks);
  void SetFlags(uint32_t flags);
  void SetLayerID(LayerID id) { settings_.SetLayerID(id); }  // without a report

  // The layer mask: grey values that limit where the layer shows, and the value that counts outside of them.
  bool HasLayerMask() const { return !mask_.IsEmpty(); }
  bool HasEnabledMask() const { return HasLayerMask() && settings_.GetLayerMaskEnabled(); }
  GPoint GetLayerMaskOffset() const { return settings_.LayerMaskOffset(); }
  GRect GetMaskRect() const { return mask_.GetBounds().MovedBy(GetLayerMaskOffset()); }
  Tamarind::Channel GetLayerMask() const;
  void ReadLayerMask(Tamarind::ChannelBuffer& buffer) const;
  void CreateLayerMask(uint8_t default_color, const GRect& at_least = {});  // covers the image, too
  void SetLayerMask(const Tamarind::Channel& mask);
  void WriteLayerMask(Tamarind::ChannelBuffer& buffer);  // grows the mask when it must
  void ResizeLayerMask(const GRect& rect);
  void GrowLayerMaskToImage();
  void SetLayerMaskEnabled(bool enabled);
  void SetLayerMaskOffset(GPoint offset);

  // Where the mask lets anything through; what lies outside of it counts as far as the layer reaches.
  GRect GetLayerMaskBounds() const;
  GRect GetMaskedBounds() const;  // the content, limited by the mask
  GRect GetBoundsWithEffects() const { return settings_.GetEffects().GetBoundsWithEffects(GetMaskedBounds()); }
  // A rectangle around all of that which is found without looking at pixels: what to redraw when the layer changes.
  GRect GetReach() const;

  // Tells the image, then the extensions. While the image defers its reports, the extensions hear of it later.
  void Invalidate(const GRect& rect, bool pixels_changed, bool all_frames, ChangeReason reason);
  void FlushDeferredChanges();

  Tamarind::LayerExtension* GetExtension(size_t slot) const { return extensions_.Get(slot); }

 protected:
  // `kind` picks the extensions, which are made before the layer can be asked for its type.
  CLayer(LayerType kind, const Tamarind::ColorSpace* color_space, const LayerName& name, LayerID id);
  CLayer(const CLayer& other);

  GRect GetImageRect() const;  // empty without an image

 private:
  friend class CImage;

  // What the extensions haven't heard of yet.
  struct DeferredChange {
    CLayerSettings old_settings;
    bool only_settings = true;
    bool pixels_changed = false;
  };

  void ChangeSettings(ChangeReason reason, bool all_frames, const std::function<void(CLayerSettings&)>& change);
  void ReportSettingsChange(const CLayerSettings& before);
  void MakeOrdinaryLayer();

  CImage* image_ = nullptr;
  const Tamarind::ColorSpace* color_space_;
  LayerName name_;
  CLayerSettings settings_;
  Tamarind::Channel mask_;  // at its place before the offset of the settings; empty when there is none
  uint8_t mask_default_ = 255;
  bool clipped_ = false;
  LayerLocks locks_;
  uint32_t flags_ = 0;
  std::optional<DeferredChange> deferred_;
  ExtensionList<CLayer, Tamarind::LayerExtension> extensions_;
};
