#pragma once

#include "target_settings/target_settings.h"

class ImageResources;

// The settings that old layered documents keep in two resources: 'mtar' has the choices and the palette with its locks,
// 'mshi' the shifts. A resource that is missing or of another version is passed over, so that the settings may be of no
// format; a damaged one fails.
TargetSettings ReadLegacyResources(const ImageResources& resources);
