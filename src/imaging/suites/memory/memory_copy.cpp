/*
 * Copies, fills, tiles, inverts, looks up and byte-swaps samples that lie in rows. Row strides
 * count bytes, while steps between neighbouring samples count samples. The plain rectangles hand a
 * small lambda to ForRuns or ForSamples; the strided versions walk the rows themselves and pass on
 * to the rectangle version when their steps are 1. No state is kept between calls, and sizes and
 * tables aren't checked. The explicit instantiations at the end decide which sample types other
 * code can link to.
 */
#include <algorithm>
#include <array>
#include <cstring>

#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace MemorySuite {

void Move(const void* source, void* destination, size_t count) {
  // memmove must not get null pointers even for 0 bytes, so an empty move never reaches it.
  if (count != 0) std::memmove(destination, source, count);
}

template <class Sample>
void CopyRect(const Sample* source, Sample* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
              ptrdiff_t destination_row_bytes) {
  // Equal starts count as the same rectangle, whatever the two strides are, and nothing is
  // written.
  if (source == destination) return;
  const auto copy = [](ptrdiff_t count, const Sample* from, Sample* to) {
    // The count is in samples but memmove wants bytes: 10 uint16_t samples are 20 bytes. The two
    // ranges of one run may overlap.
    std::memmove(to, from, static_cast<size_t>(count) * sizeof(Sample));
  };
  ForRuns(rows, columns, copy, PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes});
}

namespace {

// The steps are template arguments where they are known, so that the loop can be vectorised.
template <class Sample, class SourceStep, class DestinationStep>
void CopySteps(const Sample* source, Sample* destination, ptrdiff_t count, SourceStep source_step,
               DestinationStep destination_step) {
  // Runs forwards without memmove's care for overlap, so a source that overlaps the destination
  // may be overwritten before it is read.
  for (ptrdiff_t i = 0; i < count; ++i) destination[i * destination_step] = source[i * source_step];
}

using One = std::integral_constant<ptrdiff_t, 1>;
using Four = std::integral_constant<ptrdiff_t, 4>;

template <class Sample>
void CopyRowStrided(const Sample* source, Sample* destination, ptrdiff_t count, ptrdiff_t source_step,
                    ptrdiff_t destination_step) {
  // Taking one sample out of each group of four, or putting one in, gets constant steps: with 4
  // and 1, destination[2] comes from source[8]. Other pairs work the same way with steps known
  // only at run time.
  if (source_step == 4 && destination_step == 1) return CopySteps(source, destination, count, Four{}, One{});
  if (source_step == 1 && destination_step == 4) return CopySteps(source, destination, count, One{}, Four{});
  CopySteps(source, destination, count, source_step, destination_step);
}

}  // namespace

template <class Sample>
void CopyStrided(const Sample* source, Sample* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_step) {
  if (columns < 1) return;
  // Samples without gaps on both sides can move in blocks.
  if (source_step == 1 && destination_step == 1) {
    return CopyRect(source, destination, rows, columns, source_row_bytes, destination_row_bytes);
  }
  const PlaneRows from{source, source_row_bytes};
  const PlaneRows to{destination, destination_row_bytes};
  for (ptrdiff_t row = 0; row < rows; ++row) {
    CopyRowStrided(from.Row(row), to.Row(row), columns, source_step, destination_step);
  }
}

// std::type_identity_t keeps `value` out of type deduction, so the pointer alone decides Sample
// and a plain 0 can fill uint16_t or float.
template <class Sample>
void Fill(Sample* destination, int32_t count, std::type_identity_t<Sample> value) {
  if (count > 0) std::fill_n(destination, count, value);
}

namespace {

template <size_t kSize>
void FillGroups(void* destination, int32_t count, const std::array<uint8_t, kSize> group) {
  // memcpy needs no alignment, so the groups may start at any address. The count is in groups: 3
  // groups of 4 write 12 bytes.
  for (ptrdiff_t i = 0; i < count; ++i) std::memcpy(static_cast<uint8_t*>(destination) + i * kSize, &group, kSize);
}

}  // namespace

