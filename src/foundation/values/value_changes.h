#pragma once

#include "foundation/values/value.h"

// `own` with what differs between `before` and `after`, entry by entry, also in dictionaries within it. An object of a
// class, such as a colour, is one value.
ValueDictionary WithChanges(ValueDictionary own, const ValueDictionary& before, const ValueDictionary& after);
