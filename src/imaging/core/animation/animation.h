#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>

#include "foundation/memory/purgeable.h"
#include "foundation/text/four_char_code.h"
#include "framework/core/message_id.h"
#include "imaging/core/animation/frame_edit_scope.h"
#include "imaging/core/animation/frame_info.h"
#include "imaging/core/animation/frame_renderer.h"
#include "imaging/core/animation/settings_groups.h"
#include "imaging/core/image/image_extension.h"
#include "imaging/core/image/invalidation.h"
#include "imaging/core/image_ids.h"

class CImage;
class LayerIDList;
class LProgressScope;
enum class BoundsMode;

using CompID = StrongId<struct CompIDTag>;
inline constexpr CompID kSpareComp{0};  // never given out; it is made when a frame is first captured into it

namespace Tamarind {

// What the image broadcasts about its animation. The parameter is a FrameSetID*.
inline constexpr MessageId kCurrentFrameChangedMessage{FourCC("anm0")};
inline constexpr MessageId kFrameListChangedMessage{FourCC("anm1")};
inline constexpr MessageId kFrameMovedMessage{FourCC("anm2")};
inline constexpr MessageId kFrameLayersChangedMessage{FourCC("anm3")};
inline constexpr MessageId kCurrentFrameSetChangedMessage{FourCC("anm4")};
inline constexpr MessageId kFrameDisposalChangedMessage{FourCC("anm5")};
inline constexpr MessageId kFramesTweenedMessage{FourCC("anm6")};
inline constexpr MessageId kCompChangedMessage{FourCC("anm7")};  // here it is a CompID*

struct FrameAddress {
  int32_t frame = 0;
  FrameSetID set = kCurrentFrameSet;
};

// Some frames of a set, and what a walk does when its current frame is among them.
struct FrameSelection {
  enum CurrentFrame { kSkipCurrent = 0, kSkipShown = 1, kIncludeCurrent = 2 };  // shown: its set is current, too

  FrameIndexes frames;
  FrameSetID set = kCurrentFrameSet;
  CurrentFrame current = kIncludeCurrent;
};

// What changes by degrees from one frame to another. All else stays as in the first.
struct TweenOptions {
  int32_t new_frames = 0;
  bool position = true;
  bool opacity = true;
  bool style = true;
  const LayerIDList* only_layers = nullptr;  // others stay as the frames between have them, and are hidden in new ones
};

// Callbacks of the walks over frames and comps. They must not add or remove any.
using CFrameEnum = std::function<void(CFrameInfo& record)>;
using CLayerSettingsEnum = std::function<void(const CFrameInfo& record, CLayerSettings& settings)>;
using CConstLayerSettingsEnum = std::function<void(const CFrameInfo& record, const CLayerSettings& settings)>;

// The frames of an image. A frame remembers how every layer looks in it; the layers themselves always show the current
// frame of the current set. Set kDocumentFrameSet is the document's own animation and always exists; rollover states
// bring further sets.
//
// An image has one frame at first. Frames are numbered from 0 within their set; `set` may be kCurrentFrameSet.
// `groups` are always `SettingsGroups`. To copy frames between images, see `paste_frames.h`.
class Animation : public ImageExtension, private CTossable {
 public:
  using Frames = std::map<FrameID, CFrameInfo>;
  using FrameSets = std::map<FrameSetID, CFrameSet>;
  using CurrentFrames = std::map<FrameSetID, int32_t>;
  using Comps = std::map<CompID, CFrameInfo>;

  explicit Animation(CImage& image);

  // Frame sets. Asking for one that isn't there throws.
  FrameSetID GetCurrentFrameSet() const { return current_set_; }
  int32_t GetFrameSetCount() const { return int32_t(frame_sets_.size()); }
  FrameSetID GetFrameSetID(int32_t index) const;  // in order of their IDs; past the end the first
  bool HasFrameSet(FrameSetID set) const { return frame_sets_.contains(Resolve(set)); }
  const CFrameSet& GetFrameSet(FrameSetID set = kCurrentFrameSet) const;

