/*
 * Computes the picture that the benchmarks work on, 1024 by 1024 opaque pixels of ramps with
 * noise. The noise starts from a fixed number, so every call gives the same pixels and figures of
 * different runs can be compared.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/image_tile_array.h"

inline constexpr int32_t kPhotoSide = 1024;
inline constexpr GRect kPhotoRect{0, 0, kPhotoSide, kPhotoSide};

// A soft picture with some noise, as photographs are. What the loops do depends on their pixels.
inline Tamarind::ImageTileArray MakePhoto() {
  std::vector<NativeQuad> pixels(size_t(kPhotoRect.Area()));
  uint32_t noise = 1;
  const auto draw = [&](int32_t value) {
    // A linear congruential generator, modulo 2^32 by overflow. Its top three bits are the most
    // random; they give 0 to 7, less 4 is -4 to 3, hence the clamp.
    noise = noise * 1664525 + 1013904223;
    return uint8_t(std::clamp<int32_t>(value + int32_t(noise >> 29) - 4, 0, 255));
  };
  for (int32_t y = 0; y < kPhotoSide; ++y) {
    // Braces evaluate their items from left to right, so the order of the draws is fixed.
    for (int32_t x = 0; x < kPhotoSide; ++x)
      pixels[size_t(y * kPhotoSide + x)] = {draw(x / 4), draw(y / 4), draw((x + y) / 16 + (x / 200 + y / 150) % 3 * 40),
                                            255};
  }
  Tamarind::ImageTileArray photo(kPhotoRect, Tamarind::RGBColorSpace::Instance(), 255, 255, false);
  photo.WriteInterleaved(kPhotoRect, pixels.data(), kPhotoSide * ptrdiff_t{sizeof(NativeQuad)});
  return photo;
}

// The same, seen through a mask that is soft everywhere.
inline Tamarind::ImageTileArray MakeTranslucentPhoto() {
  const Tamarind::ImageTileArray photo = MakePhoto();
  Tamarind::ImageTileArray translucent(kPhotoRect, photo.GetColorSpace(), 0, 0, true);
  for (int i = 0; i < photo.GetChannelCount(); ++i) translucent.SetChannel(photo.GetChannel(i), i);
  // The third plane reaches at most 127 + 80 + 3 = 210, so no pixel is fully opaque.
  translucent.SetChannel(photo.GetChannel(2), Tamarind::kAlphaChannel);
  return translucent;
}
