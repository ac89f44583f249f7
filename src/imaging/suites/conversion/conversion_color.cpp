#include <array>

#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"

namespace ConversionSuite {

void XRGBToGray(const uint8_t* pixels, uint8_t* gray, int32_t count) {
  for (ptrdiff_t i = 0; i < count; ++i) {
    gray[i] = static_cast<uint8_t>(Luminance(pixels[4 * i + 1], pixels[4 * i + 2], pixels[4 * i + 3]));
  }
}

void RGBPlanesToGray(const uint8_t* red, const uint8_t* green, const uint8_t* blue, uint8_t* gray, int32_t rows,
                     int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t gray_row_bytes) {
  const auto convert = [](uint8_t r, uint8_t g, uint8_t b, uint8_t& y) {
    y = static_cast<uint8_t>(Luminance(r, g, b));
  };
  ForSamples(rows, columns, convert, PlaneRows{red, source_row_bytes}, PlaneRows{green, source_row_bytes},
             PlaneRows{blue, source_row_bytes}, PlaneRows{gray, gray_row_bytes});
}

void RGBAPlanesToGray(const uint8_t* red, const uint8_t* green, const uint8_t* blue, const uint8_t* alpha,
                      uint8_t* gray, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                      ptrdiff_t gray_row_bytes) {
  const auto convert = [](uint8_t r, uint8_t g, uint8_t b, uint8_t a, uint8_t& y) {
    y = Mul8(static_cast<uint8_t>(Luminance(r, g, b)), a);
  };
  ForSamples(rows, columns, convert, PlaneRows{red, source_row_bytes}, PlaneRows{green, source_row_bytes},
             PlaneRows{blue, source_row_bytes}, PlaneRows{alpha, source_row_bytes}, PlaneRows{gray, gray_row_bytes});
}

}  // namespace ConversionSuite
