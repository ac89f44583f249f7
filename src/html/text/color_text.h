#pragma once

#include <string>

#include "foundation/values/native_quad.h"

std::u16string ByteToHex(uint8_t byte);       // "0A"
std::u16string ColorToHex(NativeQuad color);  // "FF8000": red, green and blue

// "#FF8000", as attributes and style sheets have it.
std::u16string MakeColorText(NativeQuad color);
