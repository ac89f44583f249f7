// Fills, copies, maps, compares and sums runs and rectangles of samples, and packs planes into pixels and back. Bits,
// scaled copies, reductions and gradients have headers of their own.
//
// A rectangle is the address of its first sample, rows, columns and the signed distance in bytes from one row to the
// next; 0 repeats one row. Steps count samples. Nothing happens when rows or columns are below 1. The templates serve
// uint8_t, uint16_t, uint32_t and float samples.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <type_traits>

#include "imaging/suites/plane_desc.h"
#include "imaging/suites/suite_table.h"

namespace MemorySuite {

// --- Filling and copying

// The ranges may overlap.
void Move(const void* source, void* destination, size_t count);

// Does nothing when both addresses are equal, even with different row bytes.
template <class Sample>
void CopyRect(const Sample* source, Sample* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
              ptrdiff_t destination_row_bytes);

// Takes one channel out of interleaved pixels or puts it back. A source step of 0 repeats each row's first sample.
template <class Sample>
void CopyStrided(const Sample* source, Sample* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_step);

template <class Sample>
void Fill(Sample* destination, int32_t count, std::type_identity_t<Sample> value);

// Groups of four bytes in this order, and of the eight bytes at `value`; the addresses need not be aligned.
void FillWords(void* destination, int32_t count, uint8_t b0, uint8_t b1, uint8_t b2, uint8_t b3);
void Fill64(void* destination, int32_t count, const void* value);

template <class Sample>
void FillRect(Sample* destination, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
              std::type_identity_t<Sample> value);

template <class Sample>
void FillStrided(Sample* destination, int32_t rows, int32_t columns, ptrdiff_t row_bytes, ptrdiff_t step,
                 std::type_identity_t<Sample> value);

// Fills the rectangle with copies of its top left tile; memory beside the rectangle stays as it is.
template <class Sample>
void ReplicateTile(Sample* base, int32_t rows, int32_t columns, int32_t tile_rows, int32_t tile_columns,
                   ptrdiff_t row_bytes);

// --- Changing samples; source and destination may be the same

// Full scale minus each sample: 255, 32768 or 1.0.
template <class Sample>
void InvertRect(const Sample* source, Sample* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes);
void Invert(const uint8_t* source, uint8_t* destination, int32_t count);

void OrWords(uint32_t* words, int32_t count, uint32_t bits);

void Lookup(const uint8_t* source, uint8_t* destination, int32_t count, const uint8_t table[256]);
void LookupRect(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, const uint8_t table[256]);
// Works in place, on pixels of four bytes; the last one stays.
void LookupThreeOfFour(uint8_t* pixels, int32_t rows, int32_t columns, const uint8_t table[256], ptrdiff_t row_bytes);

// Maps 16-bit samples through a curve with one entry for every eighth level.
void LookupRect16(const uint16_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, const uint16_t table[4097]);
// Maps samples up to 65535 through a curve with one entry for every 257th level.
void LookupRect16Coarse(const uint16_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, const uint16_t table[257]);

// Reverse the byte order of each unit, in place; the address need not be aligned.
void SwapBytes16(void* units, int32_t count);
void SwapBytes32(void* units, int32_t count);
void SwapBytes64(void* units, int32_t count);
// Exchanges red and blue in pixels of three bytes.
void SwapBytes24(void* units, int32_t count);

// --- Looking at samples

// True for an empty rectangle.
template <class Sample>
bool RectEquals(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                std::type_identity_t<Sample> value);
bool AllBytesEqual(const uint8_t* bytes, int32_t count, uint8_t value);

bool RectsEqual(const uint8_t* a, const uint8_t* b, int32_t rows, int32_t columns, ptrdiff_t a_row_bytes,
                ptrdiff_t b_row_bytes);

// The value that all samples have, if there is one; 0 for an empty rectangle.
template <class Sample>
std::optional<Sample> UniformValue(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
std::optional<uint8_t> UniformByte(const uint8_t* bytes, int32_t count);

int64_t SumRect(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
int64_t SumRect16(const uint16_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
float SumRectFloat(const float* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
int64_t SumStridedRect(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t step, ptrdiff_t row_bytes);
int64_t SumLookupRect(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                      const uint8_t table[256]);
// 255 for each clear bit, which is white.
int64_t SumBitsRect(const uint8_t* bits, int32_t rows, int32_t columns, ptrdiff_t row_bytes, int32_t bit_offset);

template <class Sample>
int64_t CountNonZeroRect(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes);

template <class Sample>
using SumOf = std::conditional_t<std::is_same_v<Sample, float>, float, int64_t>;

// Adds the samples where the mask isn't 0 to `sum`, and their number to `count`.
template <class Sample>
void MaskedSumRect(const Sample* samples, const Sample* mask, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                   ptrdiff_t mask_row_bytes, int64_t& count, SumOf<Sample>& sum);

// Rows and columns from `top` and `left` up to, not including, `bottom` and `right`.
struct CRect {
  int32_t top = 0;
  int32_t left = 0;
  int32_t bottom = 0;
  int32_t right = 0;

  bool IsEmpty() const { return bottom <= top || right <= left; }
  bool operator==(const CRect&) const = default;
};

// The smallest rectangle around all samples that differ from `value`; (rows, columns, 0, 0) when there are none.
template <class Sample>
CRect FindBoundsRect(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                     std::type_identity_t<Sample> value);
// The same around all bytes that aren't white, or aren't black.
CRect FindNonExtremeBounds(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes, bool white);

// Finds the bounds of the samples of at least half of full scale, or whose inverse is; NaNs count both ways. `bounds`
// comes with the top and left of the plane, and stays when the answer is false: there are none.
template <class Sample>
bool FindThresholdBounds(const VPlaneDesc<const Sample>& plane, CRect& bounds, bool invert);

// --- Planes and pixels of four samples; all planes share their row bytes

// Pixels of 0, a, b, c.
template <class Sample>
void Interleave3(const Sample* a, const Sample* b, const Sample* c, Sample* pixels, int32_t rows, int32_t columns,
                 ptrdiff_t plane_row_bytes, ptrdiff_t pixel_row_bytes);
// Pixels of a, b, c, d.
template <class Sample>
void Interleave4(const Sample* a, const Sample* b, const Sample* c, const Sample* d, Sample* pixels, int32_t rows,
                 int32_t columns, ptrdiff_t plane_row_bytes, ptrdiff_t pixel_row_bytes);
// Skips the first sample of each pixel.
template <class Sample>
void Deinterleave3(const Sample* pixels, Sample* a, Sample* b, Sample* c, int32_t rows, int32_t columns,
                   ptrdiff_t pixel_row_bytes, ptrdiff_t plane_row_bytes);
template <class Sample>
void Deinterleave4(const Sample* pixels, Sample* a, Sample* b, Sample* c, Sample* d, int32_t rows, int32_t columns,
                   ptrdiff_t pixel_row_bytes, ptrdiff_t plane_row_bytes);

// Code "memo", 138 slots.
SuiteTable Table();

}  // namespace MemorySuite
