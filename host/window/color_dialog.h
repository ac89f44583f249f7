#pragma once

#include "api/kvx_basic.h"

namespace window {

// A procedure of the basic suite. It always shows Qt's own dialog, since a desktop's may lack the custom colours.
bool ChooseColor(const char* prompt, KVXColor* color, KVXColor* custom);

}  // namespace window
