#pragma once

#include <cstdint>

#include "foundation/text/four_char_code.h"

// Stands before the key of every block, resource, blend mode and property that the editor itself defines.
inline constexpr uint32_t kEditorSignature = FourCC("7QIM");
