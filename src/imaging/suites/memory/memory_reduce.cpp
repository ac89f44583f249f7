/*
 * Shrinks planes by averaging blocks of samples, optionally under a mask, weights or opacity.
 * Apart from ReduceAlpha, which writes its results one after another, the reductions describe one
 * output sample as a lambda over row and column, and ComputePlane calls it for each position.
 * Halve does the arithmetic of edges and phases for both half-size versions. Integer samples are
 * added up first and rounded when the sum is divided.
 */
#include "imaging/suites/memory/memory_reduce.h"

#include <algorithm>
#include <array>
#include <type_traits>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/sample_depth.h"
#include "imaging/suites/stepped_loops.h"

namespace MemorySuite {
namespace {

using Bytes = VPlaneDesc<const uint8_t>;

template <class Sample>
constexpr bool kIsFloat = std::is_same_v<Sample, float>;

// Adding half the divisor rounds to nearest, with halves going up: 10 / 4 gives (10 + 2) / 4 = 3.
// The divisor must not be 0.
constexpr uint64_t DivideRounded(uint64_t dividend, uint64_t divisor) { return (dividend + divisor / 2) / divisor; }

// `part` / `whole` of full scale.
template <class Sample>
Sample Share(uint64_t part, uint64_t whole) {
  if constexpr (kIsFloat<Sample>) {
    return float(double(part) / double(whole));
  } else {
    // Multiplies before it divides, to lose nothing early: a byte sum of 43 out of 4 * 255 gives
    // (43 * 255 + 510) / 1020 = 11.
    return Sample(DivideRounded(part * SampleDepth<Sample>::kFull, whole));
  }
}

template <class Sample>
void FillPlane(const VPlaneDesc<Sample>& plane, Sample value) {
  // FillStrided wants its step in samples. The cast keeps the division signed, as sizeof alone
  // would turn a negative column_bytes into a huge number.
  FillStrided(plane.base, plane.rows, plane.columns, plane.row_bytes, plane.column_bytes / ptrdiff_t{sizeof(Sample)},
              value);
}

template <class Sample, class Compute>
void ComputePlane(const VPlaneDesc<Sample> plane, const Compute& compute) {
  for (ptrdiff_t row = 0; row < plane.rows; ++row) {
    for (ptrdiff_t column = 0; column < plane.columns; ++column) plane.At(row, column) = compute(row, column);
  }
}

// The four samples of a half-size one: upper left and right, lower left and right. A lone row or column stands twice.
struct Square {
  ptrdiff_t top, left, bottom, right;

