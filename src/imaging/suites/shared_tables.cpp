/*
 * Computes lookup tables for pixel arithmetic while compiling, so that loops can read a result
 * instead of dividing or taking a root. Each `Make` function fills one array from integer
 * arithmetic alone, and a constant below stores it. `kHalfDodge` is written out instead, because
 * its exact entries don't follow a formula.
 */
#include "imaging/suites/shared_tables.h"

#include "foundation/random.h"
#include "foundation/square_root.h"
#include "imaging/suites/sample_math.h"

namespace {

// Rounds to the nearest whole number, given a root that is rounded down: doubling the root first
// keeps its half. For 3, the root of 12 gives 3, and (3 + 1) / 2 is 2. `x` must stay below 2^62,
// or 4 * x overflows.
constexpr uint32_t RoundSqrt(uint64_t x) { return (SquareRoot64(4 * x) + 1) / 2; }

// Indexed by numerator, then by divisor. The divisor 0 is included, so `Divide8` must give a
// constant result for it too.
constexpr auto MakeQuotients() {
  std::array<std::array<uint8_t, 256>, 256> table{};
  for (int n = 0; n < 256; ++n) {
    for (int c = 0; c < 256; ++c) {
      table[n][c] = Divide8(static_cast<uint8_t>(n), static_cast<uint8_t>(c));
    }
  }
  return table;
}

// 255 * (D(y) - y) for y = i / 255, where D is a cubic in the darkest quarter and the square root above.
constexpr auto MakeSoftLightLift() {
  std::array<uint8_t, 256> table{};
  for (int64_t i = 0; i < 256; ++i) {
    // The cubic is scaled by 255 * 255, which the next line divides out after adding half for
    // rounding. It is never negative, so that rounding holds. The two branches meet smoothly: 63
    // gives 64 by the cubic, and 64 gives 128 - 64 = 64 by the root.
    const int64_t cubic = ((16 * i - 12 * 255) * i + 3 * 255 * 255) * i;
    table[i] = static_cast<uint8_t>(4 * i <= 255 ? (cubic + 255 * 255 / 2) / (255 * 255) : RoundSqrt(255 * i) - i);
  }
  return table;
}

// Symmetric, with 0 at both ends. The product is largest at 127 and 128, where it is 16256.
constexpr auto MakeParabola() {
  std::array<uint8_t, 256> table{};
  for (unsigned i = 0; i < 256; ++i) table[i] = Div255(i * (255 - i));
  return table;
}

// 16384 * sqrt(1 + (i / 256)^2), so entry 0 is 16384 and entry 256 is 23170. The 257th entry is
// there for the ratio of exactly 1.
constexpr auto MakeHypotenuse() {
  std::array<uint16_t, 257> table{};
  for (uint64_t i = 0; i < table.size(); ++i) table[i] = static_cast<uint16_t>(RoundSqrt(4096 * (65536 + i * i)));
  return table;
}

// The minimal standard generator, of which one byte a step is taken.
constexpr auto MakeNoise() {
  std::array<uint8_t, 16384> table{};
  // The fixed seed makes the noise the same in every run. It must not be 0, from which this
  // generator never leaves.
  int32_t seed = 1129900996;
  for (uint8_t& byte : table) {
    seed = NextMinimalStandard(seed);
    byte = static_cast<uint8_t>(seed >> 8);
  }
  return table;
}

}  // namespace

// `constinit` makes the build fail if a table can't be computed by the compiler, so other static
// initialisers can read these tables in any order.
constinit const std::array<std::array<uint8_t, 256>, 256> kQuotients = MakeQuotients();
constinit const std::array<uint8_t, 256> kSoftLightLift = MakeSoftLightLift();
constinit const std::array<uint8_t, 256> kParabola = MakeParabola();
constinit const std::array<uint16_t, 257> kHypotenuse = MakeHypotenuse();
constinit const std::array<uint8_t, 16384> kNoise = MakeNoise();

// Near 32768 * 510 / (510 - i), but many entries lie one below it: pictures depend on these very values.
constinit const std::array<uint16_t, 256> kHalfDodge = {
    32768, 32832, 32897, 32962, 33027, 33092, 33158, 33224, 33290, 33357, 33423, 33490, 33558, 33625, 33693, 33761,  //
    33829, 33898, 33967, 34036, 34105, 34175, 34245, 34316, 34386, 34457, 34528, 34600, 34672, 34744, 34816, 34889,  //
    34962, 35035, 35109, 35182, 35257, 35331, 35406, 35481, 35557, 35633, 35709, 35785, 35862, 35939, 36016, 36094,  //
    36172, 36251, 36330, 36409, 36488, 36568, 36648, 36729, 36810, 36891, 36973, 37055, 37137, 37220, 37303, 37386,  //
    37470, 37554, 37639, 37724, 37809, 37895, 37981, 38068, 38154, 38242, 38329, 38418, 38506, 38595, 38684, 38774,  //
    38864, 38955, 39046, 39137, 39229, 39321, 39414, 39507, 39601, 39695, 39790, 39885, 39980, 40076, 40172, 40269,  //
    40366, 40464, 40562, 40661, 40760, 40860, 40960, 41060, 41162, 41263, 41365, 41468, 41571, 41675, 41779, 41884,  //
    41989, 42095, 42201, 42308, 42415, 42523, 42632, 42741, 42850, 42960, 43071, 43182, 43294, 43407, 43520, 43633,  //
    43748, 43862, 43978, 44094, 44211, 44328, 44446, 44564, 44683, 44803, 44924, 45045, 45166, 45289, 45412, 45536,  //
    45660, 45785, 45911, 46037, 46165, 46292, 46421, 46550, 46680, 46811, 46943, 47075, 47208, 47342, 47476, 47611,  //
    47747, 47884, 48022, 48160, 48299, 48439, 48580, 48722, 48864, 49007, 49152, 49297, 49442, 49589, 49737, 49885,  //
    50035, 50185, 50336, 50488, 50641, 50795, 50950, 51106, 51262, 51420, 51579, 51738, 51899, 52061, 52224, 52387,  //
    52552, 52718, 52885, 53052, 53221, 53391, 53563, 53735, 53908, 54083, 54258, 54435, 54613, 54792, 54972, 55153,  //
    55336, 55520, 55705, 55891, 56079, 56268, 56458, 56649, 56842, 57036, 57231, 57428, 57626, 57825, 58026, 58228,  //
    58432, 58637, 58843, 59051, 59261, 59471, 59684, 59898, 60113, 60330, 60549, 60769, 60991, 61214, 61439, 61666,  //
    61894, 62124, 62356, 62590, 62825, 63062, 63301, 63542, 63784, 64028, 64275, 64523, 64773, 65025, 65279, 65535,  //
};
