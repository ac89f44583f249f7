#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"
#include "imaging/suites/shared_tables.h"

namespace BlendSuite {
namespace {

constexpr uint8_t Union(uint8_t a, uint8_t b) { return a + b - Mul8(a, b); }

}  // namespace

void AlphaUnion8(uint8_t* source_alpha, uint8_t* destination_alpha, int32_t rows, int32_t columns,
                 ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  const auto unite = [](uint8_t& s, uint8_t& d) {
    d = Union(s, d);
    s = Quotient8(s, d);
  };
  ForSamples(rows, columns, unite, PlaneRows{source_alpha, source_row_bytes},
             PlaneRows{destination_alpha, destination_row_bytes});
}

void AlphaUnionUnder8(uint8_t* source_alpha, uint8_t* destination_alpha, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  const auto unite = [](uint8_t& s, uint8_t& d) {
    const uint8_t both = Union(s, d);
    s = Quotient8(both - d, both);
    d = both;
  };
  ForSamples(rows, columns, unite, PlaneRows{source_alpha, source_row_bytes},
             PlaneRows{destination_alpha, destination_row_bytes});
}

void AlphaErase8(uint8_t* amount, uint8_t* alpha, int32_t rows, int32_t columns, ptrdiff_t amount_row_bytes,
                 ptrdiff_t alpha_row_bytes) {
  const auto erase = [](uint8_t& e, uint8_t& d) {
    const uint8_t left = Mul8(255 - e, d);
    // What was transparent before counts as erased only when all is.
    e = e == 255 || (e != 0 && d != 0 && left == 0) ? 255 : 0;
    d = left;
  };
  ForSamples(rows, columns, erase, PlaneRows{amount, amount_row_bytes}, PlaneRows{alpha, alpha_row_bytes});
}

void MixWithShare8(const uint8_t* source, uint8_t* destination, uint8_t* mask, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  const auto mix = [](uint8_t s, uint8_t& d, uint8_t& m) {
    if (m == 0) return;
    if (m == 255) {
      d = s;
      return;
    }
    const uint8_t part = Mul8(m, s);
    d = part + Mul8(255 - m, d);
    m = Quotient8(part, d);
  };
  ForSamples(rows, columns, mix, PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes},
             PlaneRows{mask, mask_row_bytes});
}

void MaxMergeRatios8(uint8_t* x, const uint8_t* y, uint8_t* x_ratio, uint8_t* y_ratio, int32_t rows, int32_t columns,
                     ptrdiff_t x_row_bytes, ptrdiff_t y_row_bytes, ptrdiff_t ratio_row_bytes, bool& x_needs_scaling,
                     bool& y_needs_scaling) {
  const auto merge = [&](uint8_t& x, uint8_t y, uint8_t& x_ratio, uint8_t& y_ratio) {
    x_needs_scaling |= y > x;
    y_needs_scaling |= y < x;
    x_ratio = y > x ? Quotient8(x, y) : 255;
    y_ratio = y < x ? Quotient8(y, x) : 255;
    x = std::max(x, y);
  };
  ForSamples(rows, columns, merge, PlaneRows{x, x_row_bytes}, PlaneRows{y, y_row_bytes},
             PlaneRows{x_ratio, ratio_row_bytes}, PlaneRows{y_ratio, ratio_row_bytes});
}

namespace {

// A third plane made from two; `combine` takes a sample and its alpha.
template <class Combine>
void CombinePlanes(const uint8_t* source, uint8_t* destination, const uint8_t* alpha, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t alpha_row_bytes,
                   const Combine& combine) {
  ForSamples(
      rows, columns, [&combine](uint8_t s, uint8_t& d, uint8_t a) { d = combine(s, a); },
      PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes},
      PlaneRows{alpha, alpha_row_bytes});
}

}  // namespace

void ScaleTowardZero8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  CombinePlanes(source, destination, mask, rows, columns, source_row_bytes, destination_row_bytes, mask_row_bytes,
                Mul8);
}

void ScaleTowardFull8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  CombinePlanes(source, destination, mask, rows, columns, source_row_bytes, destination_row_bytes, mask_row_bytes,
                [](uint8_t s, uint8_t m) { return 255 - Mul8(255 - s, m); });
}

void ScaleTowardCentre8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  CombinePlanes(source, destination, mask, rows, columns, source_row_bytes, destination_row_bytes, mask_row_bytes,
                [](uint8_t s, uint8_t m) { return Lerp8(128, s, m); });
}

void DividePlanes8(const uint8_t* matted, uint8_t* destination, const uint8_t* alpha, int32_t rows, int32_t columns,
                   ptrdiff_t matted_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t alpha_row_bytes) {
  CombinePlanes(matted, destination, alpha, rows, columns, matted_row_bytes, destination_row_bytes, alpha_row_bytes,
                Quotient8);
}

void DivideComplement8(const uint8_t* matted, uint8_t* destination, const uint8_t* alpha, int32_t rows, int32_t columns,
                       ptrdiff_t matted_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t alpha_row_bytes) {
  CombinePlanes(matted, destination, alpha, rows, columns, matted_row_bytes, destination_row_bytes, alpha_row_bytes,
                [](uint8_t s, uint8_t a) { return 255 - Quotient8(255 - s, a); });
}

void DivideSigned8(const uint8_t* matted, uint8_t* destination, const uint8_t* alpha, int32_t rows, int32_t columns,
                   ptrdiff_t matted_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t alpha_row_bytes) {
  const auto divide = [](uint8_t s, uint8_t a) {
    return Clamp8(s >= 128 ? 128 + Quotient8(s - 128, a) : 128 - Quotient8(128 - s, a));
  };
  CombinePlanes(matted, destination, alpha, rows, columns, matted_row_bytes, destination_row_bytes, alpha_row_bytes,
                divide);
}

}  // namespace BlendSuite
