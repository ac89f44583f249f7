// What a session has beyond the usual when the plug-in may show its window.
#pragma once

#include <cstdint>
#include <map>

#include "api/kvx_basic.h"
#include "api/kvx_drawer.h"
#include "platform/colors/color_engine.h"

struct WindowSession {
  const KVXBasicSuite& desktop;
  const KVXDrawerSuite& drawers;

  std::map<int32_t, platform::SRGBTransform> display_transforms = {};  // by kVDDisplay…, made when first needed
};
