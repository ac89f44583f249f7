// The tables that the module hands out. Each is filled in by the file of its name.
#pragma once

#include "api/kvx_basic.h"
#include "api/kvx_dialog.h"
#include "api/kvx_drawer.h"
#include "api/kvx_image.h"
#include "api/kvx_item.h"
#include "api/kvx_list.h"

namespace window {

extern const KVXDialogSuite kDialogSuite;
extern const KVXItemSuite kItemSuite;
extern const KVXListSuite kListSuite;
extern const KVXDrawerSuite kDrawerSuite;
extern const KVXImageSuite kImageSuite;
extern const KVXBasicSuite kBasicSuite;

}  // namespace window