void FillWords(void* destination, int32_t count, uint8_t b0, uint8_t b1, uint8_t b2, uint8_t b3) {
  // Bytes are copied rather than a word, so b0 gets the lowest address whatever the processor's
  // byte order.
  FillGroups(destination, count, std::array{b0, b1, b2, b3});
}

void Fill64(void* destination, int32_t count, const void* value) {
  std::array<uint8_t, 8> group;
  // Copied out first, so the value needn't be aligned and may lie inside the range being filled.
  // Its 8 bytes are read even if `count` is 0.
  std::memcpy(&group, value, sizeof group);
  FillGroups(destination, count, group);
}

template <class Sample>
void FillRect(Sample* destination, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
              std::type_identity_t<Sample> value) {
  const auto fill = [value](ptrdiff_t count, Sample* samples) { std::fill_n(samples, count, value); };
  ForRuns(rows, columns, fill, PlaneRows{destination, row_bytes});
}

template <class Sample>
void FillStrided(Sample* destination, int32_t rows, int32_t columns, ptrdiff_t row_bytes, ptrdiff_t step,
                 std::type_identity_t<Sample> value) {
  if (step == 1) return FillRect(destination, rows, columns, row_bytes, value);
  const PlaneRows plane{destination, row_bytes};
  for (ptrdiff_t row = 0; row < rows; ++row) {
    Sample* samples = plane.Row(row);
    // Samples between the steps keep their values: a step of 4 changes only indices 0, 4, 8 and so
    // on.
    for (ptrdiff_t i = 0; i < columns; ++i) samples[i * step] = value;
  }
}

template <class Sample>
void ReplicateTile(Sample* base, int32_t rows, int32_t columns, int32_t tile_rows, int32_t tile_columns,
                   ptrdiff_t row_bytes) {
  // A tile size of 0 would copy samples onto themselves and a negative one would read from further
  // on, so both do nothing.
  if (rows < 1 || columns < 1 || tile_rows < 1 || tile_columns < 1) return;
  const PlaneRows plane{base, row_bytes};
  for (ptrdiff_t row = 0; row < std::min(rows, tile_rows); ++row) {
    Sample* samples = plane.Row(row);
    // Must run forwards, as it reads what it has just written. With a tile of 3 columns, index 3
    // comes from 0, and index 6 from 3, which by then holds the same sample. A tile as wide as the
    // rectangle or wider leaves the row alone.
    for (ptrdiff_t i = tile_columns; i < columns; ++i) samples[i] = samples[i - tile_columns];
  }
  // Copies full rows, so the first loop must have completed the tile's rows. With 2 tile rows, row
  // 2 comes from row 0 and row 4 from row 2.
  for (ptrdiff_t row = tile_rows; row < rows; ++row) std::copy_n(plane.Row(row - tile_rows), columns, plane.Row(row));
}

template <class Sample>
void InvertRect(const Sample* source, Sample* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes) {
  // The narrow integers are widened for the subtraction and then cast back; inverting them twice
  // restores them.
  const auto invert = [](Sample from, Sample& to) { to = static_cast<Sample>(SampleDepth<Sample>::kFull - from); };
  ForSamples(rows, columns, invert, PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes});
}

void Invert(const uint8_t* source, uint8_t* destination, int32_t count) {
  // A single row has no next one to reach, so its own length serves as both strides.
  InvertRect(source, destination, 1, count, count, count);
}

void OrWords(uint32_t* words, int32_t count, uint32_t bits) {
  // Works on the value of a word, so the byte it touches depends on byte order: 0xFF000000 sets
  // the last byte in memory on a little-endian processor.
  for (ptrdiff_t i = 0; i < count; ++i) words[i] |= bits;
}

void LookupThreeOfFour(uint8_t* pixels, int32_t rows, int32_t columns, const uint8_t table[256], ptrdiff_t row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      uint8_t* pixel = pixels + row * row_bytes + 4 * i;
      // Works in place and leaves byte 3 of each pixel as it was.
      for (int channel = 0; channel < 3; ++channel) pixel[channel] = table[pixel[channel]];
    }
  }
}

