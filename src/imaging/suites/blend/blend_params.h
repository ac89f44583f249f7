// What one call of a blend mode works on.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// One plane blended into another. Without a source the constant is blended; without a mask all counts. Steps are the
// signed distances in bytes between the samples of a row.
template <class Sample, class Mask = Sample>
struct BasicBlendParams {
  int32_t version = 2;  // others are ignored
  int32_t rows = 0;
  int32_t columns = 0;
  const Sample* source = nullptr;
  ptrdiff_t source_row_bytes = 0;
  ptrdiff_t source_step = sizeof(Sample);
  Sample constant = 0;
  Sample* destination = nullptr;
  ptrdiff_t destination_row_bytes = 0;
  ptrdiff_t destination_step = sizeof(Sample);
  const Mask* mask = nullptr;
  ptrdiff_t mask_row_bytes = 0;
  ptrdiff_t mask_step = sizeof(Mask);
  uint8_t opacity = 255;

  const uint8_t* result_table = nullptr;  // of the table blend: [source][destination]
  const uint16_t* to_linear = nullptr;    // of the gamma-correct blend: 256 entries,
  const uint16_t* from_linear = nullptr;  // and 4097 on the way back

  bool HasWork() const { return version == 2 && destination != nullptr && rows > 0 && columns > 0 && opacity != 0; }
  bool IsAdjacent() const {
    return destination_step == sizeof(Sample) && (source == nullptr || source_step == sizeof(Sample)) &&
           (mask == nullptr || mask_step == sizeof(Mask));
  }
};

using BlendParams = BasicBlendParams<uint8_t>;
using BlendParams16 = BasicBlendParams<uint16_t, uint8_t>;
using BlendParams16M = BasicBlendParams<uint16_t>;
using BlendParamsF = BasicBlendParams<float>;

using BlendProcedure = void (*)(const BlendParams&);

// Several planes together, for the modes that can't work plane by plane. Without a source the constant is blended.
template <class Sample, size_t kPlanes = 3>
struct BasicColorBlendParams {
  int32_t rows = 0;
  int32_t columns = 0;
  std::array<const Sample*, kPlanes> source{};
  ptrdiff_t source_row_bytes = 0;
  std::array<Sample, kPlanes> constant{};
  std::array<Sample*, kPlanes> destination{};
  ptrdiff_t destination_row_bytes = 0;
  const Sample* mask = nullptr;
  ptrdiff_t mask_row_bytes = 0;
};

using ColorBlendParams = BasicColorBlendParams<uint8_t>;
