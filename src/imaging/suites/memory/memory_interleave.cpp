#include <array>

#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/row_loops.h"

namespace MemorySuite {
namespace {

using Pixel = std::array<uint8_t, 4>;

PlaneRows<Pixel> Pixels(uint8_t* pixels, ptrdiff_t row_bytes) { return {reinterpret_cast<Pixel*>(pixels), row_bytes}; }

PlaneRows<const Pixel> Pixels(const uint8_t* pixels, ptrdiff_t row_bytes) {
  return {reinterpret_cast<const Pixel*>(pixels), row_bytes};
}

}  // namespace

void Interleave3(const uint8_t* a, const uint8_t* b, const uint8_t* c, uint8_t* pixels, int32_t rows, int32_t columns,
                 ptrdiff_t plane_row_bytes, ptrdiff_t pixel_row_bytes) {
  const auto pack = [](uint8_t a, uint8_t b, uint8_t c, Pixel& pixel) { pixel = {0, a, b, c}; };
  ForSamples(rows, columns, pack, PlaneRows{a, plane_row_bytes}, PlaneRows{b, plane_row_bytes},
             PlaneRows{c, plane_row_bytes}, Pixels(pixels, pixel_row_bytes));
}

void Interleave4(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, uint8_t* pixels, int32_t rows,
                 int32_t columns, ptrdiff_t plane_row_bytes, ptrdiff_t pixel_row_bytes) {
  const auto pack = [](uint8_t a, uint8_t b, uint8_t c, uint8_t d, Pixel& pixel) { pixel = {a, b, c, d}; };
  ForSamples(rows, columns, pack, PlaneRows{a, plane_row_bytes}, PlaneRows{b, plane_row_bytes},
             PlaneRows{c, plane_row_bytes}, PlaneRows{d, plane_row_bytes}, Pixels(pixels, pixel_row_bytes));
}

void Deinterleave3(const uint8_t* pixels, uint8_t* a, uint8_t* b, uint8_t* c, int32_t rows, int32_t columns,
                   ptrdiff_t pixel_row_bytes, ptrdiff_t plane_row_bytes) {
  const auto unpack = [](const Pixel& pixel, uint8_t& a, uint8_t& b, uint8_t& c) {
    a = pixel[1];
    b = pixel[2];
    c = pixel[3];
  };
  ForSamples(rows, columns, unpack, Pixels(pixels, pixel_row_bytes), PlaneRows{a, plane_row_bytes},
             PlaneRows{b, plane_row_bytes}, PlaneRows{c, plane_row_bytes});
}

void Deinterleave4(const uint8_t* pixels, uint8_t* a, uint8_t* b, uint8_t* c, uint8_t* d, int32_t rows, int32_t columns,
                   ptrdiff_t pixel_row_bytes, ptrdiff_t plane_row_bytes) {
  const auto unpack = [](const Pixel& pixel, uint8_t& a, uint8_t& b, uint8_t& c, uint8_t& d) {
    a = pixel[0];
    b = pixel[1];
    c = pixel[2];
    d = pixel[3];
  };
  ForSamples(rows, columns, unpack, Pixels(pixels, pixel_row_bytes), PlaneRows{a, plane_row_bytes},
             PlaneRows{b, plane_row_bytes}, PlaneRows{c, plane_row_bytes}, PlaneRows{d, plane_row_bytes});
}

}  // namespace MemorySuite