void LookupRect16(const uint16_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, const uint16_t table[4097]) {
  // An array parameter is a pointer, so only the address is captured and the caller must see to
  // the 4097 entries.
  const auto look_up = [table](uint16_t from, uint16_t& to) { to = ReadCurve16(table, from); };
  ForSamples(rows, columns, look_up, PlaneRows{source, source_row_bytes},
             PlaneRows{destination, destination_row_bytes});
}

void LookupRect16Coarse(const uint16_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, const uint16_t table[257]) {
  const auto look_up = [table](uint16_t from, uint16_t& to) {
    // Entries are 257 input values apart. The highest input, 65535, gives index 255, and entry[1]
    // is then table[256], so all 257 entries must exist.
    const uint16_t* entry = table + from / 257;
    to = static_cast<uint16_t>(entry[0] + (from % 257 * (entry[1] - entry[0]) + 127) / 255);
  };
  ForSamples(rows, columns, look_up, PlaneRows{source, source_row_bytes},
             PlaneRows{destination, destination_row_bytes});
}

namespace {

template <class Unit>
Unit Swapped(Unit unit) {
  // Only sizes of 2, 4 and 8 have a branch that returns a value; SwapBytes24 handles three bytes
  // without this template.
  if constexpr (sizeof(Unit) == 2) return __builtin_bswap16(unit);
  if constexpr (sizeof(Unit) == 4) return __builtin_bswap32(unit);
  if constexpr (sizeof(Unit) == 8) return __builtin_bswap64(unit);
}

template <class Unit>
void SwapUnits(void* units, int32_t count) {
  auto* bytes = static_cast<uint8_t*>(units);
  for (ptrdiff_t i = 0; i < count; ++i) {
    Unit unit;
    // Going through a local variable lets the units lie at unaligned addresses.
    std::memcpy(&unit, bytes + i * sizeof(Unit), sizeof(Unit));
    unit = Swapped(unit);
    std::memcpy(bytes + i * sizeof(Unit), &unit, sizeof(Unit));
  }
}

}  // namespace

// Here and below the count is in units: 4 units of 16 bits are 8 bytes.
void SwapBytes16(void* units, int32_t count) { SwapUnits<uint16_t>(units, count); }
void SwapBytes32(void* units, int32_t count) { SwapUnits<uint32_t>(units, count); }
void SwapBytes64(void* units, int32_t count) { SwapUnits<uint64_t>(units, count); }

void SwapBytes24(void* units, int32_t count) {
  auto* bytes = static_cast<uint8_t*>(units);
  // Exchanging the outer bytes is enough to reverse three: 1 2 3 becomes 3 2 1.
  for (ptrdiff_t i = 0; i < count; ++i) std::swap(bytes[3 * i], bytes[3 * i + 2]);
}

// The compiler deduces Sample from the parameter types. The template bodies stand in this source
// file, so a further sample type needs a line below before callers can link.
#define INSTANTIATE(Sample)                                                                                        \
  template void CopyRect(const Sample*, Sample*, int32_t, int32_t, ptrdiff_t, ptrdiff_t);                          \
  template void CopyStrided(const Sample*, Sample*, int32_t, int32_t, ptrdiff_t, ptrdiff_t, ptrdiff_t, ptrdiff_t); \
  template void Fill(Sample*, int32_t, Sample);                                                                    \
  template void FillRect(Sample*, int32_t, int32_t, ptrdiff_t, Sample);                                            \
  template void FillStrided(Sample*, int32_t, int32_t, ptrdiff_t, ptrdiff_t, Sample);                              \
  template void ReplicateTile(Sample*, int32_t, int32_t, int32_t, int32_t, ptrdiff_t)
INSTANTIATE(uint8_t);
INSTANTIATE(uint16_t);
INSTANTIATE(uint32_t);
INSTANTIATE(float);
#undef INSTANTIATE

// Kept out of the macro, which would also make a uint32_t version.
template void InvertRect(const uint8_t*, uint8_t*, int32_t, int32_t, ptrdiff_t, ptrdiff_t);
template void InvertRect(const uint16_t*, uint16_t*, int32_t, int32_t, ptrdiff_t, ptrdiff_t);
template void InvertRect(const float*, float*, int32_t, int32_t, ptrdiff_t, ptrdiff_t);

}  // namespace MemorySuite
