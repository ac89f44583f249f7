#pragma once

#include <cstdint>
#include <vector>

#include "webdoc/slices/slice_list.h"

// How recordings name slices: by their IDs, and automatic ones by their numbers, below zero. Those get new IDs whenever
// they are cut, but keep their numbers as long as the user's slices stay where they are.
std::vector<int32_t> NameSlices(const std::vector<SliceID>& ids, const Vireo::SliceList& slices);

// Leaves out what isn't there.
std::vector<SliceID> FindNamedSlices(const std::vector<int32_t>& names, const Vireo::SliceList& slices);

// Throws a failure when nothing is left: a recording may name slices of another document.
void RequireSelectedSlices(const std::vector<SliceID>& slices);
