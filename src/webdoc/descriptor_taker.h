#pragma once

#include "foundation/regions/grect.h"
#include "foundation/values/descriptor.h"

// Takes the keys that a reader knows out of a descriptor. What is left belongs to other programs, or newer versions of
// this one, and is stored again as it was. Every key may be missing: its field then stays as it is.
class DescriptorTaker {
 public:
  explicit DescriptorTaker(const ValueDictionary& descriptor) : rest_(descriptor) {}

  const ValueDictionary& GetRest() const { return rest_; }

  template <class Field>
  bool Take(Atom key, Field& field) {
    return ReadDescriptorKey(rest_, key, field) && RemoveDescriptorKey(rest_, key);
  }
  bool Take(Atom key, GRect& field) { return Take(key, field, GetDescriptorRect); }
  bool Take(Atom key, ValueDictionary& field) { return Take(key, field, GetDescriptorObject); }
  bool Take(Atom key, ValueList& field) { return Take(key, field, GetDescriptorList); }

  template <class Enum>
  bool Take(Atom key, Enum& field, const EnumCodeTable& table) {
    return Take(key, field, [&](const ValueDictionary& descriptor, Atom stored_key) {
      return Enum(GetDescriptorEnumCode(descriptor, stored_key, table));
    });
  }

 private:
  template <class Field, class Getter>
  bool Take(Atom key, Field& field, const Getter& get) {
    if (!DescriptorHasKey(rest_, key)) return false;
    field = get(rest_, key);
    return RemoveDescriptorKey(rest_, key);
  }

  ValueDictionary rest_;
};
