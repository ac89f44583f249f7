// The photo filter's way through CIE XYZ.
#pragma once

#include <span>

#include "imaging/pixels/colors/color_space.h"
#include "platform/colors/xyz_pixels.h"

namespace Tamarind {

// How three channels become X, Y and Z, and back.
struct XYZConversion {
  void (*forward)(std::span<const platform::BytePixel>, platform::XYZPixel*);
  void (*backward)(std::span<const platform::XYZPixel>, platform::BytePixel*);
};
inline constexpr XYZConversion kSRGBConversion{platform::ConvertSRGBToXYZ, platform::ConvertXYZToSRGB};
inline constexpr XYZConversion kLabConversion{platform::ConvertLabToXYZ, platform::ConvertXYZToLab};

// Multiplies the X, Y and Z of the first three channels. The destination may be the source.
void ScaleXYZ(const ImageTile& source, ImageTile& destination, const XYZFactors& factors,
              const XYZConversion& conversion);

// Gives the first three channels of `filtered`, taken as red, green and blue, the luminosity of those of `original`.
void RestoreLuminosity(const ImageTile& original, ImageTile& filtered);

}  // namespace Tamarind
