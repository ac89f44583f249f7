// Editing the frames of an animation.
#include <algorithm>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"

namespace Tamarind {

// Random IDs are drawn until one is found that no frame of any set uses, since all sets share
// frames_.
FrameID Animation::NewFrameID() const {
  return NewRandomID<FrameID>([this](FrameID id) { return frames_.contains(id); });
}

FrameSetID Animation::AddFrameSet(const CFrameSet& frame_set) {
  const FrameSetID id = NewRandomID<FrameSetID>([this](FrameSetID set) { return frame_sets_.contains(set); });
  frame_sets_[id] = frame_set;
  return id;
}

// Works on bare indexes for callers that do their own bookkeeping: position must lie in 0 to the
// frame count, set must be a resolved ID, and neither the current index nor any listener is told.
void Animation::InsertEmptyFrame(int32_t position, FrameSetID set) {
  const FrameID id = NewFrameID();
  frames_[id].SetID(id);
  std::vector<FrameID>& ids = frame_sets_[set].frames;
  ids.insert(ids.begin() + position, id);
}

void Animation::EraseFrame(int32_t frame, FrameSetID set) {
  std::vector<FrameID>& ids = frame_sets_[set].frames;
  // The record goes first, while the list still holds its ID.
  frames_.erase(ids[size_t(frame)]);
  ids.erase(ids.begin() + frame);
}

void Animation::InsertNewFrame(int32_t position, FrameSetID set, int32_t delay, FrameDisposal disposal) {
  InsertFrame(MakeFrameFromImage(delay, disposal, kNoFrame), position, set);
}

void Animation::InsertFrame(CFrameInfo frame, int32_t position, FrameSetID set) {
  // A frame without an ID, or with one already in use as for a duplicate, gets a fresh one.
  // Otherwise two places in the lists would share one record.
  if (frame.GetID() == kNoFrame || frames_.contains(frame.GetID())) frame.SetID(NewFrameID());
  set = Resolve(set);
  std::vector<FrameID>& ids = frame_sets_[set].frames;
  const bool is_first = ids.empty();
  // Edits made in the layers belong to the old current frame and must reach its record before
  // another frame is shown.
  if (!is_first) StoreCurrentFrame();
  const int32_t count = int32_t(ids.size());
  // A negative or too large position appends: with 3 frames, both -1 and 7 give place 3.
  const int32_t place = position < 0 ? count : std::min(position, count);
  ids.insert(ids.begin() + place, frame.GetID());
  frames_[frame.GetID()] = std::move(frame);

  int32_t& current = current_frames_[set];
  // With current 1 and an insertion at 1, the old frame moves to 2 and current follows. Without
  // this step index 1 would already name the new frame before SetCurrentFrame(1) switches to it.
  if (!is_first && place <= current) ++current;  // the frame that was current goes on being it for now
  Broadcast(kFrameListChangedMessage, set);
  if (!is_first) SetCurrentFrame(place, set);
}

void Animation::DuplicateFrame(int32_t frame, int32_t position, FrameSetID set) {
  // The record of the shown frame can lag behind the layers, so it is refreshed before it is
  // copied.
  if (IsCurrent(frame, set)) StoreCurrentFrame();
  InsertFrame(GetFrame(frame, set), position, set);
}

// The last frame of a set is never deleted, so a set keeps something to show.
void Animation::DeleteFrame(int32_t frame, FrameSetID set) {
  set = Resolve(set);
  if (!HasFrameSet(set) || frame < 0 || frame >= GetFrameCount(set) || GetFrameCount(set) == 1) return;
  if (frame == GetCurrentFrame(set)) {
    // The next frame takes over, or the previous one at the end. Deleting current frame 1 of 4
    // selects 2, which the decrement below turns back into 1 once the list has closed up.
    const int32_t neighbour = frame + 1 < GetFrameCount(set) ? frame + 1 : frame - 1;
    if (set == current_set_)
      SetCurrentFrame(neighbour, set);
    else
      current_frames_[set] = neighbour;
  }
  if (int32_t& current = current_frames_[set]; current > frame) --current;
  EraseFrame(frame, set);
  Broadcast(kFrameListChangedMessage, set);
}

void Animation::MoveFrame(int32_t from, int32_t to, FrameSetID set) {
  set = Resolve(set);
  const int32_t count = GetFrameCount(set);
  if (from < 0 || from >= count) return;
  // The target is an index in the list after the move, so moving frame 0 to 3 in a set of 4 makes
  // it the last.
  to = std::clamp(to, 0, count - 1);
  std::vector<FrameID>& ids = frame_sets_[set].frames;
  const FrameID moved = ids[size_t(from)];
  ids.erase(ids.begin() + from);
  ids.insert(ids.begin() + to, moved);

  // The index follows the frame that was current, so the layers need no reload. With current 2,
  // moving 0 to 3 gives 1; with current 1, moving 3 to 0 gives 2.
  const int32_t old_current = GetCurrentFrame(set);
  int32_t current = old_current;
  if (from == old_current)
    current = to;
  else if (from < old_current && to >= old_current)
    --current;
  else if (from > old_current && to <= old_current)
    ++current;
  current_frames_[set] = current;
  Broadcast(kFrameMovedMessage, set);
  if (current != old_current) Broadcast(kCurrentFrameChangedMessage, set);
}

FrameSetID Animation::DuplicateFrameSet(FrameSetID set) {
  if (!HasFrameSet(set)) return AddFrameSet();
  StoreCurrentFrame();
  CFrameSet copy = GetFrameSet(set);
  // Each frame gets its own record and ID, as a frame belongs to one set. Storing it at once lets
  // NewFrameID() see it on the next pass.
  for (FrameID& id : copy.frames) {
    CFrameInfo frame = frames_.at(id);
    id = NewFrameID();
    frame.SetID(id);
    frames_[id] = std::move(frame);
  }
  return AddFrameSet(copy);
}

void Animation::DeleteFrameSet(FrameSetID set) {
  set = Resolve(set);
  if (set == kDocumentFrameSet) return;
  // The IDs are copied because the list is erased along with its set.
  const std::vector<FrameID> ids = GetFrameSet(set).frames;
  // Another set must be shown while the records of this one still exist.
  if (set == current_set_) SetCurrentFrameSet(kDocumentFrameSet);
  for (FrameID id : ids) frames_.erase(id);
  frame_sets_.erase(set);
  current_frames_.erase(set);
}

// Leaves every set with a single frame made from the present layers, under an ID of its own. Loop
// counts return to 0 and the remembered current indexes are dropped.
void Animation::ResetFrames() {
  CFrameInfo frame = MakeFrameFromImage(0, FrameDisposal::kAutomatic, kNoFrame);
  frames_.clear();
  current_frames_.clear();
  for (auto& [id, frame_set] : frame_sets_) {
    frame.SetID(NewFrameID());
    frames_[frame.GetID()] = frame;
    frame_set = {.frames = {frame.GetID()}};
  }
  Broadcast(kFrameListChangedMessage, current_set_);
}

}  // namespace Tamarind
