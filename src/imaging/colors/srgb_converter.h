#pragma once

#include "imaging/core/pixels/image_tile_array.h"
#include "platform/colors/color_engine.h"

class LProgressScope;

inline constexpr char kConvertToSRGBKey[] = "shouldConvertTosRGB/convertTosRGB";  // the preference

// Whether the user wants pictures for the web in sRGB, whatever the document's colours are.
bool IsConvertToSRGBOn();

// Converts the colours of an RGB picture; its transparency stays.
void ConvertToSRGB(Tamarind::ImageTileArray& pixels, const platform::SRGBTransform& transform,
                   LProgressScope* progress = nullptr);
