// The loops that the colour spaces share: each maps the colours of a tile to those of another of the same size, which
// may be the tile itself. Masks are left alone.
#pragma once

#include <algorithm>
#include <array>

#include "imaging/pixels/adjustments/adjustment_tables.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/conversion/planar_pixels.h"
#include "imaging/suites/shared_tables.h"

namespace Tamarind {

template <size_t kChannels>
using PixelOf = std::array<uint8_t, kChannels>;

// So many planes of a tile, for reading or for writing as the tile is.
template <size_t kCount, class Tile>
auto PlanesOf(Tile& tile, int first = 0) {
  std::array<decltype(tile.GetPlane(0)), kCount> planes;
  for (size_t i = 0; i < kCount; ++i) planes[i] = tile.GetPlane(first + int(i));
  return planes;
}

// The same at a pixel, counted from the top-left one.
template <size_t kCount, class Tile>
auto PlanesAt(Tile& tile, int32_t column, int32_t row) {
  auto planes = PlanesOf<kCount>(tile);
  for (auto& plane : planes) plane += row * tile.GetRowBytes() + column;
  return planes;
}

template <size_t kChannels>
void FillOpaque(ImageTile& tile, const PixelOf<kChannels>& color) {
  for (size_t i = 0; i < kChannels; ++i) tile.FillChannel(color[i], int(i));
  tile.SetMaskOpaque();
}

// `map` makes a pixel of a pixel, row by row from the top left.
template <size_t kChannels, class Map>
void MapPixels(const ImageTile& source, ImageTile& destination, const Map& map) {
  MapPlanarPixels(PlanesOf<kChannels>(source), PlanesOf<kChannels>(destination), source.GetHeight(), source.GetWidth(),
                  source.GetRowBytes(), destination.GetRowBytes(), map);
}

inline constexpr int32_t kRampStepsPerLevel = 16;

// `position_of` tells where on the ramps a pixel lies, from 0 to 255 * kRampStepsPerLevel.
template <size_t kChannels, class PositionOf>
void MapThroughRamps(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps, bool dither,
                     const PositionOf& position_of) {
  const GRect bounds = destination.GetBounds();
  int32_t x = bounds.left, y = bounds.top;
  MapPixels<kChannels>(source, destination, [&, channels = ramps.channels](PixelOf<kChannels> pixel) {
    int32_t position = position_of(pixel);
    if (dither) {
      position = std::max(0, position + (NoiseAt(uint32_t(x), uint32_t(y)) & 31) - 16);
      if (++x == bounds.right) x = bounds.left, ++y;
    }
    for (size_t i = 0; i < kChannels; ++i) pixel[i] = uint8_t(std::min((channels[i][position] + 128) >> 8, 255));
    return pixel;
  });
}

// Where the first three samples lie on the ramps, taken as red, green and blue.
template <size_t kChannels>
int32_t RampPositionOfRGB(const PixelOf<kChannels>& pixel) {
  return (4915 * pixel[0] + 9667 * pixel[1] + 1802 * pixel[2] + 512) >> 10;
}

// The middle between the largest and the smallest of the first three samples.
template <size_t kChannels>
size_t LightnessOfRGB(const PixelOf<kChannels>& pixel) {
  return size_t(std::max({pixel[0], pixel[1], pixel[2]}) + std::min({pixel[0], pixel[1], pixel[2]})) / 2;
}

void CopyPlane(const ImageTile& source, ImageTile& destination, int channel);
void CopyColors(const ImageTile& source, ImageTile& destination);

void MapHues(const ImageTile& source, ImageTile& destination, const HueSaturationTables& tables,
             ConversionSuite::ExactHueLoop& loop);

// Mixes three channels, or four inks.
void MixColors(const ImageTile& source, ImageTile& destination, const MixerWeights& weights);

}  // namespace Tamarind
