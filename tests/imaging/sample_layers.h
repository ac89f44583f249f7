// Layers and pixels for tests of images.
#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/scratch_tile.h"

using Pixel = std::array<int, 4>;  // red, green, blue, alpha

inline constexpr Pixel kWhite{255, 255, 255, 255}, kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255};
// Equals what PixelAt gives for a point outside the pixels, so it can be expected there.
inline constexpr Pixel kNothing{255, 255, 255, 0};

inline Tamarind::ImageTileArray MakePixels(const GRect& bounds, const Pixel& pixel) {
  // The opacity is set here and the grey of 0 is only a start, since the loop replaces the three
  // colour channels.
  Tamarind::ImageTileArray pixels(bounds, Tamarind::RGBColorSpace::Instance(), 0, uint8_t(pixel[3]), true);
  for (int channel = 0; channel < 3; ++channel)
    pixels.SetChannel(Tamarind::Channel(bounds, uint8_t(pixel[size_t(channel)])), channel);
  return pixels;
}

inline std::unique_ptr<Tamarind::PixelLayer> MakeLayer(const GRect& bounds, const Pixel& pixel) {
  return std::make_unique<Tamarind::PixelLayer>(MakePixels(bounds, pixel));
}

inline Pixel PixelAt(const Tamarind::ImageTileArray& pixels, GPoint point) {
  Pixel pixel;
  // Channel 3 is the opacity. Beyond the bounds the colours read as 255 and the opacity as 0, so a
  // point outside is no error.
  for (int channel = 0; channel < 4; ++channel)
    pixel[size_t(channel)] =
        pixels.GetChannel(channel).GetPixel(point, Tamarind::EdgeMode::kDefault, channel < 3 ? 255 : 0);
  return pixel;
}
