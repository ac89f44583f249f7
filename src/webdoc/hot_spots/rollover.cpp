/*
 * Looks up and edits the states of a hot spot, which live together with the active frame set in
 * one shared record. Lookups go through the frame set to an index or a pointer and leave the
 * record shared. Changes go through Write, and for a single state through WriteState, which fails
 * when the state doesn't exist. Removing or moving a state also has to keep the active frame set
 * in step with the list.
 */
#include "webdoc/hot_spots/rollover.h"

#include <algorithm>

#include "foundation/exceptions.h"

namespace Vireo {

std::optional<size_t> Rollover::FindStateIndex(FrameSetID frame_set) const {
  auto found = std::ranges::find(GetStates(), frame_set, &RolloverState::frame_set);
  if (found == GetStates().end()) return {};
  return size_t(found - GetStates().begin());
}

const RolloverState* Rollover::FindState(FrameSetID frame_set) const {
  std::optional<size_t> index = FindStateIndex(frame_set);
  return index ? &GetStates()[*index] : nullptr;
}

RolloverState& Rollover::WriteState(FrameSetID frame_set) {
  // An index still fits after Write has parted this record from its copies; a pointer found before
  // could lead into the shared one.
  std::optional<size_t> index = FindStateIndex(frame_set);
  if (!index) NanoTrellis::ThrowNullPointerException();
  return record_.Write().states[*index];
}

size_t Rollover::CountStates() const {
  return GetStates().size() - size_t(std::ranges::count(GetStates(), EWhichState::kNone, &RolloverState::which));
}

bool Rollover::IsCustomState(FrameSetID frame_set) const {
  const RolloverState* state = FindState(frame_set);
  return state && state->which == EWhichState::kCustom;
}

NanoTrellis::UnicodeString Rollover::GetCustomStateName(FrameSetID frame_set) const {
  return IsCustomState(frame_set) ? FindState(frame_set)->name : NanoTrellis::UnicodeString();
}

size_t Rollover::CountCustomStates() const {
  return size_t(std::ranges::count(GetStates(), EWhichState::kCustom, &RolloverState::which));
}

FrameSetID Rollover::GetStateFrameSet(EWhichState kind) const {
  auto found = std::ranges::find(GetStates(), kind, &RolloverState::which);
  return found == GetStates().end() ? kNoFrameSet : found->frame_set;
}

FrameSetID Rollover::GetCustomStateFrameSet(size_t index) const {
  // The index counts down only at custom states, because the second condition isn't evaluated for
  // others. An index of 1 passes the first custom state and answers with the second.
  for (const RolloverState& state : GetStates())
    if (state.which == EWhichState::kCustom && index-- == 0) return state.frame_set;
  return kNoFrameSet;
}

const std::vector<SliceID>& Rollover::GetRemoteSlices(FrameSetID frame_set) const {
  const RolloverState* state = FindState(frame_set);
  if (!state) NanoTrellis::ThrowNullPointerException();
  return state->remote_slices;
}

bool Rollover::HasRemoteSlice(FrameSetID frame_set, SliceID slice) const {
  const RolloverState* state = FindState(frame_set);
  return state && std::ranges::find(state->remote_slices, slice) != state->remote_slices.end();
}

bool Rollover::AnyStateHasRemoteSlice(SliceID slice) const {
  return std::ranges::any_of(
      GetStates(), [=](const RolloverState& state) { return std::ranges::count(state.remote_slices, slice) > 0; });
}

void Rollover::AddState(const RolloverState& state) { record_.Write().states.push_back(state); }

void Rollover::SetActiveFrameSet(FrameSetID frame_set) {
  // Setting the same value again doesn't call Write, so copies go on sharing their record.
  if (frame_set != GetActiveFrameSet()) record_.Write().active_frame_set = frame_set;
}

// Takes the kind from its first holder before giving it to the new one, which keeps kinds unique.
// If no state has the new frame set, the kind is only taken away.
void Rollover::SetStateKind(EWhichState kind, FrameSetID frame_set) {
  FrameSetID before = GetStateFrameSet(kind);
  if (before == frame_set) return;
  for (RolloverState& state : record_.Write().states)
    if (state.which == kind) {
      state.which = EWhichState::kNone;
      break;
    }
  if (frame_set != kNoFrameSet && HasState(frame_set)) WriteState(frame_set).which = kind;
}

void Rollover::SetCustomStateName(FrameSetID frame_set, const NanoTrellis::UnicodeString& name) {
  RolloverState& state = WriteState(frame_set);
  // The kind is set directly and not by SetStateKind, which would take it from another custom
  // state, though there may be many.
  state.which = EWhichState::kCustom;
  state.name = name;
}

void Rollover::AddRemoteSlice(FrameSetID frame_set, SliceID slice) {
  // Checking first keeps each slice from being added twice and avoids a needless Write.
  if (!HasRemoteSlice(frame_set, slice)) WriteState(frame_set).remote_slices.push_back(slice);
}

void Rollover::RemoveRemoteSlice(FrameSetID frame_set, SliceID slice) {
  if (!HasRemoteSlice(frame_set, slice)) return;
  // The slice is searched again in the writable list, since an iterator from the shared one
  // couldn't be used to erase here. It is there, as the check above has shown.
  std::vector<SliceID>& slices = WriteState(frame_set).remote_slices;
  slices.erase(std::ranges::find(slices, slice));
}

void Rollover::ReplaceState(FrameSetID frame_set, const RolloverState& state) {
  NanoTrellis::Require(HasState(frame_set));
  WriteState(frame_set) = state;
}

void Rollover::RemoveStateAt(size_t index) {
  NanoTrellis::Require(index < GetStates().size());
  Record& record = record_.Write();
  // This must be known before erasing, when the index still points to the state to be removed.
  bool was_active = record.states[index].frame_set == record.active_frame_set;
  record.states.erase(record.states.begin() + ptrdiff_t(index));
  if (!was_active) return;
  // Removing index 2 makes the state at 1 active. Removing the first one leaves its successor at
  // 0, which takes over.
  size_t neighbour = index == 0 ? 0 : index - 1;
  record.active_frame_set = record.states.empty() ? kNoFrameSet : record.states[neighbour].frame_set;
}

// A missing state becomes an index that no list reaches, so it fails the assertion in
// RemoveStateAt.
void Rollover::RemoveState(FrameSetID frame_set) { RemoveStateAt(FindStateIndex(frame_set).value_or(SIZE_MAX)); }

void Rollover::MoveState(FrameSetID frame_set, size_t before) {
  const std::optional<size_t> from = FindStateIndex(frame_set);
  NanoTrellis::Require(from && before <= GetStates().size());
  if (*from == before) return;
  // A copy is needed, as the state is erased before it is inserted again.
  const RolloverState state = GetStates()[*from];
  RemoveStateAt(*from);
  Record& record = record_.Write();
  // Removal shifts what lay behind the state. Moving from 1 to before 3 inserts at 2, while moving
  // from 3 to before 1 inserts at 1.
  record.states.insert(record.states.begin() + ptrdiff_t(before - (before > *from)), state);
  // When a list's sole state is moved to the end, its removal leaves no neighbour to become
  // active, so it is made active here.
  if (record.active_frame_set == kNoFrameSet) record.active_frame_set = frame_set;
}

}  // namespace Vireo
