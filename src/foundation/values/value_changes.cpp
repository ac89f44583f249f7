/*
 * Carries an edit from one dictionary over to another: keys that the edit dropped go, entries that
 * it changed are set, and the rest of `own` stays.
 */
#include "foundation/values/value_changes.h"

#include "foundation/values/descriptor_keys.h"

namespace {

bool IsGroup(const Value& value) {
  return value.GetType() == ValueType::kDictionary && GetDescriptorClass(value.GetDictionary()) == Atom("null");
}

}  // namespace

ValueDictionary WithChanges(ValueDictionary own, const ValueDictionary& before, const ValueDictionary& after) {
  for (const auto& [key, value] : before)
    if (!after.Contains(key)) own.Remove(key);
  for (const auto& [key, value] : after) {
    const Value &old = before.Get(key), &kept = own.Get(key);
    if (value == old) continue;
    // With no old group, the empty dictionary makes each entry of the new one that isn't void
    // count as changed.
    const ValueDictionary old_group = IsGroup(old) ? old.GetDictionary() : ValueDictionary();
    const bool are_groups = IsGroup(value) && IsGroup(kept);
    own.Set(key, are_groups ? WithChanges(kept.GetDictionary(), old_group, value.GetDictionary()) : value);
  }
  return own;
}
