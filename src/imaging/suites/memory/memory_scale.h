// Copies at another size by picking pixels with an exact step. The destination tells the size of the copy.
#pragma once

#include <cstdint>

#include "imaging/suites/plane_desc.h"

namespace MemorySuite {

using BytePlane = VPlaneDesc<const uint8_t>;

// Copies between planes of one type, also uint32_t and uint64_t for whole pixels, or to a lesser depth.
template <class Source, class Destination>
void ScaleCopy(const VPlaneDesc<const Source>& source, const VPlaneDesc<Destination>& destination,
               const ScaleStep& step);

// These write into pixels of four bytes that follow each other: 0, a, b, c and a, b, c, d.
void ScaleInterleave3(const BytePlane& a, const BytePlane& b, const BytePlane& c, const VPlaneDesc<uint8_t>& pixels,
                      const ScaleStep& step);
void ScaleInterleave4(const BytePlane& a, const BytePlane& b, const BytePlane& c, const BytePlane& d,
                      const VPlaneDesc<uint8_t>& pixels, const ScaleStep& step);

// These read bits, of which a set one is black.
void ScaleCopyBits(const BytePlane& bits, const VPlaneDesc<uint8_t>& destination_bits, const ScaleStep& step);
void ScaleBitsTo8(const BytePlane& bits, const VPlaneDesc<uint8_t>& destination, const ScaleStep& step);
// Pixels of 0 and three grey samples, without gaps between the rows.
void ScaleBitsTo4x16(const BytePlane& bits, uint16_t* pixels, int32_t rows, int32_t columns, const ScaleStep& step);

// Clears the bits of the samples below `low` or above `high`. The source's samples follow each other.
void ScaleClearOutOfRange(const BytePlane& source, const VPlaneDesc<uint8_t>& bits, const ScaleStep& step, uint8_t low,
                          uint8_t high);

}  // namespace MemorySuite
