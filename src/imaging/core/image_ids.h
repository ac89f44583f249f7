// Identifiers of layers, frames and frame sets.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <random>

#include "foundation/strong_id.h"
#include "foundation/tick_clock.h"

using LayerID = StrongId<struct LayerIDTag>;
using FrameID = StrongId<struct FrameIDTag>;
using FrameSetID = StrongId<struct FrameSetIDTag>;

inline constexpr LayerID kNoLayer{-1};
inline constexpr FrameID kNoFrame{-1};
inline constexpr FrameSetID kDocumentFrameSet{0};  // the document's own animation
inline constexpr FrameSetID kCurrentFrameSet{-1};  // stands for whichever set is current

// A number that wasn't given before: the clock's, or the next one when several are wanted within a tick.
inline uint64_t NextIDSeed() {
  static std::atomic<uint64_t> last = 0;
  uint64_t before = last, next;
  do next = std::max(before + 1, GetTicks());
  while (!last.compare_exchange_weak(before, next));
  return next;
}

// An identifier from 1 to 2147483646 for which `is_taken` answers false. None is given twice in a run, so that
// nobody takes a new layer for one that is gone, or for another image's.
template <class ID, class IsTaken>
ID NewRandomID(const IsTaken& is_taken) {
  ID id;
  do id = ID(int32_t(std::minstd_rand0(uint32_t(NextIDSeed()))()));
  while (is_taken(id));
  return id;
}
