// The pointer's shapes by number: our own, and the dialog manager's (kKVXCursor…).
#pragma once

#include <cstdint>

#include "api/kvx_image.h"

namespace CursorID {

inline constexpr int32_t kZoomIn = 2006;
inline constexpr int32_t kZoomOut = 2007;
inline constexpr int32_t kZoomLimit = 2008;
inline constexpr int32_t kEyedropper = 2017;
inline constexpr int32_t kSliceSelect = 2125;

}  // namespace CursorID

// Null for a number that has none. The cursor stays the dialog manager's, whose suites must be held.
KVXCursorHandle GetCursorForID(int32_t id);
