#pragma once

#include "api/kvx_basic.h"

namespace window {

// A procedure of the basic suite: the desktop's file dialog, or Qt's own where there is none or the plug-in adds items.
bool ChooseFile(const KVXFileRequest* request, KVXFileChoice* choice);

}  // namespace window
