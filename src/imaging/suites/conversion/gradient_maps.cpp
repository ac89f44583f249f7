/*
 * Colours pixels by their lightness: a pixel is reduced to an index from 0 to 4096, and each
 * destination plane takes the entry of its own ramp at that index. The four public functions
 * differ in their numbers of planes and share GradientMap, which works pixel by pixel and can
 * shift the index by noise.
 */
#include <algorithm>
#include <utility>

#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/conversion/planar_pixels.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/sample_math.h"

namespace ConversionSuite {
namespace {

// The last valid index, so a ramp needs 4097 entries.
constexpr int32_t kRampEnd = 4096;

template <class Sample, size_t kIn>
int32_t RampIndex(const std::array<Sample, kIn>& p) {
  constexpr bool kIsByte = sizeof(Sample) == 1;
  if constexpr (kIn == 1) {
    // A white byte comes to 255 * 16 = 4080, whereas a 16-bit 32768 reaches (32768 + 4) >> 3 =
    // 4096.
    return kIsByte ? p[0] * 16 : (p[0] + 4) >> 3;
  } else {
    // The weights for bytes are stretched so that white comes to the ramp's end.
    const int32_t index = kIsByte ? (4934 * p[0] + 9705 * p[1] + 1809 * p[2] + 512) >> 10
                                  : (4915 * p[0] + 9667 * p[1] + 1802 * p[2] + 65536) >> 17;
    // A fourth sample scales the index down, so a pixel with 0 there takes the start of the ramps.
    if (kIn == 3) return index;
    return kIsByte ? int32_t(Div255R(uint32_t(index) * p.back())) : Mul15(uint32_t(index), p.back());
  }
}

// `column` lives outside the lambda and counts its calls, so this relies on MapPlanarPixels going
// through a row's pixels in order.
template <class Sample, size_t kIn, size_t kOut>
void GradientMap(std::array<const Sample*, kIn> in, std::array<Sample*, kOut> out,
                 std::array<const uint16_t*, kOut> ramps, int32_t rows, int32_t columns, ptrdiff_t in_row_bytes,
                 ptrdiff_t out_row_bytes, bool dither) {
  NoiseReader noise;
  size_t column = 0;
  MapPlanarPixels(in, out, rows, columns, in_row_bytes, out_row_bytes, [&](const std::array<Sample, kIn>& pixel) {
    // The noise shifts the index by -16 to 15, about one grey level of a byte. The clamp keeps the
    // sum within the ramp.
    const int32_t index = std::clamp(RampIndex(pixel) + (dither ? (noise[column] & 31) - 16 : 0), 0, kRampEnd);
    // At a row's end the noise moves on by the row's length and the count restarts at 0. This
    // happens without dithering too.
    if (++column == size_t(columns)) {
      noise.Advance(std::exchange(column, 0));
      noise.WrapBeyondEnd();
    }
    std::array<Sample, kOut> results;
    for (size_t k = 0; k < kOut; ++k) {
      // Ramp entries are byte levels times 256, up to 65280. That gives 255 for bytes and 65280 *
      // 128 / 255 = 32768 for 16 bits.
      results[k] = Sample(sizeof(Sample) == 1 ? (ramps[k][index] + 128) >> 8 : ramps[k][index] * 128 / 255);
    }
    return results;
  });
  noise.Store();
}

}  // namespace

template <class Sample>
void GradientMapGray(const Sample* gray, Sample* out, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                     ptrdiff_t destination_row_bytes, bool dither, const uint16_t* ramp) {
  // The template arguments are spelled out because they can't be deduced from brace lists.
  GradientMap<Sample, 1, 1>({gray}, {out}, {ramp}, rows, columns, source_row_bytes, destination_row_bytes, dither);
}

template <class Sample>
void GradientMapGrayToRGB(const Sample* gray, Sample* out0, Sample* out1, Sample* out2, int32_t rows, int32_t columns,
                          ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool dither,
                          const uint16_t* ramp0, const uint16_t* ramp1, const uint16_t* ramp2) {
  GradientMap<Sample, 1, 3>({gray}, {out0, out1, out2}, {ramp0, ramp1, ramp2}, rows, columns, source_row_bytes,
                            destination_row_bytes, dither);
}

template <class Sample>
void GradientMapRGB(const Sample* red, const Sample* green, const Sample* blue, Sample* out0, Sample* out1,
                    Sample* out2, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                    ptrdiff_t destination_row_bytes, bool dither, const uint16_t* ramp0, const uint16_t* ramp1,
                    const uint16_t* ramp2) {
  GradientMap<Sample, 3, 3>({red, green, blue}, {out0, out1, out2}, {ramp0, ramp1, ramp2}, rows, columns,
                            source_row_bytes, destination_row_bytes, dither);
}

template <class Sample>
void GradientMapRGBAlpha(const Sample* red, const Sample* green, const Sample* blue, const Sample* alpha, Sample* out0,
                         Sample* out1, Sample* out2, Sample* out3, int32_t rows, int32_t columns,
                         ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool dither,
                         const uint16_t* ramp0, const uint16_t* ramp1, const uint16_t* ramp2, const uint16_t* ramp3) {
  // The fourth plane goes through a ramp of its own as well, rather than being copied.
  GradientMap<Sample, 4, 4>({red, green, blue, alpha}, {out0, out1, out2, out3}, {ramp0, ramp1, ramp2, ramp3}, rows,
                            columns, source_row_bytes, destination_row_bytes, dither);
}

INSTANTIATE_FOR_INTEGERS(GradientMapGray);
INSTANTIATE_FOR_INTEGERS(GradientMapGrayToRGB);
INSTANTIATE_FOR_INTEGERS(GradientMapRGB);
INSTANTIATE_FOR_INTEGERS(GradientMapRGBAlpha);

}  // namespace ConversionSuite
