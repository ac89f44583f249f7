#pragma once

#include "target_settings/target_settings.h"

// Questions about settings whose answer depends on what their format makes use of.

// Without what the format makes no use of: two records that give the same file become equal, so that caches can be
// ordered by them. A palette known by name becomes the palette itself.
TargetSettings ReduceToFormat(const TargetSettings& settings);

bool IsIndexed(const TargetSettings& settings);              // its pixels are entries of a palette
bool IsFixedPaletteAlgorithm(ReductionAlgorithm algorithm);  // a palette that isn't made for the picture

bool AllowsLossyCompression(const TargetSettings& settings);
bool UsesLossyGIF(const TargetSettings& settings);
bool UsesTransparencyDither(const TargetSettings& settings);
DitherAlgorithm GetSupportedTransparencyDither(const TargetSettings& settings);
bool EmbedsICCProfile(const TargetSettings& settings);
