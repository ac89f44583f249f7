/* The whole of the editor's plug-in interface. Plain C. */
#ifndef TRIMWELL_API_HOST_INTERFACE_H
#define TRIMWELL_API_HOST_INTERFACE_H

#include "api/action_control_suite.h"
#include "api/animation_suite.h"
#include "api/color_space_suite.h"
#include "api/descriptor_suite.h"
#include "api/entry_point.h"
#include "api/export_keys.h"
#include "api/handle_suite.h"
#include "api/kvx_basic.h"
#include "api/kvx_dialog.h"
#include "api/kvx_drawer.h"
#include "api/kvx_image.h"
#include "api/kvx_item.h"
#include "api/kvx_list.h"
#include "api/list_suite.h"

#endif
