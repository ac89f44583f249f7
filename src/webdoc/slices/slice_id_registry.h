#pragma once

#include <unordered_set>

#include "target_settings/slice_id.h"

namespace Vireo {

struct SliceListRecord;

// Every list of slices that lives, in any document or copy: new IDs must differ from theirs. Lists may come and go on
// any thread, but are only edited on the one where IDs are drawn.
void RegisterSliceList(const SliceListRecord& list);
void UnregisterSliceList(const SliceListRecord& list) noexcept;

}  // namespace Vireo

// Draws IDs that no slice has. It looks at the lists once, when it is made, so that many IDs cost little.
class SliceIDSource {
 public:
  SliceIDSource();
  SliceID Next();

 private:
  std::unordered_set<SliceID> used_;
};

SliceID NewSliceID();
bool IsSliceIDInUse(SliceID id);

SliceGroupID NewSliceGroupID();         // a high one, at random
SliceGroupID NewCountedSliceGroupID();  // the lowest from 1 on that is free
