#include <algorithm>

#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"

namespace ConversionSuite {
namespace {

template <auto kConvert, class Source, class Destination>
void ConvertPlane(const Source* source, Destination* destination, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  ForSamples(
      rows, columns, [](Source from, Destination& to) { to = kConvert(from); }, PlaneRows{source, source_row_bytes},
      PlaneRows{destination, destination_row_bytes});
}

// The sample `bytes` away. Steps of whole samples keep it aligned.
template <class Sample>
Sample* At(Sample* base, ptrdiff_t bytes) {
  return base + bytes / static_cast<ptrdiff_t>(sizeof(Sample));
}

template <auto kConvert, class Source, class Destination>
void ConvertStepped(const Source* source, Destination* destination, int32_t rows, int32_t columns,
                    ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                    ptrdiff_t destination_step) {
  if (source_step == sizeof(Source) && destination_step == sizeof(Destination)) {
    return ConvertPlane<kConvert>(source, destination, rows, columns, source_row_bytes, destination_row_bytes);
  }
  for (ptrdiff_t row = 0; row < rows; ++row) {
    const Source* from = At(source, row * source_row_bytes);
    Destination* to = At(destination, row * destination_row_bytes);
    for (ptrdiff_t i = 0; i < columns; ++i) *At(to, i * destination_step) = kConvert(*At(from, i * source_step));
  }
}

}  // namespace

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
