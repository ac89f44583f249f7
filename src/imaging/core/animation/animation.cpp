#include "imaging/core/animation/animation.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/extension_slot.h"

using NanoTrellis::Require;
using NanoTrellis::ThrowOperationFailedText;

namespace Tamarind {

void RegisterAnimation() { ImageExtensionSlot<Animation>::Register(); }

Animation& GetAnimation(CImage& image) { return ImageExtensionSlot<Animation>::Get(image); }

const Animation& GetAnimation(const CImage& image) { return GetAnimation(const_cast<CImage&>(image)); }

Animation::Animation(CImage& image) : image_(image) {
  InsertNewFrame(0, kDocumentFrameSet);
  SetTossable(true);
}

Animation::Animation(const Animation& other, CImage& image)
    : image_(image),
      frames_(other.frames_),
      frame_sets_(other.frame_sets_),
      current_frames_(other.current_frames_),
      comps_(other.comps_),
      pending_layer_states_(other.pending_layer_states_),
      current_set_(other.current_set_),
      frame_renderer_(other.frame_renderer_) {
  SetTossable(true);
}

std::unique_ptr<ImageExtension> Animation::Clone(CImage& new_image) const {
  return std::unique_ptr<ImageExtension>(new Animation(*this, new_image));
}

FrameSetID Animation::GetFrameSetID(int32_t index) const {
  auto set = frame_sets_.begin();
  if (index < GetFrameSetCount()) std::advance(set, std::max(index, 0));
  return set->first;
}

const CFrameSet& Animation::GetFrameSet(FrameSetID set) const {
  const auto found = frame_sets_.find(Resolve(set));
  if (found == frame_sets_.end())
    ThrowOperationFailedText("$$$/Err/Coppice/Image/BadFrameSetID=A frame set with that ID could not be found.");
  return found->second;
}

FrameID Animation::GetFrameID(int32_t frame, FrameSetID set) const {
  const std::vector<FrameID>& ids = GetFrameSet(set).frames;
  const bool exists = frame >= 0 && !ids.empty();
  const FrameID id = exists ? ids[std::min(size_t(frame), ids.size() - 1)] : kNoFrame;
  if (!frames_.contains(id))
    ThrowOperationFailedText("$$$/Err/Coppice/Image/BadFrameID=A frame with that ID could not be found.");
  return id;
}

const CFrameInfo& Animation::GetFrame(int32_t frame, FrameSetID set) const {
  return frames_.find(GetFrameID(frame, set))->second;
}

CFrameInfo& Animation::FrameForWriting(int32_t frame, FrameSetID set) { return frames_[GetFrameID(frame, set)]; }

int32_t Animation::GetCurrentFrame(FrameSetID set) const {
  const auto found = current_frames_.find(Resolve(set));
  return found == current_frames_.end() ? 0 : found->second;
}

bool Animation::IsCurrent(int32_t frame, FrameSetID set) const {
  return Resolve(set) == current_set_ && frame == GetCurrentFrame();
}

const CFrameInfo& Animation::GetCurrentFrameRecord() const {
  if (HasFrameSet(current_set_) && GetFrameCount() > 0) {
    const auto found =
        frames_.find(GetFrameSet().frames[size_t(std::clamp(GetCurrentFrame(), 0, GetFrameCount() - 1))]);
    if (found != frames_.end()) return found->second;
  }
  Require(!frames_.empty());
  return frames_.begin()->second;
}

CFrameInfo Animation::GetFrameAsShown(int32_t frame, FrameSetID set) const {
  const CFrameInfo& stored = GetFrame(frame, set);
  return IsCurrent(frame, set) ? MakeFrameFromImage(stored.GetDelay(), stored.GetDisposal(), stored.GetID()) : stored;
}

int32_t Animation::GetFrameGlobalAngle(int32_t frame, FrameSetID set) const {
  return IsCurrent(frame, set) ? image_.GetGlobalAngle() : GetFrame(frame, set).GetGlobalAngle();
}

int32_t Animation::GetFrameGlobalAltitude(int32_t frame, FrameSetID set) const {
  return IsCurrent(frame, set) ? image_.GetGlobalAltitude() : GetFrame(frame, set).GetGlobalAltitude();
}

CFrameInfo Animation::MakeFrameFromImage(int32_t delay, FrameDisposal disposal, FrameID id) const {
  CFrameInfo frame;
  frame.SetID(id);
  frame.SetDelay(delay);
  frame.SetDisposal(disposal);
  frame.SetGlobalAngle(image_.GetGlobalAngle());
  frame.SetGlobalAltitude(image_.GetGlobalAltitude());
  for (const CLayer* layer : image_.GetLayerStack()) frame.SetLayerSettings(layer->GetLayerID(), layer->GetSettings());
  frame.GetCompositeCache() = image_.GetCompositeCache();
  return frame;
}

void Animation::StoreCurrentFrame() {
  FrameForWriting(GetCurrentFrame(), current_set_) = GetFrameAsShown(GetCurrentFrame());
}

void Animation::SetCurrentFrame(int32_t frame, FrameSetID set) {
  set = Resolve(set);
  if (IsCurrent(frame, set) || !HasFrameSet(set) || frame < 0 || frame >= GetFrameCount(set)) return;
  StoreCurrentFrame();
  const bool other_set = set != current_set_;
  current_frames_[set] = frame;
  current_set_ = set;
  {
    const StStopBroadcasting silence(image_);
    ApplyCurrentFrame();
  }
  if (other_set) Broadcast(kCurrentFrameSetChangedMessage, set);
  Broadcast(kCurrentFrameChangedMessage, set);
}

void Animation::SetCurrentFrameSet(FrameSetID set) {
  set = Resolve(set);
  if (set != current_set_ && HasFrameSet(set)) SetCurrentFrame(GetCurrentFrame(set), set);
}

void Animation::ApplyCurrentFrame() {
  const CFrameInfo shown = GetFrame(GetCurrentFrame());
  const StFrameEditScope applying(StFrameEditScope::kApplyingFrame);
  image_.SetGlobalAngle(shown.GetGlobalAngle());
  image_.SetGlobalAltitude(shown.GetGlobalAltitude());
  for (int32_t position = 0; position < image_.GetLayerCount(); ++position) {
    CLayer& layer = image_.GetLayer(position);
    layer.SetSettings(GetEffectiveLayerSettings(shown, layer.GetLayerID()));
  }

  // Either the frame's own pixels or those of the frame before, with the changes marked, need less compositing.
  const GRect bounds = image_.GetBounds();
  const GRegion stale = shown.GetCompositeCache().GetStaleRegion(bounds);
  const GRegion stale_in_image = image_.GetCompositeCache().GetStaleRegion(bounds);
  if (!stale.IsEmpty() && frame_renderer_)
    RenderFrame(GetCurrentFrame(), current_set_, nullptr);
  else if (stale.IsEmpty() || stale.GetBounds().Area() < stale_in_image.GetBounds().Area())
    image_.SetCompositeCache(shown.GetCompositeCache());
}

void Animation::SetFrameDelay(int32_t frame, int32_t delay, FrameSetID set) {
  FrameForWriting(frame, set).SetDelay(delay);
  image_.Invalidate({.reason = ChangeReason::kFrameProperty});
}

void Animation::SetFrameDisposal(int32_t frame, FrameDisposal disposal, FrameSetID set) {
  if (disposal == GetFrameDisposal(frame, set)) return;
  FrameForWriting(frame, set).SetDisposal(disposal);
  image_.Invalidate({.reason = ChangeReason::kFrameProperty});
  Broadcast(kFrameDisposalChangedMessage, Resolve(set));
}

void Animation::SetLoopCount(int32_t loop_count, FrameSetID set) {
  if (loop_count == GetLoopCount(set)) return;
  frame_sets_[Resolve(set)].loop_count = loop_count;
  image_.Invalidate({.reason = ChangeReason::kLoopCount});
}

void Animation::SetFrameMaps(Frames frames, FrameSets frame_sets, CurrentFrames current_frames,
                             FrameSetID current_set) {
  Require(frame_sets.contains(current_set) && frame_sets.contains(kDocumentFrameSet));
  frames_ = std::move(frames);
  frame_sets_ = std::move(frame_sets);
  current_frames_ = std::move(current_frames);
  current_set_ = current_set;
}

void Animation::Assign(const ImageExtension& extension) {
  const auto& other = static_cast<const Animation&>(extension);
  const int32_t old_count = GetFrameCount();
  const int32_t old_current = GetCurrentFrame();
  const FrameSetID old_set = current_set_;
  const CFrameSet old_frames = GetFrameSet();
  pending_.frames |= frames_ != other.frames_;

  frames_ = other.frames_;
  frame_sets_ = other.frame_sets_;
  current_frames_ = other.current_frames_;
  comps_ = other.comps_;
  pending_layer_states_ = other.pending_layer_states_;
  current_set_ = other.current_set_;
  frame_renderer_ = other.frame_renderer_;

  pending_.current_set |= current_set_ != old_set || GetFrameSet() != old_frames;
  pending_.current_frame |= current_set_ != old_set || GetCurrentFrame() != old_current;
  pending_.frame_count |= GetFrameCount() != old_count;
}

void Animation::BroadcastPendingChanges() {
  const PendingChanges changes = std::exchange(pending_, {});
  if (changes.frame_count) Broadcast(kFrameListChangedMessage, current_set_);
  if (changes.current_frame) Broadcast(kCurrentFrameChangedMessage, current_set_);
  if (changes.current_set) Broadcast(kCurrentFrameSetChangedMessage, current_set_);
  if (changes.current_set || changes.frames) Broadcast(kFrameLayersChangedMessage, current_set_);
}

void Animation::Broadcast(MessageId message, FrameSetID set) { image_.BroadcastMessageNoThrow(message, &set); }

}  // namespace Tamarind
