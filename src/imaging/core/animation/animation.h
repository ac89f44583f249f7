#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>

#include "foundation/text/four_char_code.h"
#include "framework/core/message_id.h"
#include "imaging/core/animation/frame_info.h"
#include "imaging/core/animation/frame_renderer.h"
#include "imaging/core/animation/settings_groups.h"
#include "imaging/core/image/image_extension.h"
#include "imaging/core/image/invalidation.h"
#include "imaging/core/image_ids.h"

class CImage;
class LProgressScope;

namespace Tamarind {

// What the image broadcasts about its animation. The parameter is a FrameSetID*.
inline constexpr MessageId kCurrentFrameChangedMessage{FourCC("anm0")};
inline constexpr MessageId kFrameListChangedMessage{FourCC("anm1")};
inline constexpr MessageId kFrameMovedMessage{FourCC("anm2")};
inline constexpr MessageId kFrameLayersChangedMessage{FourCC("anm3")};
inline constexpr MessageId kCurrentFrameSetChangedMessage{FourCC("anm4")};

// The frames of an image. A frame remembers how every layer looks in it; the layers themselves always show the current
// frame of the current set. Set kDocumentFrameSet is the document's own animation and always exists; rollover states
// bring further sets.
//
// An image has one frame at first. Frames are numbered from 0 within their set; `set` may be kCurrentFrameSet.
class Animation : public ImageExtension {
 public:
  using Frames = std::map<FrameID, CFrameInfo>;
  using FrameSets = std::map<FrameSetID, CFrameSet>;
  using CurrentFrames = std::map<FrameSetID, int32_t>;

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

  // The flattened picture of a frame. It is kept, so that asking again costs nothing; not for several threads at once.
  ImageTileArray GetFramePixels(int32_t frame, LProgressScope* progress = nullptr, FrameSetID set = kCurrentFrameSet);
  void SetFrameRenderer(std::shared_ptr<FrameRenderer> renderer) { frame_renderer_ = std::move(renderer); }

  // Where a frame may look different after the pixels inside `rect` have changed while `changed_set` was shown.
  GRect GetChangedFrameArea(int32_t frame, FrameSetID changed_set, const GRect& rect, FrameSetID set) const;

  // Shows a frame in the layers. Nothing happens when there is no such frame.
  void SetCurrentFrame(int32_t frame, FrameSetID set = kCurrentFrameSet);
  void SetCurrentFrameSet(FrameSetID set);
  // Writes what the layers show now into the current frame.
  void StoreCurrentFrame();

  void SetFrameDelay(int32_t frame, int32_t delay, FrameSetID set = kCurrentFrameSet);
  void SetLoopCount(int32_t loop_count, FrameSetID set = kCurrentFrameSet);

  // Takes a whole animation over, as it is read from a document. Changes no layer and reports nothing.
  void SetFrameMaps(Frames frames, FrameSets frame_sets, CurrentFrames current_frames, FrameSetID current_set);

  // Editing the list of frames. Position -1 stands for the end.
  FrameID NewFrameID() const;
  FrameSetID AddFrameSet(const CFrameSet& frame_set = {});
  void InsertNewFrame(int32_t position = -1,
                      FrameSetID set = kCurrentFrameSet);  // as the layers look now; current then
  void InsertFrame(CFrameInfo frame, int32_t position = -1, FrameSetID set = kCurrentFrameSet);
  void DuplicateFrame(int32_t frame, int32_t position = -1, FrameSetID set = kCurrentFrameSet);
  void DeleteFrame(int32_t frame, FrameSetID set = kCurrentFrameSet);  // the last one of a set stays
  void MoveFrame(int32_t from, int32_t to, FrameSetID set = kCurrentFrameSet);
  FrameSetID DuplicateFrameSet(FrameSetID set = kCurrentFrameSet);
  void DeleteFrameSet(FrameSetID set);  // but not the document's own
  // A new set that shows the states `a` and `b` together, each as it differs from the document's first frame.
  FrameSetID SynthesizeFrameSet(FrameSetID a, FrameSetID b);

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

 private:
  struct PendingChanges {
    bool frame_count = false;
    bool current_frame = false;
    bool current_set = false;
    bool frames = false;
  };

  Animation(const Animation& other, CImage& image);

  FrameSetID Resolve(FrameSetID set) const { return set.value < 0 ? current_set_ : set; }
  bool IsCurrent(int32_t frame, FrameSetID set) const;
  CFrameInfo& FrameForWriting(int32_t frame, FrameSetID set);
  FrameID GetFrameID(int32_t frame, FrameSetID set) const;
  CFrameInfo MakeFrameFromImage(int32_t delay, FrameDisposal disposal, FrameID id) const;
  bool IsCurrentFrameID(FrameID id) const;
  CLayerSettings GetEffectiveLayerSettings(const CFrameInfo& frame, LayerID layer) const;
  void ApplyFrame(int32_t frame, FrameSetID set);
  ImageTileArray RenderFrame(int32_t frame, FrameSetID set, LProgressScope* progress);
  void Broadcast(MessageId message, FrameSetID set);
  CFrameInfo MergeFrames(const CFrameInfo& base, const CFrameInfo& a, const CFrameInfo& b) const;

  // Has `change` edit the layer's settings in every frame but the current one that knows it.
  void ChangeLayerInOtherFrames(LayerID layer, const std::function<void(CLayerSettings&)>& change);

  CImage& image_;
  Frames frames_;
  FrameSets frame_sets_;
  CurrentFrames current_frames_;
  FrameSetID current_set_ = kDocumentFrameSet;
  PendingChanges pending_;
  bool applying_frame_ = false;  // the changes of layers that come now are those of showing another frame
  std::shared_ptr<FrameRenderer> frame_renderer_;
};

void RegisterAnimation();  // by RegisterImagingCore()

// The animation of an image; every image has one.
Animation& GetAnimation(CImage& image);
const Animation& GetAnimation(const CImage& image);

}  // namespace Tamarind
