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
#include "imaging/pixels/tiles/channel.h"

class CImage;
class LProgressScope;
class SWriteStream;
class VDPath;
enum class ResampleMethod : int32_t;

using VDPathRef = std::shared_ptr<const VDPath>;

namespace Tamarind {
class ChannelBuffer;
class ColorSpace;
class ImageTile;
class ImageTileArray;
}  // namespace Tamarind

// The groups of settings that a layer can share among all frames of the animation; bits of its flags word.
enum UnifyFlags : uint32_t {
  kUnifyPosition = 1,
  kUnifyStyle = 2,
  kUnifyVisibility = 4,
  kUnifyContent = 8,  // the settings of layers that make their own pixels
  kUnifyAll = 15,
};

// What goes into a layer's bounds.
enum BoundsOptions : uint32_t {
  kBoundsOfLayer = 0x1,
  kBoundsInLayerMask = 0x2,
  kBoundsInVectorMask = 0x4,       // as far as its control points reach
  kBoundsInExactVectorMask = 0x8,  // as far as its curves do
  kBoundsWithEffects = 0x20,
  kBoundsOfEverything = 0x100,  // all of these
};

// What counts as the layer there: its whole rectangle, where it shows at all, or where it is at least half opaque.
enum class BoundsMode { kFull = 0, kContent = 1, kTightContent = 2 };

// What the values are that a file gives for a channel of a layer.
enum class ChannelValues { kOfChannel = 0, kGray = 1, kIndexes = 2 };

void CheckLayerSize(const GRect& bounds);  // throws when a side is longer than kMaxImageSide

// One layer of an image: settings, optional masks and, in the classes below it, pixels. It belongs to at most one image
// and reports every change of what can be seen to it. A layer without an image is changed silently.
//
// Rectangles, tiles and paths are in image coordinates. Several threads may read a layer at a time.
class CLayer {
 public:
  virtual ~CLayer();

  // What every kind of layer answers in its own way.
  virtual std::unique_ptr<CLayer> Clone() const = 0;  // shares the pixels; belongs to no image yet
  virtual LayerType GetLayerType() const = 0;
  virtual GRect GetBounds() const = 0;
  virtual GRect GetContentBounds() const = 0;  // where the layer shows anything, whatever its masks say
  virtual GRect GetTightContentBounds() const { return GetContentBounds(); }  // where it is at least half opaque
  // The content for GetBoundsForSettings(), which then moves it to the origin of these settings.
  virtual GRect GetPixelBounds(const CLayerSettings& /*settings*/) const { return GetContentBounds(); }
  virtual bool IsEmpty() const { return GetContentBounds().IsEmpty(); }
  // Whether nothing shows inside the rectangle, as far as that is clear without looking at pixels.
  virtual bool IsKnownBlank(const GRect& /*rect*/) const { return false; }
  // Whether the layer covers all of its bounds, as far as that is clear likewise.
  virtual bool IsKnownOpaque() const { return false; }
  virtual bool HasPixels() const { return true; }
  virtual bool IsRenderable() const { return true; }
  virtual bool CanUseBlendMode(BlendMode mode) const { return mode != BlendMode::kPassThrough; }
  virtual GPoint GetTileSize() const { return {Tamarind::Channel::kTileSize, Tamarind::Channel::kTileSize}; }

  // Pixels without masks and opacity; transparent white outside the layer.
  virtual void GetTile(Tamarind::ImageTile& tile) const = 0;
  virtual void GetChannelBuffer(Tamarind::ChannelBuffer& buffer, int channel) const = 0;
  virtual Tamarind::ImageTileArray Rasterize(LProgressScope* progress = nullptr) const;  // all of them
  // For layers that change the colours beneath them instead of having any.
  virtual void ApplyToTile(const Tamarind::ImageTile& /*source*/, Tamarind::ImageTile& /*destination*/) const {}
  // A layer without pixels of its own takes kLayerMaskChannel only.
  virtual void SetChannelBuffer(Tamarind::ChannelBuffer& buffer, int channel,
                                ChannelValues values = ChannelValues::kOfChannel);

