#pragma once

#include <string>

#include "foundation/values/native_quad.h"

// "#FF8000": red, green and blue, as attributes and style sheets have it.
std::u16string MakeColorText(NativeQuad color);
