#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"

namespace BlendSuite {
namespace {

// Takes from the coverage what the weight lacks, as far as the mask says.
constexpr uint8_t Weigh(uint8_t coverage, uint8_t weight, uint8_t mask) {
  return coverage - Mul8(Mul8(255 - weight, coverage), mask);
}

constexpr uint8_t kAll = 255;

}  // namespace

void BlendRangeWeight8(const uint8_t* value, uint8_t* coverage, int32_t rows, int32_t columns,
                       ptrdiff_t value_row_bytes, ptrdiff_t coverage_row_bytes, const uint8_t weights[256]) {
  ForSamples(
      rows, columns, [weights](uint8_t v, uint8_t& d) { d = Mul8(weights[v], d); }, PlaneRows{value, value_row_bytes},
      PlaneRows{coverage, coverage_row_bytes});
}

void BlendRangeWeightMasked8(const uint8_t* value, uint8_t* coverage, const uint8_t* mask, int32_t rows,
                             int32_t columns, ptrdiff_t value_row_bytes, ptrdiff_t coverage_row_bytes,
                             ptrdiff_t mask_row_bytes, const uint8_t weights[256]) {
  if (mask == nullptr) {
    return BlendRangeWeight8(value, coverage, rows, columns, value_row_bytes, coverage_row_bytes, weights);
  }
  ForSamples(
      rows, columns, [weights](uint8_t v, uint8_t& d, uint8_t m) { d = Weigh(d, weights[v], m); },
      PlaneRows{value, value_row_bytes}, PlaneRows{coverage, coverage_row_bytes}, PlaneRows{mask, mask_row_bytes});
}

void BlendRangeWeightGray8(const std::array<const uint8_t*, 3>& colors, const uint8_t* alpha, uint8_t* coverage,
                           const uint8_t* mask, int32_t rows, int32_t columns, ptrdiff_t color_row_bytes,
                           ptrdiff_t coverage_row_bytes, ptrdiff_t mask_row_bytes, const uint8_t weights[256]) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    const ptrdiff_t color_row = row * color_row_bytes;
    uint8_t* d = coverage + row * coverage_row_bytes;
    const uint8_t* m = mask != nullptr ? mask + row * mask_row_bytes : nullptr;
    for (ptrdiff_t i = 0; i < columns; ++i) {
      const ptrdiff_t at = color_row + i;
      const auto gray = static_cast<uint8_t>(Luminance(colors[0][at], colors[1][at], colors[2][at]));
      const uint8_t value = alpha != nullptr ? Mul8(gray, alpha[at]) : gray;
      d[i] = Weigh(d[i], weights[value], m != nullptr ? m[i] : kAll);
    }
  }
}

}  // namespace BlendSuite
