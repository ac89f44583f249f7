#pragma once

#include <string_view>

#include "foundation/values/uuid.h"

// A new identifier (version 1), later in time than all that this run made before. May be called on any thread.
UUID NewTimeBasedUuid();

// The identifier (version 3) that belongs to a name within a namespace: always the same one.
UUID NewNameBasedUuid(const UUID& name_space, std::string_view name);
