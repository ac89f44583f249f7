#pragma once

#include <concepts>

#include "target_settings/target_settings.h"

// Questions about settings whose answer depends on what their format makes use of.

// The settings without what the format makes no use of: two records that give the same file become equal, so that
// caches can be ordered by them. A palette known by name becomes the palette itself.
TargetSettings ReduceToFormat(const TargetSettings& settings);

// Whether a user sees the same choices: of the same format, and equal in all that it uses but the palette and its
// edits.
bool TargetSettingsEqualForFormat(const TargetSettings& a, const TargetSettings& b);
bool TargetSettingsAndTablesEqualForFormat(const TargetSettings& a, const TargetSettings& b);  // in those too

// The one number that says how strongly a picture is compressed: the quality of a JPEG, else the lossiness.
auto& GetCompression(std::derived_from<TargetSettingsFields> auto& settings) {
  return settings.file_format == FileFormat::kJPEG ? settings.quality : settings.lossy;
}

bool IsIndexed(const TargetSettings& settings);  // its pixels are entries of a palette
bool IsIndexedFormatCode(FileFormat format);     // of any code
bool HasOwnPalette(FileFormat format);           // one that the user may choose and edit
bool HasSettings(FileFormat format);             // it is built in or was added, and so has capabilities and defaults
bool IsFixedPaletteAlgorithm(ReductionAlgorithm algorithm);  // a palette that isn't made for the picture

bool AllowsLossyCompression(const TargetSettings& settings);
bool UsesLossyGIF(const TargetSettings& settings);
bool UsesTransparencyDither(const TargetSettings& settings);
DitherAlgorithm GetSupportedTransparencyDither(const TargetSettings& settings);
bool EmbedsICCProfile(const TargetSettings& settings);

// These look only at the zones that the format uses.
bool UsesZoneChannel(const TargetSettings& settings, int32_t channel_id);
bool HasZoneWithoutChannel(const TargetSettings& settings);