  // Frames. An index past the end stands for the last one.
  int32_t GetFrameCount(FrameSetID set = kCurrentFrameSet) const { return int32_t(GetFrameSet(set).frames.size()); }
  int32_t GetLoopCount(FrameSetID set = kCurrentFrameSet) const { return GetFrameSet(set).loop_count; }
  const CFrameInfo& GetFrame(int32_t frame, FrameSetID set = kCurrentFrameSet) const;
  int32_t GetFrameDelay(int32_t frame, FrameSetID set = kCurrentFrameSet) const {
    return GetFrame(frame, set).GetDelay();
  }
  FrameDisposal GetFrameDisposal(int32_t frame, FrameSetID set = kCurrentFrameSet) const {
    return GetFrame(frame, set).GetDisposal();
  }
  int32_t GetCurrentFrame(FrameSetID set = kCurrentFrameSet) const;
  FrameID GetCurrentFrameID() const { return GetFrameID(GetCurrentFrame(), current_set_); }
  // The current frame as it was last stored; the first frame of all when that one is missing.
  const CFrameInfo& GetCurrentFrameRecord() const;
  // These answer for the current frame what the image shows now, stored or not.
  CFrameInfo GetFrameAsShown(int32_t frame, FrameSetID set = kCurrentFrameSet) const;
  int32_t GetFrameGlobalAngle(int32_t frame, FrameSetID set = kCurrentFrameSet) const;
  int32_t GetFrameGlobalAltitude(int32_t frame, FrameSetID set = kCurrentFrameSet) const;

  // The flattened picture of a frame. It is kept, so that asking again costs nothing; not for several threads at once.
  ImageTileArray GetFramePixels(int32_t frame, LProgressScope* progress = nullptr, FrameSetID set = kCurrentFrameSet);
  void SetFrameRenderer(std::shared_ptr<FrameRenderer> renderer) { frame_renderer_ = std::move(renderer); }
  bool IsFrameCacheComplete(int32_t frame, FrameSetID set = kCurrentFrameSet) const {
    return GetFrameCache(frame, set).IsValid();
  }
  void SetFrameComposite(int32_t frame, FrameSetID set, const CImage& source);  // takes over what that has composited
  // Releasing gives up the pixels of all frames but the current one; it takes a hold before it does so again.
  void HoldFrameCaches();
  void ReleaseFrameCaches();
  // Fills the tile with the nearest pixels of a rectangle of the frame, or of all of it; clears it for a missing set.
  void GetFrameThumbnail(int32_t frame, const GRect& rect, ImageTile& tile, LProgressScope* progress = nullptr,
                         FrameSetID set = kCurrentFrameSet);
  void GetFrameThumbnail(int32_t frame, ImageTile& tile, LProgressScope* progress = nullptr,
                         FrameSetID set = kCurrentFrameSet);

  // Where a frame may look different after the pixels inside `rect` have changed while `changed_set` was shown.
  GRect GetChangedFrameArea(int32_t frame, FrameSetID changed_set, const GRect& rect, FrameSetID set) const;

  // Shows a frame in the layers. Nothing happens when there is no such frame.
  void SetCurrentFrame(int32_t frame, FrameSetID set = kCurrentFrameSet);
  void SetCurrentFrameSet(FrameSetID set);
  // Writes what the layers show now into the current frame.
  void StoreCurrentFrame();

  void SetFrameDelay(int32_t frame, int32_t delay, FrameSetID set = kCurrentFrameSet);
  void SetFrameDisposal(int32_t frame, FrameDisposal disposal, FrameSetID set = kCurrentFrameSet);
  void SetLoopCount(int32_t loop_count, FrameSetID set = kCurrentFrameSet);

  // Takes a whole animation over, as it is read from a document. Changes no layer and reports nothing.
  void SetFrameMaps(Frames frames, FrameSets frame_sets, CurrentFrames current_frames, FrameSetID current_set);
  const Frames& GetFrames() const { return frames_; }  // the current one as it was last stored
  const FrameSets& GetFrameSets() const { return frame_sets_; }

