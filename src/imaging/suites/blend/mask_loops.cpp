#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/shared_tables.h"

namespace BlendSuite {

void Dissolve8(uint8_t* plane, int32_t y, int32_t x, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    uint8_t* samples = plane + row * row_bytes;
    for (ptrdiff_t i = 0; i < columns; ++i) {
      const uint8_t noise = NoiseAt(static_cast<uint32_t>(x + i), static_cast<uint32_t>(y + row));
      samples[i] = samples[i] != 0 && noise <= samples[i] ? 255 : 0;
    }
  }
}

void Threshold8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, uint8_t threshold, bool invert) {
  const uint8_t below = invert ? 255 : 0;
  const uint8_t above = 255 - below;
  ForSamples(
      rows, columns, [=](uint8_t s, uint8_t& d) { d = s < threshold ? below : above; },
      PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes});
}

}  // namespace BlendSuite
