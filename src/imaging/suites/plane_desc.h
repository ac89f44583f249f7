// Planes whose samples may lie any distance apart, and the steps by which they are scaled.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "foundation/modulo.h"

// Samples that somebody else owns. Row bytes of 0 repeat one row, column bytes of 0 one sample along each row.
//
// A plane of bits has bytes as its samples, the first pixel in the highest bit; there `column_bytes` counts bits.
template <class Sample>
struct VPlaneDesc {
  Sample* base = nullptr;
  int32_t rows = 0;
  ptrdiff_t row_bytes = 0;
  int32_t columns = 0;
  ptrdiff_t column_bytes = sizeof(Sample);
  int32_t bit_offset = 0;  // of each row's first pixel, in a plane of bits

  static VPlaneDesc Packed(Sample* base, int32_t rows, int32_t columns) {
    return {base, rows, columns * ptrdiff_t{sizeof(Sample)}, columns};
  }

  bool IsEmpty() const { return rows < 1 || columns < 1; }
  bool IsConstant() const { return row_bytes == 0 && column_bytes == 0; }

  Sample& At(ptrdiff_t row, ptrdiff_t column) const {
    using Byte = std::conditional_t<std::is_const_v<Sample>, const std::byte, std::byte>;
    return *reinterpret_cast<Sample*>(reinterpret_cast<Byte*>(base) + row * row_bytes + column * column_bytes);
  }

  // Reads as if the plane were repeated in all directions.
  Sample& AtWrapped(ptrdiff_t row, ptrdiff_t column) const { return At(Modulo(row, rows), Modulo(column, columns)); }

  operator VPlaneDesc<const Sample>() const { return {base, rows, row_bytes, columns, column_bytes, bit_offset}; }
};

// From one destination sample to the next the source moves on by `whole` and `numerator` / `denominator` samples.
// `phase` is the fraction at which it starts.
struct AxisStep {
  int32_t whole = 1;
  int32_t numerator = 0;
  int32_t phase = 0;
  int32_t denominator = 1;
};

struct ScaleStep {
  AxisStep column;
  AxisStep row;
};
