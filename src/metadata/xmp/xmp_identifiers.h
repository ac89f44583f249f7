#pragma once

#include <string>

#include "foundation/values/uuid_generator.h"

// Each call makes a new identifier.
inline std::string NewDocumentID() { return "orvane:docid:vandel:" + UUIDToString(NewTimeBasedUuid()); }
inline std::string NewInstanceID() { return "uuid:" + UUIDToString(NewTimeBasedUuid()); }
