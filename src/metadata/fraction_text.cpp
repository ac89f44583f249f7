#include "metadata/fraction_text.h"

#include <numeric>

#include "foundation/rounding.h"

std::string MakeFractionText(double number, uint32_t steps) {
  const uint32_t count = RoundTo<uint32_t>(number * steps);
  const uint32_t divisor = std::gcd(count, steps);
  return std::to_string(count / divisor) + "/" + std::to_string(steps / divisor);
}
