/*
 * Packs three or four planes into pixels of four samples, and unpacks them again. Each entry point
 * gives ForPixels a small lambda, which gets the pixel's address and the matching sample of each
 * plane. The planes of a call share one row stride, and the pixels have their own. With three
 * planes the first sample of a pixel belongs to none of them: packing sets it to 0 and unpacking
 * skips it.
 */
#include <array>

#include "imaging/suites/instantiate.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/row_loops.h"

namespace MemorySuite {
namespace {

template <class Sample>
using Pixel = std::array<Sample, 4>;

// Calls `work(pixel, samples...)` for each position.
template <class PixelSample, class Work, class... Sample>
void ForPixels(PlaneRows<PixelSample> pixels, int32_t rows, int32_t columns, ptrdiff_t plane_row_bytes,
               const Work& work, Sample*... planes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    // Takes the row pointers as a pack, so one loop serves three planes or four. `samples[i]`
    // arrives as an lvalue, which lets the unpacking lambdas write through their references.
    const auto run = [&work, pixel = pixels.Row(row), columns](Sample*... samples) {
      for (ptrdiff_t i = 0; i < columns; ++i) work(pixel + 4 * i, samples[i]...);
    };
    run(PlaneRows{planes, plane_row_bytes}.Row(row)...);
  }
}

}  // namespace

template <class Sample>
void Interleave3(const Sample* a, const Sample* b, const Sample* c, Sample* pixels, int32_t rows, int32_t columns,
                 ptrdiff_t plane_row_bytes, ptrdiff_t pixel_row_bytes) {
  const auto pack = [](Sample* pixel, Sample a, Sample b, Sample c) {
    *reinterpret_cast<Pixel<Sample>*>(pixel) = {0, a, b, c};
  };
  ForPixels(PlaneRows{pixels, pixel_row_bytes}, rows, columns, plane_row_bytes, pack, a, b, c);
}

template <class Sample>
void Interleave4(const Sample* a, const Sample* b, const Sample* c, const Sample* d, Sample* pixels, int32_t rows,
                 int32_t columns, ptrdiff_t plane_row_bytes, ptrdiff_t pixel_row_bytes) {
  const auto pack = [](Sample* pixel, auto... samples) { *reinterpret_cast<Pixel<Sample>*>(pixel) = {samples...}; };
  ForPixels(PlaneRows{pixels, pixel_row_bytes}, rows, columns, plane_row_bytes, pack, a, b, c, d);
}

template <class Sample>
void Deinterleave3(const Sample* pixels, Sample* a, Sample* b, Sample* c, int32_t rows, int32_t columns,
                   ptrdiff_t pixel_row_bytes, ptrdiff_t plane_row_bytes) {
  // Steps on before it reads, so 9 1 2 3 gives a = 1, b = 2 and c = 3. The comma fold runs from
  // left to right, which keeps the planes in order.
  const auto unpack = [](const Sample* pixel, auto&... samples) { ((samples = *++pixel), ...); };
  ForPixels(PlaneRows{pixels, pixel_row_bytes}, rows, columns, plane_row_bytes, unpack, a, b, c);
}

template <class Sample>
void Deinterleave4(const Sample* pixels, Sample* a, Sample* b, Sample* c, Sample* d, int32_t rows, int32_t columns,
                   ptrdiff_t pixel_row_bytes, ptrdiff_t plane_row_bytes) {
  const auto unpack = [](const Sample* pixel, auto&... samples) { ((samples = *pixel++), ...); };
  ForPixels(PlaneRows{pixels, pixel_row_bytes}, rows, columns, plane_row_bytes, unpack, a, b, c, d);
}

INSTANTIATE_FOR_ALL_DEPTHS(Interleave3);
INSTANTIATE_FOR_ALL_DEPTHS(Interleave4);
INSTANTIATE_FOR_ALL_DEPTHS(Deinterleave3);
INSTANTIATE_FOR_ALL_DEPTHS(Deinterleave4);

}  // namespace MemorySuite
