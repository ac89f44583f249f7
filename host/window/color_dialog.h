#pragma once

#include "api/kvx_basic.h"

namespace window {

// Of the basic suite: always Qt's own colour dialog, since a desktop's may know nothing of the custom colours.
bool ChooseColor(const char* prompt, KVXColor* color, KVXColor* custom);

}  // namespace window