  // Change the shape of the pixels without a report; the editing of images builds on them.
  virtual void SetPixelBounds(const GRect& /*rect*/) {}  // crops or extends, transparent where it is new
  virtual void ScalePixels(const GRect& /*to*/, ResampleMethod, LProgressScope* /*progress*/) {}
  virtual void ExpandToImage() {}
  virtual void TrimToContent() {}
  // Take origin and mask offset into the pixels and the mask. They answer what the caller must add to those settings,
  // which makes them zero and puts everything back in its place.
  virtual GPoint RebasePixels() { return GPoint{} - GetOrigin(); }
  struct RebaseOffsets {
    GPoint origin;
    GPoint layer_mask;
  };
  RebaseOffsets RebaseMaskOrigin();  // the pixels, too

  // The block by which a layer record tells this kind of layer; the length is that of its data.
  virtual bool HasAdditionalInfo() const { return false; }
  virtual uint32_t AdditionalInfoKey() const { return 0; }
  virtual uint32_t AdditionalInfoLength() const { return 0; }
  virtual void WriteAdditionalInfo(SWriteStream& /*stream*/) const {}

  CImage* GetImage() const { return image_; }
  const Tamarind::ColorSpace* GetColorSpace() const { return state_.color_space; }
  const CLayerSettings& GetSettings() const { return state_.settings; }
  LayerID GetLayerID() const { return GetSettings().GetLayerID(); }
  GPoint GetOrigin() const { return GetSettings().Origin(); }
  bool IsVisible() const { return GetSettings().GetVisible(); }
  BlendMode GetBlendMode() const { return GetSettings().GetBlendMode(); }
  uint8_t GetOpacity() const { return GetSettings().GetOpacity(); }
  const CLayerFX& GetLayerEffects() const { return GetSettings().GetEffects(); }
  bool HasVisibleLayerEffects() const;   // neither the image nor the layer has switched them off
  bool HasActiveVisibleEffects() const;  // and there is one to draw
  const LayerName& GetName() const { return state_.name; }
  bool IsClipped() const { return state_.clipped; }           // shows only where the layer below does
  int32_t GetLinkGroup() const { return state_.link_group; }  // layers with one number move together, but for 0
  bool IsBackground() const;

  // An unchanged value changes and reports nothing. A background that moves or gets settings of its own becomes an
  // ordinary layer.
  void SetSettings(const CLayerSettings& settings);
  void SetVisible(bool visible, bool notify = true);
  void SetBlendMode(BlendMode mode);  // normal when the layer can't use it
  void SetOpacity(uint8_t opacity);
  void SetOrigin(GPoint origin);
  void OffsetOrigins(GPoint offset);  // effects move along, the masks don't
  void SetLayerEffects(const CLayerFX& effects);
  virtual void SetName(const LayerName& name);
  void SetClipped(bool clipped);
  void SetLinkGroup(int32_t group);
  void SetLayerID(LayerID id);  // without a report

  // Locks and flags. With `inherit`, also those of the groups around the layer.
  const LayerLocks& GetLocks() const { return state_.locks; }
  bool IsLocked(LayerLocks::Kind kind, bool inherit) const;
  bool IsPartlyUnlocked() const { return !IsLocked(LayerLocks::Kind::kEverything, true); }
  bool IsEditable() const { return IsPartlyUnlocked() && !IsBackground() && IsRenderable(); }
  bool IsMovable() const { return !IsLocked(LayerLocks::Kind::kPosition, true); }
  void SetLocks(const LayerLocks& locks);
  void ToggleLocks();  // takes all locks off, or puts those back on
  uint32_t GetFlags() const { return state_.flags; }
  bool HasFlags(uint32_t flags, bool inherit) const;
  void SetFlags(uint32_t flags);
  void SetFlagBits(uint32_t bits, bool on) { SetFlags(on ? GetFlags() | bits : GetFlags() & ~bits); }
  uint8_t GetRecordFlag() const { return state_.record_flag; }  // only carried from one file to the next
  void SetRecordFlag(uint8_t flag) { state_.record_flag = flag; }

