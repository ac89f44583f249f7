/*
 * Changes the depth of sample planes among bytes, 16 bits and floats, and the range of 16-bit
 * samples in place. Conversions to fewer bits in whole rows go through Narrowing, which uses the
 * plain plane loop or, with `dither`, adds noise before it cuts the fraction off. Widening and
 * stepped conversions hand a sample converter to the shared loops. The in-place changes differ in
 * the small function that they pass down, mostly through ChangeStepped.
 */
#include <algorithm>
#include <array>
#include <type_traits>

#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"
#include "imaging/suites/stepped_loops.h"

namespace ConversionSuite {
namespace {

// `noise` runs to 32767, and stands in for the half that rounds.
template <class Destination, class Source>
Destination Dither(Source x, uint32_t noise) {
  // Cutting off after adding noise rounds up the more often, the larger the fraction is. A 16-bit
  // 16384 comes to 127.5 of 255, so it gives 127 for noise below 16384 and 128 from there on. Full
  // scale holds still: (32768 * 255 + 32767) >> 15 is 255.
  if constexpr (std::is_same_v<Source, float>) {
    return Destination(ClampUnit(x) * SampleDepth<Destination>::kFull + noise / 32768.0);
  } else {
    return Destination((x * 255u + noise) >> 15);
  }
}

// Holds what the planes of one conversion share. It is filled from brace lists below, so the order
// of the fields matters.
template <class Source, class Destination, size_t kPlanes>
struct Narrowing {
  std::array<const Source*, kPlanes> sources;
  std::array<Destination*, kPlanes> destinations;
  int32_t rows;
  ptrdiff_t source_row_bytes;
  ptrdiff_t destination_row_bytes;

  void Run(int32_t columns, bool dither) const {
    // Leaves before a NoiseReader exists, so an empty rectangle doesn't move the noise.
    if (rows < 1 || columns < 1) return;
    if (dither) return DitherColumns(0, columns);
    for (size_t k = 0; k < kPlanes; ++k) {
      ConvertPlane<ConvertSample<Destination, Source>>(sources[k], destinations[k], rows, columns, source_row_bytes,
                                                       destination_row_bytes);
    }
  }

