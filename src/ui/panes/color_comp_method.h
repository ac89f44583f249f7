#pragma once

#include <cstdint>

// For which screen a preview shows its colours. Preferences hold these numbers.
enum class ColorCompMethod : int32_t { kNone = 0, kWindows = 1, kMacintosh = 2, kDocumentProfile = 3 };

inline constexpr int kColorCompMethodCount = 4;