  // The layer mask: grey values that limit where the layer shows, and the value that counts outside of them.
  bool HasLayerMask() const { return !state_.mask.IsEmpty(); }
  bool IsLayerMaskEnabled() const { return GetSettings().GetLayerMaskEnabled(); }
  bool HasEnabledLayerMask() const { return HasLayerMask() && IsLayerMaskEnabled(); }
  bool IsLayerMaskLinked() const { return GetSettings().GetLayerMaskLinked(); }  // moves with the layer
  bool IsLayerMaskTarget() const { return state_.edit_target == EditTarget::kLayerMask; }
  uint8_t GetLayerMaskDefaultColor() const { return state_.mask_default; }
  GPoint GetLayerMaskOffset() const { return GetSettings().LayerMaskOffset(); }
  GRect GetMaskRect() const { return state_.mask.GetBounds().MovedBy(GetLayerMaskOffset()); }
  Tamarind::Channel GetLayerMask() const;
  void ReadLayerMask(Tamarind::ChannelBuffer& buffer) const;
  void CreateLayerMask(uint8_t default_color, const GRect& at_least = {});  // covers the image, too
  void SetLayerMask(const Tamarind::Channel& mask);                         // the offset in the settings stays
  void WriteLayerMask(Tamarind::ChannelBuffer& buffer);                     // grows the mask when it must
  void ResizeLayerMask(const GRect& rect);
  void GrowLayerMaskToImage();
  void DeleteLayerMask();
  void SetLayerMaskDefaultColor(uint8_t color);
  void SetLayerMaskEnabled(bool enabled);
  void SetLayerMaskLinked(bool linked);
  void SetLayerMaskTarget(bool target);  // edits go to the content or to one of the masks
  void SetLayerMaskOffset(GPoint offset);

  // The vector mask: a path outside of which the layer doesn't show. Its offset in the settings is where the path lies,
  // and the path follows every change of it.
  bool HasVectorMask() const { return state_.vector_mask != nullptr; }
  bool IsVectorMaskEnabled() const { return GetSettings().GetVectorMaskEnabled(); }
  bool HasEnabledVectorMask() const { return HasVectorMask() && IsVectorMaskEnabled(); }
  bool IsVectorMaskLinked() const { return GetSettings().GetVectorMaskLinked(); }
  bool IsVectorMaskInverted() const { return GetSettings().GetVectorMaskInverted(); }
  bool IsVectorMaskTarget() const { return state_.edit_target == EditTarget::kVectorMask; }
  GPoint GetVectorMaskOffset() const { return GetSettings().VectorMaskOffset(); }
  const VDPathRef& GetVectorMask() const { return state_.vector_mask; }
  void ApplyVectorMask(Tamarind::ChannelBuffer& buffer) const;  // multiplies, whether enabled or not
  void InitVectorMask(VDPathRef path, bool inverted);           // without a report
  void SetVectorMask(VDPathRef path);
  void DeleteVectorMask();
  void SetVectorMaskEnabled(bool enabled);
  void SetVectorMaskLinked(bool linked);
  void SetVectorMaskInverted(bool inverted);
  void SetVectorMaskTarget(bool target);
  void SetVectorMaskOffset(GPoint offset);

  bool HasEnabledMask() const { return HasEnabledLayerMask() || HasEnabledVectorMask(); }

  // Bounds. These look at pixels; `tight` leaves out those below half. Where a mask lets anything through, what lies
  // outside of it counts as far as the layer reaches.
  GRect GetLayerMaskBounds(bool tight = false) const { return GetLayerMaskBounds(GetSettings(), tight); }
  GRect GetLayerMaskBounds(const CLayerSettings& settings, bool tight) const;
  GRect GetMaskNonDefaultBounds() const;
  GRect GetVectorMaskBounds(bool exact) const;
  GRect GetMasksBounds(bool tight = false) const;                           // of those that are enabled
  GRect GetMaskedBounds(bool with_masks = true, bool tight = false) const;  // the content, limited by them
  GRect GetBoundsWithEffects(bool tight = false) const;
  // Where inside the rectangle both the layer and its layer mask show something.
  GRect GetVisiblePixelBounds(const CLayerSettings& settings, bool tight, const GRect& rect) const;
  virtual GRect GetBoundsWithOptions(uint32_t options, BoundsMode mode) const;
  // The same if the layer had other settings, such as those of a frame.
  virtual GRect GetBoundsForSettings(const CLayerSettings& settings, int32_t global_angle, uint32_t options,
                                     BoundsMode mode) const;
  // What gradients that are aligned with the layer are laid out along. An extension may hold it still during an edit.
  GRect ComputeBounds(bool skip_extensions, bool tight) const;
  // What looks different when the pixels inside the rectangle change.
  virtual GRect GetEffectsBounds(const GRect& rect) const;

