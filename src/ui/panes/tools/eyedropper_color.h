#pragma once

#include <optional>

#include "foundation/values/native_quad.h"

// The colour that the eyedropper picked last, which the swatch shows and the colour table and popups offer.
inline constexpr char kEyedropperColorKey[] = "ForegroundColor";  // the preference
NativeQuad GetEyedropperColor();

void PublishColor(std::optional<NativeQuad> color);  // as the one under the pointer, for the info line