  // A layered file tells with each layer how it looks in the frames and comps, before that layer is in the image. What
  // concerns frames waits here until their list has been read; it is no part of the animation so far.
  Frames& GetPendingLayerStates() { return pending_layer_states_; }
  const Frames& GetPendingLayerStates() const { return pending_layer_states_; }
  void AddStoredCompSettings(CompID comp, const CLayerSettings& settings) { comps_[comp].AddLayerSettings(settings); }
  void LayerIDChanged(LayerID old_id, const CLayer& layer);  // for those two; the frames keep the old ID

  // Editing the list of frames. Position -1 stands for the end.
  FrameID NewFrameID() const;
  FrameSetID AddFrameSet(const CFrameSet& frame_set = {});
  // The new frame is as the layers look now. An inserted frame becomes the current one, unless it is the first of its
  // set. One that has the ID of another frame, as a copy does, gets its own.
  void InsertNewFrame(int32_t position = -1, FrameSetID set = kCurrentFrameSet, int32_t delay = 0,
                      FrameDisposal disposal = FrameDisposal::kAutomatic);
  void InsertFrame(CFrameInfo frame, int32_t position = -1, FrameSetID set = kCurrentFrameSet);
  void DuplicateFrame(int32_t frame, int32_t position = -1, FrameSetID set = kCurrentFrameSet);
  void DeleteFrame(int32_t frame, FrameSetID set = kCurrentFrameSet);  // the last one of a set stays
  void MoveFrame(int32_t from, int32_t to, FrameSetID set = kCurrentFrameSet);
  FrameSetID DuplicateFrameSet(FrameSetID set = kCurrentFrameSet);  // empty for one that is missing
  void DeleteFrameSet(FrameSetID set);                              // but not the document's own
  // A new set that shows the states `a` and `b` together, each as it differs from the document's first frame.
  FrameSetID SynthesizeFrameSet(FrameSetID a, FrameSetID b);
  void ResetFrames();  // leaves each set one frame, as the layers look now

  // Makes the frames between two others anew. Neighbours get new frames between them, and so does the way from the last
  // frame back to the first, whatever `to` is then.
  bool CanTweenFrames(const TweenOptions& options, FrameSetID set = kCurrentFrameSet) const;
  void TweenFrames(int32_t from, int32_t to, const TweenOptions& options, FrameSetID set = kCurrentFrameSet);

  // How a layer looks by a record. One that the record doesn't know is hidden. With `unify`, what the layer shares
  // among all frames wins over the record; comps go without, and show the dividers that they don't know.
  CLayerSettings GetEffectiveLayerSettings(const CFrameInfo& frame, LayerID layer, bool unify = true) const;

  // A layer in any frame. In the current one this is the layer itself, and reading throws when it is missing.
  CLayerSettings GetLayerSettingsInFrame(LayerID layer, int32_t frame, FrameSetID set = kCurrentFrameSet) const;
  void SetLayerSettingsInFrame(CLayerSettings settings, LayerID layer, int32_t frame,
                               FrameSetID set = kCurrentFrameSet);
  bool IsLayerVisibleInFrame(LayerID layer, int32_t frame, FrameSetID set = kCurrentFrameSet) const {
    return GetLayerSettingsInFrame(layer, frame, set).GetVisible();
  }
  // `options` are `BoundsOptions`. A folder reaches as far as the layers of its group, within its masks.
  GRect GetLayerBoundsInFrame(const CLayer& layer, uint32_t options, BoundsMode mode, int32_t frame,
                              FrameSetID set = kCurrentFrameSet) const;
  // Where a frame shows what the layer shows inside `rect` now; the whole image for a frame that is missing.
  GRect GetLayerRectInFrame(LayerID layer, const GRect& rect, int32_t frame, FrameSetID set = kCurrentFrameSet) const;