  // A rectangle around all that the layer can change, found without looking at pixels: what to redraw with it.
  GRect GetReach() const;

  // Tells the image, then the extensions. While the image defers its reports, the extensions hear of it later.
  void Invalidate(const GRect& rect, bool pixels_changed, bool all_frames, ChangeReason reason);
  void FlushDeferredChanges();

  Tamarind::LayerExtension* GetExtension(size_t slot) const { return extensions_.Get(slot); }
  void NotifyExtensionsRemoved();
  void NotifyExtensionsRead();
  bool HasLinkedExtensions() const;  // false only for a background of which no extension has anything to keep
  int16_t GetColorLabel() const;     // 0 unless an extension keeps one
  void SetColorLabel(int16_t label);

 protected:
  // `kind` picks the extensions, which are made before the layer can be asked for its type.
  CLayer(LayerType kind, const Tamarind::ColorSpace* color_space, const LayerName& name, LayerID id);
  CLayer(const CLayer& other);
  CLayer& operator=(const CLayer& other);  // without a report; the layer stays in its image

  GRect GetImageRect() const;                      // empty without an image
  GRect GetExpandedRect(const GRect& rect) const;  // around it and the image; fails when that is too large
  void InvalidatePixels(const GRect& rect, ChangeReason reason);               // with what the effects make of them
  void ChangeLayer(ChangeReason reason, const std::function<void()>& change);  // reports the old and the new reach

 private:
  friend class CImage;

  enum class EditTarget : uint8_t { kContent, kLayerMask, kVectorMask };

  // What a copy takes over.
  struct State {
    const Tamarind::ColorSpace* color_space = nullptr;
    LayerName name;
    CLayerSettings settings;
    Tamarind::Channel mask;  // at its place before the offset of the settings; empty when there is none
    uint8_t mask_default = 255;
    VDPathRef vector_mask;
    EditTarget edit_target = EditTarget::kContent;
    bool clipped = false;
    uint8_t record_flag = 0;
    int32_t link_group = 0;
    LayerLocks locks;
    LayerLocks saved_locks{.level = LayerLocks::Level::kTransparency};
    uint32_t flags = 0;
  };

  // What the extensions haven't heard of yet.
  struct DeferredChange {
    CLayerSettings old_settings;
    bool only_settings = true;
    bool pixels_changed = false;
  };

  void ChangeSettings(ChangeReason reason, bool all_frames, const std::function<void(CLayerSettings&)>& change);
  void ReportSettingsChange(const CLayerSettings& before);
  void ReportLinkChange(ChangeReason reason);
  void MakeOrdinaryLayer();
  void MoveVectorMaskTo(GPoint offset);
  void SyncVectorMaskOffset();
  bool DependsOnOwnBounds() const;
  GRect GrowByEffects(const GRect& rect) const;
  GRect ApplyMasksAndEffects(GRect shape, const std::optional<GRect>& mask, const std::optional<GRect>& path) const;
  GRect GetEffectsBoundsInside(const GRect& rect, const GRect& shape) const;
  std::optional<GRect> LimitToMasks(std::optional<GRect> bounds, const CLayerSettings& settings, uint32_t options,
                                    BoundsMode mode, bool shaped) const;

  CImage* image_ = nullptr;
  int32_t position_ = -1;  // in the image, which keeps it
  State state_;
  std::optional<DeferredChange> deferred_;
  ExtensionList<CLayer, Tamarind::LayerExtension> extensions_;
};
