/*
 * Computes tent-weighted sums in constant time per pixel. WalkTent does the work for all passes:
 * it follows a table of phases, each repeated as often as the caller's counts say, and updates a
 * slope and a sum for every line. The passes differ in how they lay lines over the planes and in
 * the function that turns a finished sum into a sample.
 */
#include "imaging/filters/kernels/blurs/tent_passes.h"

#include "imaging/effects/tent_blur.h"

namespace FilterSuite {
namespace {

enum : uint8_t { kNone = 0, kL = 1, kC = 2, kT = 4, kOut = 8 };

// The argument only selects the table. Its order must match that of the counts, since both are
// read with the same index.
constexpr std::array<uint8_t, 7> GetPhases(const TentCounts&) {
  return {kL, kL | kC, kOut | kL, kOut | kL | kC, kOut | kL | kC | kT, kOut | kC | kT, kOut | kT};
}

constexpr std::array<uint8_t, 12> GetPhases(const ShortTentCounts&) {
  return {kL, kNone, kL | kC, kC, kNone, kOut | kL, kOut | kL | kC, kOut, kOut | kC, kOut, kOut | kC | kT, kOut | kT};
}

// Walks `lines` lines that lie side by side; the positions of a line are the planes' rows.
template <class From, class To, class Counts, class Finish>
void WalkTent(PlaneRows<const From> source, PlaneRows<To> destination, int32_t lines, const Counts& counts,
              const Finish& finish) {
  if (lines < 1) return;
  // Adding up twice turns the factors 1, -2, 1 into a tent: with r = 2, a single sample of 10
  // gives the sums 10, 20, 10, 0. Slopes become negative on the falling side, so they must be
  // signed.
  std::vector<int64_t> slopes(size_t(lines), 0), sums = slopes;
  const auto take = [&](ptrdiff_t& position, int factor) {
    const From* samples = source.Row(position++);
    for (size_t line = 0; line < slopes.size(); ++line) slopes[line] += factor * samples[line];
  };
  ptrdiff_t leading = 0, centre = 0, trailing = 0, written = 0;
  const auto phases = GetPhases(counts);
  for (size_t i = 0; i < phases.size(); ++i) {
    const uint8_t phase = phases[i];
    // Without samples or output the slopes stay as they are, so the whole phase is one
    // multiplication. A phase with output must go step by step, even if it takes no sample.
    const int32_t steps_at_once = phase == kNone ? counts[i] : 1;
    for (int32_t done = 0; done < counts[i]; done += steps_at_once) {
      if (phase & kL) take(leading, 1);
      if (phase & kC) take(centre, -2);
      if (phase & kT) take(trailing, 1);
      // Must follow the takes and precede the output, as a sum includes the samples of its own
      // step.
      for (size_t line = 0; line < sums.size(); ++line) sums[line] += steps_at_once * slopes[line];
      if (phase & kOut) std::ranges::transform(sums, destination.Row(written++), finish);
    }
  }
}

// 65280 is white in levels times 256.
uint16_t Limit(int64_t level) { return uint16_t(std::min<int64_t>(level, kFull8 * 256)); }

}  // namespace

template <class Counts>
void TentRowPass(PlaneRows<const uint8_t> source, PlaneRows<uint16_t> destination, int32_t rows, const Counts& counts,
                 int32_t divisor) {
  for (int32_t y = 0; y < rows; ++y) {
    // A row is passed as a plane of a single column: with a stride of one sample, the next "row"
    // is the next pixel.
    WalkTent<uint8_t, uint16_t>({source.Row(y), sizeof(uint8_t)}, {destination.Row(y), sizeof(uint16_t)}, 1, counts,
                                [=](int64_t sum) { return Limit(sum * 256 / divisor); });
  }
}

template <class Counts>
void TentColumnPass(PlaneRows<const uint16_t> source, PlaneRows<uint16_t> destination, int32_t columns,
                    const Counts& counts, int32_t divisor) {
  // The levels already carry the factor 256 from the row pass, so here the sum is only divided.
  WalkTent(source, destination, columns, counts, [=](int64_t sum) { return Limit(sum / divisor); });
}

template <class Counts>
void TentColumnPassTo8(PlaneRows<const uint16_t> source, PlaneRows<uint8_t> destination, int32_t columns,
                       const Counts& counts, int32_t scale) {
  WalkTent(source, destination, columns, counts, [=](int64_t sum) { return ScaleTentSum(sum, scale); });
}

template <class Counts>
void TentColumnPassInverted(PlaneRows<const uint16_t> source, PlaneRows<uint8_t> destination, int32_t columns,
                            const Counts& counts, int32_t scale, int32_t factor) {
  WalkTent(source, destination, columns, counts, [=](int64_t sum) { return InvertedCurveSample(sum, scale, factor); });
}

// TentColumnPassInverted finishes its pixels here too, so both give the same level for the same
// sum.
uint8_t InvertedCurveSample(int64_t sum, int32_t scale, int32_t factor) { return InvertTentSum(sum, scale, factor); }

INSTANTIATE_PROCEDURE(TentRowPass<TentCounts>);
INSTANTIATE_PROCEDURE(TentRowPass<ShortTentCounts>);
INSTANTIATE_PROCEDURE(TentColumnPass<TentCounts>);
INSTANTIATE_PROCEDURE(TentColumnPass<ShortTentCounts>);
INSTANTIATE_PROCEDURE(TentColumnPassTo8<TentCounts>);
INSTANTIATE_PROCEDURE(TentColumnPassTo8<ShortTentCounts>);
INSTANTIATE_PROCEDURE(TentColumnPassInverted<TentCounts>);
INSTANTIATE_PROCEDURE(TentColumnPassInverted<ShortTentCounts>);

}  // namespace FilterSuite
