/*
 * Takes three planes of a tile through XYZ and back, in runs of at most 256 pixels, so that two
 * fixed buffers do for a tile of any width. One RunFilter serves the whole tile: a run is gathered
 * from the planes, converted, scaled, converted back and spread out again. Giving the result the
 * luminosity of the original is a separate pass, which needs the original still unfiltered.
 */
#include "imaging/pixels/adjustments/photo_filter.h"

#include <algorithm>

#include "imaging/pixels/adjustments/tile_mapping.h"
#include "imaging/suites/blend/color_loops.h"

namespace Tamarind {
namespace {

constexpr int32_t kRunLength = 256;

// The two buffers of a run of pixels on its way.
class RunFilter {
 public:
  RunFilter(const XYZFactors& factors, const XYZConversion& conversion) : factors_(factors), conversion_(conversion) {}

  void Filter(std::array<const uint8_t*, 3> in, std::array<uint8_t*, 3> out, size_t count) {
    for (size_t i = 0; i < count; ++i) bytes_[i] = {0, in[0][i], in[1][i], in[2][i]};
    conversion_.forward(std::span(bytes_).first(count), xyz_.data());
    for (platform::XYZPixel& pixel : std::span(xyz_).first(count)) Scale(pixel);
    conversion_.backward(std::span(xyz_).first(count), bytes_.data());
    for (size_t k = 0; k < out.size(); ++k) {
      // Writing begins only when all three planes of the run have been read, so `out` may be the
      // same memory as `in`.
      for (size_t i = 0; i < count; ++i) out[k][i] = bytes_[i][k + 1];
    }
  }

 private:
  // Saturated colours of Lab lie beyond white already, so the products may not fit.
  void Scale(platform::XYZPixel& pixel) const {
    // A factor of 32768 stands for 1, and 16384 is added to round: 20000 times a factor of 16384
    // gives 10000. Entry 0 of the pixel is left alone.
    for (size_t k = 0; k < factors_.size(); ++k) {
      pixel[k + 1] = uint16_t(std::min<uint32_t>((uint32_t{pixel[k + 1]} * factors_[k] + 16384) >> 15, UINT16_MAX));
    }
  }

  const XYZFactors factors_;
  const XYZConversion conversion_;
  std::array<platform::BytePixel, kRunLength> bytes_;
  std::array<platform::XYZPixel, kRunLength> xyz_;
};

}  // namespace

void ScaleXYZ(const ImageTile& source, ImageTile& destination, const XYZFactors& factors,
              const XYZConversion& conversion) {
  RunFilter filter(factors, conversion);
  for (int32_t y = 0; y < source.GetHeight(); ++y) {
    for (int32_t x = 0; x < source.GetWidth(); x += kRunLength) {
      filter.Filter(PlanesAt<3>(source, x, y), PlanesAt<3>(destination, x, y),
                    size_t(std::min(kRunLength, source.GetWidth() - x)));
    }
  }
}

void RestoreLuminosity(const ImageTile& original, ImageTile& filtered) {
  BlendSuite::Luminosity8(PlanesOf<3>(original), PlanesOf<3>(filtered), original.GetHeight(), original.GetWidth(),
                          original.GetRowBytes(), filtered.GetRowBytes());
}

}  // namespace Tamarind
