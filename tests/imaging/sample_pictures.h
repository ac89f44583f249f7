/*
 * Makes repeatable random pictures and reads them back as packed four-byte pixels, so that tests
 * can compare whole areas.
 */
#pragma once

#include <random>
#include <vector>

#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/image_tile_array.h"

// A picture whose colours and opacities all differ.
inline Tamarind::ImageTileArray MakePicture(const GRect& bounds, uint32_t seed, bool with_alpha = true) {
  std::mt19937 random(seed);
  std::vector<NativeQuad> pixels(size_t(bounds.Area()));
  for (NativeQuad& pixel : pixels) {
    pixel = NativeQuad::FromNumber(uint32_t(random()));
    // Low opacities become 0 and high ones 255, so the picture has many fully clear and fully
    // opaque pixels beside the partly covered ones from 60 to 200.
    if (pixel.alpha < 60) pixel.alpha = 0;
    if (pixel.alpha > 200) pixel.alpha = 255;
  }
  Tamarind::ImageTileArray picture(bounds, Tamarind::RGBColorSpace::Instance(), 255, 0, with_alpha);
  picture.WriteInterleaved(bounds, pixels.data(), bounds.Width() * 4);
  return picture;
}

inline std::vector<NativeQuad> ReadQuads(const Tamarind::ImageTileArray& picture, const GRect& rect) {
  std::vector<NativeQuad> pixels(size_t(rect.Area()));
  picture.ReadInterleaved(rect, pixels.data(), rect.Width() * 4);
  return pixels;
}
