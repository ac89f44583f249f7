#pragma once

#include <cstdint>

struct ImageSize {
  int32_t width = 0;
  int32_t height = 0;

  friend bool operator==(const ImageSize&, const ImageSize&) = default;
};

// Percentages of the two sides.
struct ImageScale {
  double width = 100;
  double height = 100;

  friend bool operator==(const ImageScale&, const ImageScale&) = default;
};

// Sides are rounded, and have at least one pixel.
ImageSize ScaleSize(ImageSize size, ImageScale scale);

// What leads from one size to the other. It is the same for both sides wherever that is possible: what rounding did to
// a small picture would pull a large one out of shape.
ImageScale FindScale(ImageSize original, ImageSize scaled);
