// The blend suite's loops over runs of pixels, which lay them over a matte or scale their channels, and over bits.
// A packed pixel is four samples, the coverage first.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace BlendSuite {

// Lays packed pixels over white. An opaque one stays as it is; the coverage of the others becomes 0.
template <class Sample>
using PackedMatteLoop = void(Sample* pixels, int32_t count);
extern PackedMatteLoop<uint8_t>&MatteWhitePacked8, &MatteLabPacked8;
extern PackedMatteLoop<uint16_t>&MatteWhitePacked16, &MatteLabPacked16;
extern PackedMatteLoop<float>& MatteWhitePackedF;

// Lays pixels of one or four samples over white, all samples alike; the mask has one coverage for each pixel.
template <class Sample>
using MaskedMatteLoop = void(Sample* pixels, const Sample* mask, int32_t count);
extern MaskedMatteLoop<uint8_t>&MatteWhiteMasked8, &MatteWhiteMasked8x4;
extern MaskedMatteLoop<uint16_t>&MatteWhiteMasked16, &MatteWhiteMasked16x4;
extern MaskedMatteLoop<float>& MatteWhiteMaskedF;

// The same for pixels of 1, 3 or 4 channels; other counts do nothing.
using InterleavedMatteLoop = void(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t channels,
                                  int32_t count);
extern InterleavedMatteLoop &MatteWhiteInterleaved8, &MatteBlackInterleaved8, &MatteGreyInterleaved8;

// Multiplies the three colours of packed pixels.
void ScaleChannels16(uint16_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                     const std::array<uint16_t, 3>& factors);

// The matrix is given row by row. The planes may be the same.
void Matrix3F(const std::array<const float*, 3>& source, const std::array<float*, 3>& destination, int32_t rows,
              int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, const float matrix[9]);

// Joins the bits whose mask is 128 or more.
using BitLoop = void(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                     int32_t source_bit_offset, int32_t destination_bit_offset, ptrdiff_t source_row_bytes,
                     ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);
extern BitLoop &CopyBitsThroughMask, &OrBitsThroughMask, &AndBitsThroughMask;

}  // namespace BlendSuite
