#pragma once

#include "foundation/strong_id.h"

// A slice, for as long as its document lives. Automatic slices get new IDs whenever they are made anew.
using SliceID = StrongId<struct SliceIDTag>;
inline constexpr SliceID kNoSlice{-1};
inline constexpr SliceID kNullSlice{0};  // the slice behind all others, which stands for the whole image

// Slices of one group are optimised alike.
using SliceGroupID = StrongId<struct SliceGroupIDTag>;
inline constexpr SliceGroupID kDefaultSliceGroup{0};  // of all automatic slices; its settings are the document's