  void CopyLayerSettingsBetweenFrames(LayerID layer, FrameAddress from, FrameAddress to, uint32_t groups,
                                      bool broadcast = true);
  void CopyAllLayersBetweenFrames(FrameAddress from, FrameAddress to, uint32_t groups);
  void CopyAllLayersToCurrentFrame(FrameAddress from, uint32_t groups) {
    CopyAllLayersBetweenFrames(from, {GetCurrentFrame()}, groups);
  }
  // Gives all frames of a set what the layer shows now; and whether they have it.
  void PropagateLayer(LayerID layer, uint32_t groups, FrameSetID set = kCurrentFrameSet);
  bool IsLayerUnifiedInFrames(LayerID layer, uint32_t groups, FrameSetID set = kCurrentFrameSet) const;

  // Layer comps: arrangements of the layers that belong to no frame set. They follow layers that move, but don't notice
  // those that come or go. A comp that is missing reads as one without layers, matches every frame and changes none.
  const Comps& GetComps() const { return comps_; }
  bool HasComp(CompID comp) const { return comps_.contains(comp); }
  CompID NewCompID() const;
  CompID NewComp();                   // as the layers look now
  CompID DuplicateComp(CompID comp);  // likewise for one that is missing
  void DeleteComp(CompID comp) { comps_.erase(comp); }
  CLayerSettings GetLayerSettingsInComp(LayerID layer, CompID comp) const;
  void SetLayerSettingsInComp(CLayerSettings settings, LayerID layer, CompID comp);  // makes a missing comp
  bool CompHasMissingLayer(CompID comp) const;
  void PurgeMissingLayersFromComp(CompID comp);
  void CopyLayerSettingsFromFrameToComp(LayerID layer, FrameAddress from, CompID comp, uint32_t groups,
                                        bool broadcast = true);
  void CopyLayerSettingsFromCompToFrame(LayerID layer, CompID comp, FrameAddress to, uint32_t groups,
                                        bool broadcast = true);
  void CaptureFrameToComp(FrameAddress from, CompID comp, uint32_t groups);
  void ApplyCompToFrame(CompID comp, uint32_t groups);  // to the current one
  bool IsFrameMatchingComp(FrameAddress frame, CompID comp, uint32_t groups) const;

  // Walks. One for a layer passes over the records that don't know it, and shows its effective settings; one for all
  // layers shows them as they are stored. Walks that modify many records run inside a StFrameEditScope.
  enum class Records { kOtherFrames, kComps, kOtherFramesAndComps };  // other than the current one, of all sets
  void EnumLayerInFrame(const CFrameInfo& frame, LayerID layer, const CConstLayerSettingsEnum& visit,
                        bool unify = true) const;
  void ModifyLayerInFrame(CFrameInfo& frame, LayerID layer, const CLayerSettingsEnum& change, bool unify = true) const;
  static void EnumAllLayersInFrame(const CFrameInfo& frame, const CConstLayerSettingsEnum& visit);
  static void ModifyAllLayersInFrame(CFrameInfo& frame, const CLayerSettingsEnum& change);
  void EnumLayerIn(Records records, LayerID layer, const CConstLayerSettingsEnum& visit) const;
  void EnumAllLayersIn(Records records, const CConstLayerSettingsEnum& visit) const;
  void ModifyRecords(Records records, const CFrameEnum& change);
  void ModifyLayerIn(Records records, LayerID layer, const CLayerSettingsEnum& change);
  void ModifyAllLayersIn(Records records, const CLayerSettingsEnum& change);
  void EnumLayerInAllFramesOfSet(LayerID layer, const CConstLayerSettingsEnum& visit,
                                 FrameSetID set = kCurrentFrameSet) const;
  void ModifySelectedFrames(const FrameSelection& selection, const CFrameEnum& change, bool broadcast = true);
  void ModifyLayersInSelectedFrames(const FrameSelection& selection, const LayerIDList& layers,
                                    const CLayerSettingsEnum& change, bool broadcast = true);
  void ModifyAllLayersInSelectedFrames(const FrameSelection& selection, const CLayerSettingsEnum& change);

