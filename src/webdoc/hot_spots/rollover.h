#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "foundation/shared_handle.h"
#include "foundation/text/unicode_string.h"
#include "imaging/core/image_ids.h"
#include "target_settings/slice_id.h"

inline constexpr FrameSetID kNoFrameSet{-1};

// What brings a hot spot into a state.
enum class EWhichState : int32_t {
  kOver = 0,
  kDown = 1,
  kClick = 2,
  kOut = 3,
  kUp = 4,
  kSelected = 5,
  kSelectedOver = 6,
  kSelectedDown = 7,
  kNormal = -1,
  kCustom = -2,  // only a script of the user's
  kNone = -3,
};

// One look of a hot spot, shown by a frame set of its own.
struct RolloverState {
  FrameSetID frame_set = kNoFrameSet;
  NanoTrellis::UnicodeString name;     // of custom states
  std::vector<SliceID> remote_slices;  // other slices that change with it
  EWhichState which = EWhichState::kNone;
  bool is_active = true;

  friend bool operator==(const RolloverState&, const RolloverState&) = default;
};

namespace Vireo {

// The states of a hot spot. They are known by their frame sets: when two share one, the first of them answers. There is
// at most one state of each kind but kCustom and kNone. Copies share their states until one is changed.
class Rollover {
 public:
  const std::vector<RolloverState>& GetStates() const { return record_->states; }
  FrameSetID GetActiveFrameSet() const { return record_->active_frame_set; }

  size_t CountStates() const;  // but for those of kind kNone
  const RolloverState* FindState(FrameSetID frame_set) const;
  bool HasState(FrameSetID frame_set) const { return FindState(frame_set) != nullptr; }
  std::optional<size_t> FindStateIndex(FrameSetID frame_set) const;
  FrameSetID GetStateFrameSet(EWhichState kind) const;  // kNoFrameSet when there is none
  bool IsCustomState(FrameSetID frame_set) const;
  NanoTrellis::UnicodeString GetCustomStateName(FrameSetID frame_set) const;  // empty for other states
  size_t CountCustomStates() const;
  FrameSetID GetCustomStateFrameSet(size_t index) const;  // of the custom states alone
  // The remote slices of a state, which must exist.
  const std::vector<SliceID>& GetRemoteSlices(FrameSetID frame_set) const;
  bool HasRemoteSlice(FrameSetID frame_set, SliceID slice) const;
  bool AnyStateHasRemoteSlice(SliceID slice) const;

  void AddState(const RolloverState& state);
  void SetActiveFrameSet(FrameSetID frame_set);
  // Moves the kind to the state with that frame set, or just takes it away (kNoFrameSet).
  void SetStateKind(EWhichState kind, FrameSetID frame_set);
  void SetCustomStateName(FrameSetID frame_set, const NanoTrellis::UnicodeString& name);
  void AddRemoteSlice(FrameSetID frame_set, SliceID slice);
  void RemoveRemoteSlice(FrameSetID frame_set, SliceID slice);
  void ReplaceState(FrameSetID frame_set, const RolloverState& state);
  void RemoveStateAt(size_t index);  // the state before it becomes the active one if this one was
  void RemoveState(FrameSetID frame_set);
  void MoveState(FrameSetID frame_set, size_t before);  // in front of the state at that index, or to the end

  friend bool operator==(const Rollover& a, const Rollover& b) {
    return a.record_.SharesBodyWith(b.record_) || *a.record_ == *b.record_;
  }

 private:
  struct Record {
    FrameSetID active_frame_set = kNoFrameSet;
    std::vector<RolloverState> states;

    friend bool operator==(const Record&, const Record&) = default;
  };

  RolloverState& WriteState(FrameSetID frame_set);

  SharedHandle<Record> record_;
};

}  // namespace Vireo
