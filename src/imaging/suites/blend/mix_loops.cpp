#include "imaging/suites/blend/blend_formulas.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/row_loops.h"

namespace BlendSuite {

void ScaleByConstant8(uint8_t* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes, uint8_t value) {
  ForSamples(
      rows, columns, [value](uint8_t& d) { d = Mul8(d, value); }, PlaneRows{plane, row_bytes});
}

void MixMasked8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  ForSamples(
      rows, columns, [](uint8_t s, uint8_t& d, uint8_t m) { d = Lerp8(d, s, m); }, PlaneRows{source, source_row_bytes},
      PlaneRows{destination, destination_row_bytes}, PlaneRows{mask, mask_row_bytes});
}

void MixConstMasked8(uint8_t constant, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                     ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  ForSamples(
      rows, columns, [constant](uint8_t& d, uint8_t m) { d = Lerp8(d, constant, m); },
      PlaneRows{destination, destination_row_bytes}, PlaneRows{mask, mask_row_bytes});
}

void CopyThroughMask8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  ForSamples(
      rows, columns, [](uint8_t s, uint8_t& d, uint8_t m) { d = m >= 128 ? s : d; },
      PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes},
      PlaneRows{mask, mask_row_bytes});
}

void FillThroughMask8(uint8_t constant, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                      ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  ForSamples(
      rows, columns, [constant](uint8_t& d, uint8_t m) { d = m >= 128 ? constant : d; },
      PlaneRows{destination, destination_row_bytes}, PlaneRows{mask, mask_row_bytes});
}

namespace {

// Joins two planes; `join` answers the new destination.
template <class Join>
void JoinPlanes(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, const Join& join) {
  ForSamples(
      rows, columns, [&join](uint8_t s, uint8_t& d) { d = join(d, s); }, PlaneRows{source, source_row_bytes},
      PlaneRows{destination, destination_row_bytes});
}

}  // namespace

void Max8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
          ptrdiff_t destination_row_bytes) {
  JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes,
             [](uint8_t d, uint8_t s) { return std::max(d, s); });
}

void Min8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
          ptrdiff_t destination_row_bytes) {
  JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes,
             [](uint8_t d, uint8_t s) { return std::min(d, s); });
}

void Multiply8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
               ptrdiff_t destination_row_bytes) {
  JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes, Mul8);
}

void Screen8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
             ptrdiff_t destination_row_bytes) {
  JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes,
             [](uint8_t d, uint8_t s) { return s + d - Mul8(s, d); });
}

void Difference8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes) {
  JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes,
             [](uint8_t d, uint8_t s) { return std::max(d, s) - std::min(d, s); });
}

void AddScaled8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, int32_t scale, int32_t offset) {
  if (scale == 1000) {
    JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes,
               [offset](uint8_t d, uint8_t s) { return Clamp8(d + s + offset); });
  } else {
    JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes,
               [=](uint8_t d, uint8_t s) { return Clamp8((d + s) * 1000 / scale + offset); });
  }
}

void SubtractScaled8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t scale, int32_t offset) {
  if (scale == 1000) {
    JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes,
               [offset](uint8_t d, uint8_t s) { return Clamp8(d - s + offset); });
  } else {
    JoinPlanes(source, destination, rows, columns, source_row_bytes, destination_row_bytes,
               [=](uint8_t d, uint8_t s) { return Clamp8((d - s) * 1000 / scale + offset); });
  }
}

}  // namespace BlendSuite
