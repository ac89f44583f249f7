/*
 * Walks nested slice lists depth first, without recursion, on a stack of levels that each hold a
 * slice vector and an index. Step moves by one slice whatever the mask says, and Next repeats it
 * until a slice matches or the stack is empty. A skipped owner is therefore still entered.
 */
#include "webdoc/slices/slice_iterator.h"

#include "foundation/exceptions.h"

using Vireo::Slice;
using Vireo::SliceList;

namespace {

bool Matches(const Slice& slice, uint32_t mask) {
  if ((mask & SliceMask::kNotNull) && slice.IsNull()) return false;
  // Drops the kNotNull bit, so that the comparisons with kEvery and kNotSets hold with or without
  // it.
  mask &= SliceMask::kEvery;
  if (mask == SliceMask::kEvery) return true;
  // Sets are judged by kSets alone, never by origin. A table passes by kTables or, failing that,
  // by its origin like any other slice.
  if (slice.GetType() == ESliceType::kSet) return mask & SliceMask::kSets;
  if (slice.GetType() == ESliceType::kTable && (mask & SliceMask::kTables)) return true;
  if (mask == SliceMask::kNotSets) return true;
  switch (slice.GetOrigin()) {
    case ESliceOrigin::kUser:
      return mask & SliceMask::kUser;
    case ESliceOrigin::kAutomatic:
      return mask & SliceMask::kAutomatic;
    case ESliceOrigin::kLayer:
      return mask & SliceMask::kLayer;
  }
  return false;
}

bool GoesInto(const Slice& slice, SliceDepth depth) {
  return depth == SliceDepth::kAll || (depth == SliceDepth::kSets && slice.GetType() == ESliceType::kSet);
}

}  // namespace

SliceIterator::SliceIterator(const SliceList& list, SliceDepth depth, uint32_t mask)
    : list_(list), depth_(depth), mask_(mask) {}

bool SliceIterator::Next() {
  do Step();
  while (!levels_.empty() && !Matches(Current(), mask_));
  return !levels_.empty();
}

const Slice& SliceIterator::Current() const {
  NanoTrellis::Require(!levels_.empty());
  return (*levels_.back().slices)[levels_.back().index];
}

void SliceIterator::Step() {
  // An empty stack means both "not begun" and "finished"; the flag keeps a finished walk from
  // starting over.
  if (!started_) {
    started_ = true;
    levels_.push_back({&list_.GetSlices(), 0});
  } else if (levels_.empty()) {
    return;
  } else if (const SliceList* nested = Current().FindNestedList();
             nested && !nested->GetSlices().empty() && GoesInto(Current(), depth_)) {
    levels_.push_back({&nested->GetSlices(), 0});
  } else {
    ++levels_.back().index;
  }
  // When a level is used up, the walk moves past its owner one level up. That owner may have been
  // the last there too, hence the loop, which also ends a walk over an empty list.
  while (!levels_.empty() && levels_.back().index == levels_.back().slices->size()) {
    levels_.pop_back();
    if (!levels_.empty()) ++levels_.back().index;
  }
}

bool NestedListIterator::Next() {
  while (owners_.Next())
    if (owners_.Current().FindNestedList()) return true;
  return false;
}