  // ImageExtension
  std::unique_ptr<ImageExtension> Clone(CImage& new_image) const override;
  void Assign(const ImageExtension& other) override;
  void BroadcastPendingChanges() override;
  void ImageDidChange(const ImageInvalidation& change) override;
  void ImageDidAddLayer(CLayer& layer, bool show_in_other_frames) override;
  void ImageWillRemoveLayer(CLayer& layer) override;
  void ImageDidRemoveLayer(CLayer& layer) override;
  void ImageDidReplaceLayer(CLayer& layer, GPoint origin_offset, GPoint mask_offset,
                            GPoint vector_mask_offset) override;
  void ImageDidTransform(const FloatMatrix& transform) override;
  void ImageDidAddLayerMask(CLayer& layer) override { ImageDidChangeLayerMask(layer); }
  void ImageDidChangeLayerMask(CLayer& layer) override;
  void LayerDidChangeEverywhere(LayerID layer) override;
  void ImageDidChangeEffectsVisibility() override;
  void ImageDidMoveLayers(std::span<const LayerMove> moves) override;
  void CommitEdits() override { StoreCurrentFrame(); }
  void SyncState() override { StoreCurrentFrame(); }

 private:
  friend class FramePaster;

  struct PendingChanges {
    bool frame_count = false;
    bool current_frame = false;
    bool current_set = false;
    bool frames = false;
  };

  Animation(const Animation& other, CImage& image);

  void Toss() override;  // when memory runs short: all composites that can be made again

  FrameSetID Resolve(FrameSetID set) const { return set.value < 0 ? current_set_ : set; }
  bool IsCurrent(int32_t frame, FrameSetID set) const;
  CFrameInfo& FrameForWriting(int32_t frame, FrameSetID set);
  FrameID GetFrameID(int32_t frame, FrameSetID set) const;
  CFrameInfo MakeFrameFromImage(int32_t delay, FrameDisposal disposal, FrameID id) const;
  void ApplyCurrentFrame();
  const ImageCompositeCache& GetFrameCache(int32_t frame, FrameSetID set) const;
  ImageTileArray RenderFrame(int32_t frame, FrameSetID set, LProgressScope* progress);
  void Broadcast(MessageId message, FrameSetID set);
  CFrameInfo MergeFrames(const CFrameInfo& base, const CFrameInfo& a, const CFrameInfo& b) const;

  // These two leave the index of the current frame to the caller, and report nothing.
  void InsertEmptyFrame(int32_t position, FrameSetID set);
  void EraseFrame(int32_t frame, FrameSetID set);

  void CopyIntoFrame(LayerID layer, const CLayerSettings& source, FrameAddress to, uint32_t groups, bool broadcast);
  GRect GetOwnBoundsInFrame(const CLayer& layer, uint32_t options, BoundsMode mode, int32_t frame,
                            FrameSetID set) const;
  const CFrameInfo& GetComp(CompID comp) const;
  void CaptureLayers(CompID comp);
  // Calls `visit` with each record, and with whether the unify flags of layers count in it.
  template <class Self, class Visit>
  static void ForEachRecord(Self& self, Records records, Visit visit);
  // Has `move` bring the layer's places up to date in the other frames and the comps, after the layer itself has moved.
  void FollowLayer(const CLayer& layer, const std::function<void(CLayerSettings&)>& move);
  // For masks that are gone: the other frames and the comps know no more of them than the layer does.
  void ForgetMasks(const CLayer& layer, bool layer_mask, bool vector_mask);

  CImage& image_;
  Frames frames_;
  FrameSets frame_sets_;
  CurrentFrames current_frames_;
  Comps comps_;
  Frames pending_layer_states_;
  FrameSetID current_set_ = kDocumentFrameSet;
  PendingChanges pending_;
  std::shared_ptr<FrameRenderer> frame_renderer_;
};

void RegisterAnimation();  // by RegisterImagingCore()

// The animation of an image; every image has one.
Animation& GetAnimation(CImage& image);
const Animation& GetAnimation(const CImage& image);

// Fills the tile with the nearest pixels of a rectangle of the image's composite.
void GetThumbnail(const CImage& image, ImageTile& tile, const GRect& rect, LProgressScope* progress = nullptr);

}  // namespace Tamarind
