/*
 * Pastes frames of one image into a frame set of the same or another image. PasteFrames() checks
 * both ends and runs a FramePaster on a copy of the destination, which is assigned back only once
 * all is done. The paster first takes the source frames, then decides which layer receives each
 * source layer, overwrites selected frames, inserts those left over and finally puts a pasted
 * frame on view.
 */
#include "imaging/core/animation/paste_frames.h"

#include <algorithm>
#include <map>
#include <vector>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_links.h"
#include "imaging/core/image/layer_structure.h"

// With make_copy the image is also copied at this moment; the pointer to the original is kept
// either way.
CImageFramesRef::CImageFramesRef(CImage& image, FrameSetID frame_set, FrameIndexes frames, bool make_copy)
    : original_(&image),
      copy_(make_copy ? std::make_unique<CImage>(image) : nullptr),
      frame_set_(frame_set),
      frames_(std::move(frames)) {}

CImageFramesRef::~CImageFramesRef() = default;

namespace Tamarind {

// Does the work of PasteFrames() in an image that may be left half done.
class FramePaster {
 public:
  // The source frames are copied up front. The set is resolved here because InsertEmptyFrame(),
  // EraseFrame() and current_frames_ use its ID as a plain key.
  FramePaster(const CImageFramesRef& source, CImage& image, FrameSetID set, const PasteOptions& options)
      : source_image_(source.GetImage()),
        image_(image),
        animation_(GetAnimation(image)),
        set_(animation_.Resolve(set)),
        options_(options) {
    for (const int32_t frame : source.GetFrames())
      frames_.push_back(GetAnimation(source_image_).GetFrameAsShown(frame, source.GetFrameSet()));
  }

  FrameIndexes Paste(const FrameIndexes& selected) {
    FindTargetLayers();
    // ShowOneOf() may reload the layers from the records, so edits still held only by the layers
    // must be stored before that.
    animation_.StoreCurrentFrame();

    // Replacing {1, 2} by three frames fills 1 and 2 and inserts the third at 3. New frames go in
    // behind the covered ones, whose indexes therefore stay right.
    const std::vector<int32_t> covered = FindCoveredFrames(selected);
    int32_t next_place = FindPlaceOfNewFrames(selected);
    FrameIndexes pasted;
    for (size_t k = 0; k < frames_.size(); ++k) {
      const bool is_new = k >= covered.size();
      const int32_t place = is_new ? next_place++ : covered[k];
      if (is_new) animation_.InsertEmptyFrame(place, set_);
      // New and replaced frames take over the source entirely; otherwise the target keeps its
      // timing, light and other layers.
      PasteFrame(frames_[k], animation_.FrameForWriting(place, set_), is_new || options_.mode == PasteMode::kReplace);
      pasted.insert(place);
    }
    // Covered frames without a counterpart are removed from the highest index down, so the lower
    // ones don't shift. With {1, 2, 3} covered by one frame, 3 goes first and then 2.
    for (size_t k = covered.size(); options_.mode == PasteMode::kReplace && k > frames_.size(); --k)
      animation_.EraseFrame(covered[k - 1], set_);
    ShowOneOf(pasted);
    return pasted;
  }

 private:
  void FindTargetLayers() {
    for (const CLayer* layer : source_image_.GetLayerStack()) {
      const LayerID id = layer->GetLayerID();
      // Layers that none of the pasted frames recorded need no target.
      if (std::ranges::none_of(frames_, [&](const CFrameInfo& frame) { return frame.HasLayer(id); })) continue;
      if (options_.as_new_layers) {
        target_layers_[id] = AddCopyOf(*layer);
      } else if (image_.HasLayerID(id)) {
        // Layers are matched by ID. One that the destination lacks gets no entry and is left out
        // of the paste.
        target_layers_[id] = id;
      }
    }
  }

  // The copy is hidden in all frames, and shows in those that are pasted.
  LayerID AddCopyOf(const CLayer& layer) {
    std::unique_ptr<CLayer> copy = layer.Clone();
    copy->SetLayerID(image_.NewLayerID());
    copy->SetLinkGroup(GetLinkGroupFor(layer));
    // Visibility must not be shared among frames, or the copy couldn't show in some and be hidden
    // in others.
    copy->SetFlagBits(kUnifyVisibility, false);
    // Dividers that aren't folders stay visible.
    copy->SetVisible(AsDivider(layer) && !AsFolder(layer));
    return image_.AddLayer(std::move(copy)).GetLayerID();
  }

