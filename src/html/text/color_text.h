#pragma once

#include <string>

#include "foundation/values/native_quad.h"

std::u16string ColorToHex(NativeQuad color);     // "FF8000": red, green, blue
std::u16string MakeColorText(NativeQuad color);  // "#FF8000", as attributes and style sheets have it
