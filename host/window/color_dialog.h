#pragma once

#include "api/kvx_basic.h"

namespace window {

// Of the basic suite: the desktop's colour dialog, or else Qt's.
bool ChooseColor(const char* prompt, KVXColor* color, KVXColor* custom);

}  // namespace window