  // The recursion takes the left half and the loop goes on with the rest: of 5 columns 2 go left
  // and 3 stay, so none is lost. A strip runs down through all rows before the next begins, so the
  // strip width decides which noise a pixel gets.
  void DitherColumns(ptrdiff_t first, ptrdiff_t count) const {
    // A strip is so narrow that the noise of a row surely lies in the table, even if it begins at the ring's end.
    while (count > 1 && 4 * count > GetRandomTableCount() - GetRandomTableSize()) {
      DitherColumns(first, count / 2);
      first += count / 2;
      count -= count / 2;
    }
    NoiseReader noise;
    for (ptrdiff_t row = 0; row < rows; ++row) {
      // WordAt takes offsets in bytes. An odd start moves up by one, so that the words lie at even
      // offsets.
      noise.Advance(noise.GetOffset() % 2);
      for (size_t k = 0; k < kPlanes; ++k) {
        const Source* from = PlaneRows{sources[k], source_row_bytes}.Row(row) + first;
        Destination* to = PlaneRows{destinations[k], destination_row_bytes}.Row(row) + first;
        // The mask leaves 15 bits, the range that Dither counts on.
        for (size_t i = 0; i < size_t(count); ++i) to[i] = Dither<Destination>(from[i], noise.WordAt(2 * i) & 32767u);
      }
      // Moves on once per row, after the last plane. Doing so within the loop over planes would
      // give the samples of a pixel different noise.
      noise.Advance(2 * size_t(count));
      noise.WrapAtEnd();
    }
    noise.Store();
  }
};

uint16_t Rescale(uint32_t x, uint32_t from_max, uint16_t to_max) {
  // Keeps the division below from a divisor of 0.
  if (from_max == 0) return 0;
  // The callers pass 16-bit limits, so the sum is at most 65535 * 65535 + 32767, which still fits
  // 32 bits. Half the divisor makes it round: 2 of 3 on a scale of 100 gives (200 + 1) / 3 = 67.
  return x > from_max ? to_max : uint16_t((x * to_max + from_max / 2) / from_max);
}

// The cast keeps the low 16 bits, so a negative result is stored as the bits of an int16_t.
template <class Change>
void ChangeStepped(uint16_t* samples, ptrdiff_t step, int32_t count, const Change& change) {
  for (ptrdiff_t i = 0; i < count; ++i) samples[i * step] = uint16_t(change(samples[i * step]));
}

}  // namespace

#define DEFINE_NARROWING(Name, Source, Destination)                                                                    \
  void Name(const Source* source, Destination* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes, \
            ptrdiff_t destination_row_bytes, bool dither) {                                                            \
    Narrowing<Source, Destination, 1>{{source}, {destination}, rows, source_row_bytes, destination_row_bytes}.Run(     \
        columns, dither);                                                                                              \
  }
DEFINE_NARROWING(Plane16To8, uint16_t, uint8_t)
DEFINE_NARROWING(FloatToPlane8, float, uint8_t)
DEFINE_NARROWING(FloatToPlane16, float, uint16_t)
#undef DEFINE_NARROWING

void RGB16ToRGB8(const uint16_t* red16, const uint16_t* green16, const uint16_t* blue16, uint8_t* red, uint8_t* green,
                 uint8_t* blue, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes, bool dither) {
  // One Narrowing for three planes, since three separate calls would each move the noise on.
  const Narrowing<uint16_t, uint8_t, 3> narrowing{
      {red16, green16, blue16}, {red, green, blue}, rows, source_row_bytes, destination_row_bytes};
  narrowing.Run(columns, dither);
}

void Plane8To16(const uint8_t* source, uint16_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes) {
  ConvertPlane<Sample8To16>(source, destination, rows, columns, source_row_bytes, destination_row_bytes);
}

void Plane8ToFloat(const uint8_t* source, float* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                   ptrdiff_t destination_row_bytes) {
  ConvertPlane<Sample8ToFloat>(source, destination, rows, columns, source_row_bytes, destination_row_bytes);
}

void Plane16ToFloat(const uint16_t* source, float* destination, int32_t rows, int32_t columns,
                    ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  ConvertPlane<Sample16ToFloat>(source, destination, rows, columns, source_row_bytes, destination_row_bytes);
}

template <class Source, class Destination>
void ConvertDepthStepped(const Source* source, Destination* destination, int32_t rows, int32_t columns,
                         ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                         ptrdiff_t destination_step) {
  ConvertStepped<ConvertSample<Destination, Source>>(source, destination, rows, columns, source_row_bytes,
                                                     destination_row_bytes, source_step, destination_step);
}

// Covers both directions, so the three uses below give the six pairs of different depths.
#define INSTANTIATE(A, B)                           \
  INSTANTIATE_PROCEDURE(ConvertDepthStepped<A, B>); \
  INSTANTIATE_PROCEDURE(ConvertDepthStepped<B, A>)
INSTANTIATE(uint8_t, uint16_t);
INSTANTIATE(uint8_t, float);
INSTANTIATE(uint16_t, float);
#undef INSTANTIATE

void RescalePlane16(uint16_t* samples, uint16_t from_max, uint16_t to_max, int32_t rows, int32_t columns,
                    ptrdiff_t row_bytes) {
  RescalePlane16Stepped(samples, from_max, to_max, rows, columns, 1, row_bytes);
}

void RescalePlane16Stepped(uint16_t* samples, uint16_t from_max, uint16_t to_max, int32_t rows, int32_t columns,
                           ptrdiff_t step, ptrdiff_t row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    ChangeStepped(PlaneRows{samples, row_bytes}.Row(row), step, columns,
                  [=](uint16_t x) { return Rescale(x, from_max, to_max); });
  }
}

void ClampPlane16(uint16_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  ForSamples(
      rows, columns, [](uint16_t& x) { x = std::min<uint16_t>(x, kFull16); }, PlaneRows{samples, row_bytes});
}

// Doubles and shifts down: 0 becomes -32768, 16384 becomes 0. 32768 would come to 32768, one more
// than int16_t holds, and is cut to 32767.
void Unsigned16ToSigned(uint16_t* samples, ptrdiff_t step, int32_t count) {
  ChangeStepped(samples, step, count, [](int x) { return std::min(2 * x - kFull16, kFull16 - 1); });
}

// Undoes Unsigned16ToSigned exactly for 0 to 32768. The 1 added to what isn't negative brings
// 32767 back to 32768, while an even 2 still gives 3 / 2 = 1 and so 16385.
void SignedToUnsigned16(uint16_t* samples, ptrdiff_t step, int32_t count) {
  ChangeStepped(samples, step, count, [](uint16_t bits) {
    const int x = int16_t(bits);
    return (x >= 0 ? x + 1 : x) / 2 + kFull16 / 2;
  });
}

void HalvePlane16(uint16_t* samples, ptrdiff_t step, int32_t count) {
  ChangeStepped(samples, step, count, [](int x) { return x >> 1; });
}

}  // namespace ConversionSuite
