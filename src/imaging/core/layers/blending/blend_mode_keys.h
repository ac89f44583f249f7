#pragma once

#include <cstdint>

#include "imaging/suites/blend_mode.h"

struct EnumCodeTable;

// The names of the blend modes in descriptors.
extern const EnumCodeTable kBlendModeCodes;

// A blend mode as layered files and layer records store it.
struct BlendModeKey {
  uint32_t signature = 0;
  uint32_t key = 0;

  friend bool operator==(const BlendModeKey&, const BlendModeKey&) = default;
};

BlendModeKey BlendModeToKey(BlendMode mode);  // the key of the normal mode for modes that can't be stored
BlendMode KeyToBlendMode(BlendModeKey key);   // normal for what is unknown
