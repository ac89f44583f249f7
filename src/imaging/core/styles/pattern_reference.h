// How descriptors of effects and fills refer to a pattern: by its name and its identifier, without its pixels.
#pragma once

#include "foundation/values/value.h"
#include "imaging/pixels/patterns/pattern.h"

Value WritePatternReference(const Tamarind::VDPattern& pattern);
// An empty pattern. A value of the wrong type fails an assertion.
Tamarind::VDPattern ReadPatternReference(const Value& value);
