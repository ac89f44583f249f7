/*
 * Hands out slice and group IDs that no slice in a registered list has. Lists enter themselves by
 * address, and each request collects the IDs in use from all of them and tries candidates until
 * one is unused. One mutex guards the set of lists and both sequences; the public functions take
 * it themselves, so they must not call each other while holding it.
 */
#include "webdoc/slices/slice_id_registry.h"

#include <cstdint>
#include <mutex>

#include "webdoc/id_sequence.h"
#include "webdoc/slices/slice_list.h"

namespace {

struct Registry {
  std::mutex mutex;
  std::unordered_set<const Vireo::SliceListRecord*> lists;
  IDSequence slice_ids;
  IDSequence group_ids;
};

Registry& GetRegistry() {
  static Registry& registry = *new Registry;  // outlives every list, also those of other globals
  return registry;
}

// The caller must hold the registry's mutex, as this walks the set of lists. The member pointer
// chooses between slice and group IDs.
template <class ID>
std::unordered_set<ID> CollectIDs(const Registry& registry, ID (Vireo::Slice::*get_id)() const) {
  std::unordered_set<ID> used;
  for (const Vireo::SliceListRecord* list : registry.lists)
    for (const Vireo::Slice& slice : list->slices) used.insert((slice.*get_id)());
  return used;
}

}  // namespace

namespace Vireo {

void RegisterSliceList(const SliceListRecord& list) {
  std::lock_guard lock(GetRegistry().mutex);
  GetRegistry().lists.insert(&list);
}

void UnregisterSliceList(const SliceListRecord& list) noexcept {
  std::lock_guard lock(GetRegistry().mutex);
  GetRegistry().lists.erase(&list);
}

}  // namespace Vireo

SliceIDSource::SliceIDSource() {
  std::lock_guard lock(GetRegistry().mutex);
  used_ = CollectIDs(GetRegistry(), &Vireo::Slice::GetSliceID);
  // The null slice's ID is reserved even if no list holds it at the moment.
  used_.insert(kNullSlice);
}

SliceID SliceIDSource::Next() {
  std::lock_guard lock(GetRegistry().mutex);
  SliceID id;
  // Inserting fails for a known ID, so this both tests the candidate and keeps this source from
  // giving it out twice.
  do id = SliceID(GetRegistry().slice_ids.Next());
  while (!used_.insert(id).second);
  return id;
}

SliceID NewSliceID() { return SliceIDSource().Next(); }

bool IsSliceIDInUse(SliceID id) {
  std::lock_guard lock(GetRegistry().mutex);
  return CollectIDs(GetRegistry(), &Vireo::Slice::GetSliceID).contains(id);
}

SliceGroupID NewCountedSliceGroupID() {
  std::lock_guard lock(GetRegistry().mutex);
  const auto used = CollectIDs(GetRegistry(), &Vireo::Slice::GetGroupID);
  // With groups 1, 2 and 4 in use the result is 3. The number isn't reserved: until a registered
  // slice carries it, another call returns it again.
  int32_t number = 1;
  while (used.contains(SliceGroupID(number))) ++number;
  return SliceGroupID(number);
}

SliceGroupID NewSliceGroupID() {
  // Low numbers are left to groups that are counted.
  constexpr int32_t kFirstRandomGroup = 100001;
  std::lock_guard lock(GetRegistry().mutex);
  auto used = CollectIDs(GetRegistry(), &Vireo::Slice::GetGroupID);
  SliceGroupID id;
  do {
    int32_t number = GetRegistry().group_ids.Next();
    // Lifts low numbers above the counted range: 5 becomes 100006.
    id = SliceGroupID(number < kFirstRandomGroup ? number + kFirstRandomGroup : number);
  } while (used.contains(id));
  return id;
}
