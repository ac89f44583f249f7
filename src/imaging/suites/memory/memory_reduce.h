// Smaller versions of planes by averaging, for previews and pyramids. Where the destination's type isn't named it is
// uint8_t, uint16_t or float.
#pragma once

#include <cstdint>

#include "imaging/suites/plane_desc.h"

namespace MemorySuite {

// Reduces to half the size. With a phase of 1 the first row or column stands alone, as does a last one that is left
// over; so a tile that begins at an odd place stays in step with its neighbours. Serves equal depths, bytes to the two
// deeper ones, and 16 bits to bytes.
template <class Source, class Destination>
void Reduce2(const VPlaneDesc<const Source>& source, const VPlaneDesc<Destination>& destination, int32_t row_phase,
             int32_t column_phase);

// The same, of the samples whose mask isn't 0, if there are any among the four. From bytes or 16 bits.
template <class Source>
void ReduceMasked2(const VPlaneDesc<const Source>& source, const VPlaneDesc<const Source>& mask,
                   const VPlaneDesc<uint8_t>& destination, int32_t row_phase, int32_t column_phase);

// The share of white in blocks of 4 x 4 bits; those at the edges may be smaller.
template <class Destination>
void ReduceBits4(const VPlaneDesc<const uint8_t>& bits, const VPlaneDesc<Destination>& destination);

// Whole blocks of 4 x 4 pixels, each of 4 or 5 bytes with the opacity first, by which the others are weighted. The
// results follow each other without gaps.
template <int kPixelBytes, class Destination>
void ReduceAlpha(const VPlaneDesc<const uint8_t>& pixels, Destination* destination);

// Blocks of `factor` x `factor` samples, as many as the destination holds. Where the weights are all 0 it gets 0. A
// factor of 1 copies the whole source, whatever the weights.
template <class Destination>
void ReduceBox(const VPlaneDesc<const uint8_t>& source, const VPlaneDesc<Destination>& destination, uint8_t factor);
template <class Destination>
void ReduceWeighted(const VPlaneDesc<const uint8_t>& source, const VPlaneDesc<const uint8_t>& weights,
                    const VPlaneDesc<Destination>& destination, uint8_t factor);

}  // namespace MemorySuite
