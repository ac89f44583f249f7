// Identifiers of layers, frames and frame sets.
#pragma once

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

// An identifier from 1 to 2147483646 for which `is_taken` answers false.
template <class ID, class IsTaken>
ID NewRandomID(const IsTaken& is_taken) {
  std::minstd_rand0 numbers{uint32_t(GetTicks())};
  ID id;
  do id = ID(int32_t(numbers()));
  while (is_taken(id));
  return id;
}
