#include <algorithm>

#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"
#include "imaging/suites/stepped_loops.h"

namespace ConversionSuite {

void Plane16To8(const uint16_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes) {
  ConvertPlane<Sample16To8>(source, destination, rows, columns, source_row_bytes, destination_row_bytes);
}

void Plane8To16(const uint8_t* source, uint16_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes) {
  ConvertPlane<Sample8To16>(source, destination, rows, columns, source_row_bytes, destination_row_bytes);
}

void FloatToPlane8(const float* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                   ptrdiff_t destination_row_bytes) {
  ConvertPlane<SampleFloatTo8>(source, destination, rows, columns, source_row_bytes, destination_row_bytes);
}

void Plane16To8Stepped(const uint16_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                       ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                       ptrdiff_t destination_step) {
  ConvertStepped<Sample16To8>(source, destination, rows, columns, source_row_bytes, destination_row_bytes, source_step,
                              destination_step);
}

void Plane8To16Stepped(const uint8_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                       ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                       ptrdiff_t destination_step) {
  ConvertStepped<Sample8To16>(source, destination, rows, columns, source_row_bytes, destination_row_bytes, source_step,
                              destination_step);
}

void RescalePlane16(uint16_t* samples, uint16_t from_max, uint16_t to_max, int32_t rows, int32_t columns,
                    ptrdiff_t row_bytes) {
  const auto rescale = [=](uint16_t& x) {
    if (from_max == 0) {
      x = 0;
    } else if (x > from_max) {
      x = to_max;
    } else {
      x = static_cast<uint16_t>((uint32_t{x} * to_max + (from_max >> 1)) / from_max);
    }
  };
  ForSamples(rows, columns, rescale, PlaneRows{samples, row_bytes});
}

void ClampPlane16(uint16_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  ForSamples(
      rows, columns, [](uint16_t& x) { x = std::min<uint16_t>(x, kFull16); }, PlaneRows{samples, row_bytes});
}

}  // namespace ConversionSuite
