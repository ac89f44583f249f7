#pragma once

#include <optional>

#include "foundation/values/native_quad.h"

// The colour that the eyedropper picked last, which the swatch shows and the colour table and popups offer.
inline constexpr char kEyedropperColorKey[] = "ForegroundColor";  // the preference
NativeQuad GetEyedropperColor();

// Picks a colour in a picture. Where the selected slices aren't, their colour table has nothing to mark.
void PickEyedropperColor(NativeQuad color, bool in_selection);
bool IsEyedropperColorOfSelection();

void PublishColor(std::optional<NativeQuad> color);  // as the one under the pointer, for the info line
