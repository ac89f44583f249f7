// Sharpens a picture by moving each colour away from its blurred value.
#pragma once

#include <array>
#include <cstdint>

#include "imaging/pixels/tiles/image_tile_array.h"

inline constexpr float kDefaultUnsharpRadius = 1;
inline constexpr int32_t kDefaultUnsharpAmount = 50;
inline constexpr int32_t kDefaultUnsharpThreshold = 0;

// What lies outside its range counts as the nearest value inside.
struct UnsharpMaskOptions {
  float radius = kDefaultUnsharpRadius;          // the blur's standard deviation, 0.1 to 250 pixels
  int32_t amount = kDefaultUnsharpAmount;        // 1 to 500 percent of the difference
  int32_t threshold = kDefaultUnsharpThreshold;  // 0 to 255 levels that every change is smaller by
};

// What to take from a pixel whose blurred value is higher by the index less 255.
using UnsharpTable = std::array<int32_t, 511>;
UnsharpTable MakeUnsharpTable(int32_t amount, int32_t threshold);

// A copy of the picture, sharpened inside `rect`. Opacity stays. Invisible pixels take the colour of visible ones
// nearby first, also outside `rect`, so that colours which nobody sees leave no seam at the edge of a shape.
Tamarind::ImageTileArray UnsharpMask(const Tamarind::ImageTileArray& source, const UnsharpMaskOptions& settings,
                                     const GRect& rect, LProgressScope* progress = nullptr);
