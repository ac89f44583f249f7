// Converts planes sample by sample, also where the samples of a row lie apart, as one channel of pixels does.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

#include "imaging/suites/row_loops.h"

template <auto kConvert, class Source, class Destination>
void ConvertPlane(const Source* source, Destination* destination, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  ForSamples(
      rows, columns, [](Source from, Destination& to) { to = kConvert(from); }, PlaneRows{source, source_row_bytes},
      PlaneRows{destination, destination_row_bytes});
}

// The steps are signed distances in bytes, and need not keep the samples aligned.
template <auto kConvert, class Source, class Destination>
void ConvertStepped(const Source* source, Destination* destination, int32_t rows, int32_t columns,
                    ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                    ptrdiff_t destination_step) {
  const auto convert_rows = [=](auto from_step, auto to_step) {
    for (ptrdiff_t row = 0; row < rows; ++row) {
      const auto* from = reinterpret_cast<const std::byte*>(source) + row * source_row_bytes;
      auto* to = reinterpret_cast<std::byte*>(destination) + row * destination_row_bytes;
      for (ptrdiff_t i = 0, count = columns; i < count; ++i) {
        Source sample;
        std::memcpy(&sample, from + i * from_step, sizeof sample);
        const Destination result = kConvert(sample);
        std::memcpy(to + i * to_step, &result, sizeof result);
      }
    }
  };
  // Steps that the compiler knows let it vectorise.
  constexpr std::integral_constant<ptrdiff_t, sizeof(Source)> kSourceSize;
  constexpr std::integral_constant<ptrdiff_t, sizeof(Destination)> kDestinationSize;
  if (source_step == kSourceSize && destination_step == kDestinationSize) {
    convert_rows(kSourceSize, kDestinationSize);
  } else {
    convert_rows(source_step, destination_step);
  }
}
