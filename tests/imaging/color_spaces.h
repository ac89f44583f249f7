// The colour spaces, and pixels of them, for tests.
#pragma once

#include <random>
#include <vector>

#include "imaging/colors/cmyk_color_space.h"
#include "imaging/colors/lab_color_space.h"
#include "imaging/colors/multichannel_color_space.h"
#include "imaging/pixels/tiles/image_tile.h"

// These functions hand out shared instances as pointers to the base class; callers don't own them.
inline const Tamarind::ColorSpace* RGBSpace() { return Tamarind::RGBColorSpace::Instance(); }
inline const Tamarind::ColorSpace* GraySpace() { return Tamarind::GrayColorSpace::Instance(); }
inline const Tamarind::ColorSpace* CMYKSpace() { return Tamarind::CMYKColorSpace::Instance(); }
inline const Tamarind::ColorSpace* LabSpace() { return Tamarind::LabColorSpace::Instance(); }
inline const Tamarind::ColorSpace* MultichannelSpace() { return MultichannelColorSpace::Instance(); }
// std::array can deduce its type because the five functions return the same pointer type.
inline auto AllSpaces() { return std::array{RGBSpace(), GraySpace(), CMYKSpace(), LabSpace(), MultichannelSpace()}; }

using Samples = std::vector<int>;

// The colour planes one behind the other.
inline Samples SamplesOf(const Tamarind::ImageTile& tile) {
  // Counting starts at channel 0, so the mask, which FillWithNoise does fill, isn't among the
  // samples.
  Samples samples;
  for (int channel = 0; channel < tile.GetChannelCount(); ++channel) {
    for (int32_t y = 0; y < tile.GetHeight(); ++y) {
      // Rows may be longer than the tile is wide, so GetRowBytes finds the start and just the
      // width is copied.
      const uint8_t* row = tile.GetPlane(channel) + y * tile.GetRowBytes();
      samples.insert(samples.end(), row, row + tile.GetWidth());
    }
  }
  return samples;
}

class SamplePixel : public Tamarind::PixelImageTile {
 public:
  SamplePixel(const Tamarind::ColorSpace* space, const Samples& samples) : PixelImageTile(space, true) {
    // Fewer samples than channels make at() throw, and surplus ones are ignored. The cast keeps
    // the lower eight bits, so 256 would become 0.
    for (int i = 0; i < GetChannelCount(); ++i) *GetPlane(i) = uint8_t(samples.at(size_t(i)));
  }
};

// For a tile with a mask and rows without gaps.
inline void FillWithNoise(Tamarind::ImageTile& tile, std::mt19937& random) {
  // The generator is taken by reference and moves on, so tiles filled in turn continue one
  // sequence, and the same seed and order repeat it.
  for (int channel = Tamarind::kAlphaChannel; channel < tile.GetChannelCount(); ++channel)
    std::generate_n(tile.GetPlane(channel), tile.GetBounds().Area(), [&] { return uint8_t(random()); });
}