  int32_t GetLinkGroupFor(const CLayer& layer) {
    if (!options_.one_link_group && !HasOtherLinkedLayers(layer)) return 0;
    // Copies of layers that were linked together meet under the same key, or all under 0 when one
    // group is wanted. An entry of 0 means that its new group hasn't been made yet.
    int32_t& group = link_groups_[options_.one_link_group ? 0 : layer.GetLinkGroup()];
    if (group == 0) group = NewLinkGroup(image_);
    return group;
  }

  std::vector<int32_t> FindCoveredFrames(const FrameIndexes& selected) const {
    if (options_.mode == PasteMode::kBefore || options_.mode == PasteMode::kAfter) return {};
    // The set is sorted, so two searches cut out the indexes that exist: {-1, 2, 7} with 5 frames
    // leaves only 2.
    return {selected.lower_bound(0), selected.lower_bound(animation_.GetFrameCount(set_))};
  }

  int32_t FindPlaceOfNewFrames(const FrameIndexes& selected) const {
    const int32_t count = animation_.GetFrameCount(set_);
    // Behind the last selected frame, or at the end if none is. With 5 frames, {1, 3} gives 4, and
    // a last index of 9 is held to 4 and gives 5.
    if (options_.mode != PasteMode::kBefore)
      return selected.empty() ? count : std::clamp(*selected.rbegin(), -1, count - 1) + 1;
    return selected.empty() || *selected.begin() > count ? 0 : std::max(*selected.begin(), 0);
  }

  void PasteFrame(const CFrameInfo& source, CFrameInfo& target, bool whole) const {
    if (whole) {
      target.ClearLayers();
      target.TakeTimingAndLight(source);
    }
    for (const auto& [source_id, target_id] : target_layers_) {
      if (!source.HasLayer(source_id)) continue;
      CLayerSettings settings = GetAnimation(source_image_).GetEffectiveLayerSettings(source, source_id);
      settings.SetLayerID(target_id);
      // HasLayer() comes first because effective settings exist even for a layer that the target
      // didn't record. Settings that already match aren't written, which spares the kept pixels.
      if (!target.HasLayer(target_id) || animation_.GetEffectiveLayerSettings(target, target_id) != settings)
        target.AddLayerSettings(settings);
    }
  }

  void ShowOneOf(const FrameIndexes& pasted) {
    int32_t& current = animation_.current_frames_[set_];
    // The old index may point past the end or to a frame that wasn't pasted. PasteFrames() turns
    // away an empty source, so there is a first element.
    if (!pasted.contains(current)) current = *pasted.begin();
    // The layers are reloaded even if the index stayed the same, since the record behind it may
    // have changed.
    if (set_ == animation_.GetCurrentFrameSet()) animation_.ApplyCurrentFrame();
  }

  const CImage& source_image_;
  std::vector<CFrameInfo> frames_;
  CImage& image_;
  Animation& animation_;
  const FrameSetID set_;
  const PasteOptions options_;
  std::map<LayerID, LayerID> target_layers_;  // both by what the source has
  std::map<int32_t, int32_t> link_groups_;
};

FrameIndexes PasteFrames(const CImageFramesRef& source, const CImageFramesRef& destination,
                         const PasteOptions& options) {
  const auto has_set = [](const CImageFramesRef& frames) {
    return GetAnimation(frames.GetImage()).HasFrameSet(frames.GetFrameSet());
  };
  if (source.GetFrames().empty() || !has_set(source) || !has_set(destination)) return {};
  // Either both images have an indexed layer or neither does; otherwise nothing is pasted and the
  // result is empty.
  if (source.GetImage().HasIndexedLayer() != destination.GetImage().HasIndexedLayer()) return {};

  // If pasting throws, the half-changed copy is dropped and the destination stays as it was.
  CImage changed = destination.GetImage();
  FrameIndexes pasted = FramePaster(source, changed, destination.GetFrameSet(), options).Paste(destination.GetFrames());
  destination.GetImage() = changed;
  return pasted;
}

}  // namespace Tamarind