  template <class Sample>
  std::array<Sample, 4> Of(const VPlaneDesc<const Sample>& plane) const {
    // MaskedMean relies on this order: 0 and 1 share a row, as do 2 and 3. Source and mask are
    // read through the same Square and so stay in step.
    return {plane.At(top, left), plane.At(top, right), plane.At(bottom, left), plane.At(bottom, right)};
  }
};

template <class Source, class Destination, class Average>
void Halve(const VPlaneDesc<const Source> source, VPlaneDesc<Destination> destination, int32_t row_phase,
           int32_t column_phase, const Average& average) {
  // With a phase of 1, 0 rows would still come out as one row below, and there would be nothing to
  // read.
  if (source.IsEmpty()) return;
  // Equal samples average to themselves under any mask, so one conversion is enough. This fills
  // the size the destination states, which the path below replaces.
  if (source.IsConstant()) return FillPlane(destination, ConvertSample<Destination>(*source.base));
  // Widened so that the sum can't overflow. 5 rows give 3 in either phase: 0-1, 2-3 and 4 alone,
  // or 0 alone, 1-2 and 3-4. The destination must have room for them.
  destination.rows = int32_t((int64_t{source.rows} + row_phase + 1) / 2);
  destination.columns = int32_t((int64_t{source.columns} + column_phase + 1) / 2);
  ComputePlane(destination, [=](ptrdiff_t row, ptrdiff_t column) {
    // In phase 1 the first index is -1. The clamp makes it 0, and top + 1 is 0 as well, so a lone
    // first row counts twice; std::min does the same for a last one.
    const ptrdiff_t top = 2 * row - row_phase, left = 2 * column - column_phase;
    return average(Square{std::max<ptrdiff_t>(top, 0), std::max<ptrdiff_t>(left, 0),
                          std::min<ptrdiff_t>(top + 1, source.rows - 1),
                          std::min<ptrdiff_t>(left + 1, source.columns - 1)});
  });
}

template <class Sample>
Sample MaskedMean(const std::array<Sample, 4>& samples, const std::array<Sample, 4>& mask) {
  const auto shown = uint32_t(4 - std::count(mask.begin(), mask.end(), 0));
  uint32_t sum = 0;
  for (size_t i = 0; i < 4; ++i) {
    if (mask[i] != 0 || shown == 0) {
      sum += samples[i];
    } else if (shown == 3) {
      sum += samples[i ^ 1];  // its neighbour in the row stands in
    }
  }
  // Take 10, 20, 30, 40 with the last masked: 30 stands in for it, and (90 + 2) / 4 = 23. With
  // only 10 and 40 shown, 50 is divided by 2. If none is shown all four count, so the divisor
  // can't be 0.
  return Sample(DivideRounded(sum, shown == 1 || shown == 2 ? shown : 4));
}

template <class Destination>
void CopyWhole(const Bytes& source, const VPlaneDesc<Destination>& destination) {
  // The size comes from the source, so the destination must have room for all of it.
  ConvertStepped<ConvertSample<Destination, uint8_t>>(source.base, destination.base, source.rows, source.columns,
                                                      source.row_bytes, destination.row_bytes, source.column_bytes,
                                                      destination.column_bytes);
}

// The mean of bytes whose weights add up to `weight`. For 16 bits it is first rounded to 1 / `fineness` of a level.
template <class Sample>
Sample WeightedMean(uint64_t sum, uint64_t weight, uint64_t fineness) {
  if (weight == 0) return 0;
  // With a sum of 10, a weight of 3 and a fineness of 16, (160 + 1) / 3 gives 53, which is then
  // taken as a share of 16 * kFull8. Other depths are rounded once at most and ignore `fineness`.
  if (sizeof(Sample) == 2) return Share<Sample>(DivideRounded(sum * fineness, weight), kFull8 * fineness);
  return Share<Sample>(sum, weight * kFull8);
}

}  // namespace

template <class Source, class Destination>
void Reduce2(const VPlaneDesc<const Source>& source, const VPlaneDesc<Destination>& destination, int32_t row_phase,
             int32_t column_phase) {
  Halve(source, destination, row_phase, column_phase, [source](const Square& square) {
    const auto [a, b, c, d] = square.Of(source);
    if constexpr (kIsFloat<Source>) {
      // In a lone column b repeats a and d repeats c, so two samples give the mean.
      return square.left == square.right ? (a + c) * 0.5f : (a + b + c + d) * 0.25f;
    } else {
      return Share<Destination>(uint32_t(a + b + c + d), 4 * SampleDepth<Source>::kFull);
    }
  });
}

template <class Source>
void ReduceMasked2(const VPlaneDesc<const Source>& source, const VPlaneDesc<const Source>& mask,
                   const VPlaneDesc<uint8_t>& destination, int32_t row_phase, int32_t column_phase) {
  Halve(source, destination, row_phase, column_phase, [source, mask](const Square& square) {
    // Averages at the source's depth and converts afterwards, so 16-bit samples aren't rounded
    // before they are added.
    return SampleDepth<Source>::To8(MaskedMean(square.Of(source), square.Of(mask)));
  });
}

template <class Destination>
void ReduceBits4(const Bytes& bits, const VPlaneDesc<Destination>& destination) {
  if (bits.IsEmpty()) return;
  // With a column step of 0 one bit stands for the whole plane. A set bit is black and gives 0, a
  // clear one full scale.
  if (bits.column_bytes == 0) return FillPlane(destination, Share<Destination>(!GetBit(bits.base, 0), 1));
  VPlaneDesc<Destination> blocks = destination;
  // Rounds up: 9 rows give 3 blocks, the last one row high. 0 rows would give 1, since -1 / 4 is
  // 0, hence the earlier check for an empty plane.
  blocks.rows = (bits.rows - 1) / 4 + 1;
  blocks.columns = (bits.columns - 1) / 4 + 1;
  ComputePlane(blocks, [&](ptrdiff_t row, ptrdiff_t column) {
    const int32_t height = std::min(4, int32_t(bits.rows - 4 * row)),
                  width = std::min(4, int32_t(bits.columns - 4 * column));
    // Columns are bits here, so At finds only the row and the column goes into the bit offset.
    const int64_t white =
        SumBitsRect(&bits.At(4 * row, 0), height, width, bits.row_bytes, int32_t(bits.bit_offset + 4 * column));
    return Share<Destination>(uint64_t(white), uint64_t(height * width * kFull8));
  });
}

template <int kPixelBytes, class Destination>
void ReduceAlpha(const Bytes& pixels, Destination* destination) {
  // Blocks that would cross the lower or right edge are left out: 10 columns give 2 blocks.
  for (ptrdiff_t top = 0; top + 4 <= pixels.rows; top += 4) {
    for (ptrdiff_t left = 0; left + 4 <= pixels.columns; left += 4) {
      std::array<uint32_t, kPixelBytes> sums{};
      for (ptrdiff_t i = 0; i < 16; ++i) {
        const uint8_t* pixel = &pixels.At(top + i / 4, 0) + (left + i % 4) * kPixelBytes;
        sums[0] += pixel[0];
        // Weighting by opacity keeps transparent pixels from tinting the mean. The largest sum, 16
        // * 255 * 255 = 1040400, fits 32 bits.
        for (size_t k = 1; k < kPixelBytes; ++k) sums[k] += uint32_t{pixel[0]} * pixel[k];
      }
      const auto opacity = Share<Destination>(sums[0], 16 * kFull8);
      *destination++ = opacity;
      // An opacity that rounds to 0 also zeroes the other samples, even if sums[0] is slightly
      // above 0. The fineness of 1 rounds 16-bit means to whole byte levels.
      for (size_t k = 1; k < kPixelBytes; ++k)
        *destination++ = WeightedMean<Destination>(sums[k], opacity == 0 ? 0 : sums[0], 1);
    }
  }
}

template <class Destination>
void ReduceBox(const Bytes& source, const VPlaneDesc<Destination>& destination, uint8_t factor) {
  // A factor of 0 is copied too, which keeps it out of the divisor below.
  if (factor <= 1) return CopyWhole(source, destination);
  ComputePlane(destination, [=](ptrdiff_t row, ptrdiff_t column) {
    // The destination's size sets the number of blocks, so the source must have `factor` times as
    // many rows and columns.
    const int64_t sum = SumStridedRect(&source.At(row * factor, column * factor), factor, factor, source.column_bytes,
                                       source.row_bytes);
    return Share<Destination>(uint64_t(sum), uint64_t{factor} * factor * kFull8);
  });
}

template <class Destination>
void ReduceWeighted(const Bytes& source, const Bytes& weights, const VPlaneDesc<Destination>& destination,
                    uint8_t factor) {
  if (factor <= 1) return CopyWhole(source, destination);
  ComputePlane(destination, [=](ptrdiff_t row, ptrdiff_t column) {
    uint64_t sum = 0, total_weight = 0;
    for (ptrdiff_t v = row * factor; v < (row + 1) * factor; ++v) {
      for (ptrdiff_t h = column * factor; h < (column + 1) * factor; ++h) {
        const uint32_t weight = weights.At(v, h);
        total_weight += weight;
        sum += weight * source.At(v, h);
      }
    }
    // 16-bit results keep 1/256 of a byte level for a factor of 4, and 1/16 for others.
    return WeightedMean<Destination>(sum, total_weight, factor == 4 ? 256 : 16);
  });
}

#define INSTANTIATE_FROM_BYTES(Destination)             \
  INSTANTIATE_PROCEDURE(Reduce2<uint8_t, Destination>); \
  INSTANTIATE_PROCEDURE(ReduceBits4<Destination>);      \
  INSTANTIATE_PROCEDURE(ReduceAlpha<4, Destination>);   \
  INSTANTIATE_PROCEDURE(ReduceAlpha<5, Destination>);   \
  INSTANTIATE_PROCEDURE(ReduceBox<Destination>);        \
  INSTANTIATE_PROCEDURE(ReduceWeighted<Destination>)
INSTANTIATE_FROM_BYTES(uint8_t);
INSTANTIATE_FROM_BYTES(uint16_t);
INSTANTIATE_FROM_BYTES(float);
// Sources deeper than bytes are listed one by one. A pair without a line, such as float to
// uint8_t, won't link.
INSTANTIATE_PROCEDURE(Reduce2<uint16_t, uint16_t>);
INSTANTIATE_PROCEDURE(Reduce2<uint16_t, uint8_t>);
INSTANTIATE_PROCEDURE(Reduce2<float, float>);
INSTANTIATE_PROCEDURE(ReduceMasked2<uint8_t>);
INSTANTIATE_PROCEDURE(ReduceMasked2<uint16_t>);
#undef INSTANTIATE_FROM_BYTES

}  // namespace MemorySuite
