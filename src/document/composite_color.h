#pragma once

#include "foundation/values/native_quad.h"
#include "framework/core/properties/property_scope.h"

// The colour under the pointer. Panes and tools store it as a property, and the info line follows that. It is always
// among the global properties: the default scope is another one while a channel dialog runs.
struct CompositeColorSample {
  bool valid = false;  // false when there is no colour under the pointer
  NativeQuad color;

  static Atom GetKey() { return "CompositeColor"; }

  void Store(PropertyScope& scope = GetGlobalProperties(), Atom key = GetKey()) const;
  // Not valid when the property is missing or holds something else.
  static CompositeColorSample Load(const PropertyScope& scope = GetGlobalProperties(), Atom key = GetKey());

  friend bool operator==(const CompositeColorSample&, const CompositeColorSample&) = default;
};
