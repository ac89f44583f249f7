/*
 * Lays pixels over a white, black, grey or neutral matte, copies bits through a mask, and scales
 * or transforms colour channels. The matte loops take the coverage either from the first sample of
 * a packed pixel or from a separate mask, and hand each colour with it to a formula chosen at
 * compile time. The references fix depth, channel count and matte, while the last two functions
 * walk whole planes by row bytes.
 */
#include "imaging/suites/blend/matte_loops.h"

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/blend/matte_formulas.h"
#include "imaging/suites/row_loops.h"

namespace BlendSuite {
namespace {

constexpr int32_t kPacked = 4;

// The a and b of Lab fade to the middle, alike from both sides.
template <class Sample>
Sample OverNeutral(Sample color, Sample alpha) {
  // The distance from the middle is signed, so it is scaled by MulSigned and not by the unsigned
  // product of the other mattes. With 8 bits and coverage 0, a value of 200 goes to 128.
  constexpr int32_t kHalf = SampleDepth<Sample>::kHalf;
  return static_cast<Sample>(kHalf + MulSigned(color - kHalf, alpha));
}

// The first colour is red or lightness, and white is its top in both.
template <class Sample, auto kOtherColors = MatteFormula<Sample>::OverWhite>
void MattePacked(Sample* pixels, int32_t count) {
  for (ptrdiff_t i = 0; i < count; ++i) {
    Sample* pixel = pixels + kPacked * i;
    // The coverage is copied first because its place in the pixel is cleared before the colours
    // are worked out.
    const Sample alpha = pixel[0];
    // Opaque pixels keep their full coverage, the rest end with 0. A second run would therefore
    // take the matted pixels for empty ones and turn them into plain matte.
    if (alpha == SampleDepth<Sample>::kFull) continue;
    pixel[0] = 0;
    // For example, 8-bit colour 55 at coverage 128 is 200 below white; about 100 of that remains,
    // which gives 155.
    pixel[1] = MatteFormula<Sample>::OverWhite(pixel[1], alpha);
    pixel[2] = kOtherColors(pixel[2], alpha);
    pixel[3] = kOtherColors(pixel[3], alpha);
  }
}

// Each sample is read and written at the same index and depends on no other colour, so source and
// destination may be the same buffer, as MatteMasked passes them. The mask advances by one for
// each pixel, not for each channel.
template <auto kOver, int32_t kChannels, class Sample>
void MattePixels(const Sample* source, Sample* destination, const Sample* mask, int32_t count) {
  for (ptrdiff_t i = 0; i < count; ++i) {
    const Sample alpha = mask[i];
    for (ptrdiff_t at = i * kChannels; at < (i + 1) * kChannels; ++at) destination[at] = kOver(source[at], alpha);
  }
}

template <int32_t kChannels, class Sample>
void MatteMasked(Sample* pixels, const Sample* mask, int32_t count) {
  MattePixels<MatteFormula<Sample>::OverWhite, kChannels>(pixels, pixels, mask, count);
}

// The channel count is settled once for the run, so the inner loop of MattePixels has a fixed
// length.
template <auto kOver>
void MatteInterleaved(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t channels,
                      int32_t count) {
  if (channels == 1) MattePixels<kOver, 1>(source, destination, mask, count);
  if (channels == 3) MattePixels<kOver, 3>(source, destination, mask, count);
  if (channels == 4) MattePixels<kOver, 4>(source, destination, mask, count);
}

// To "or" copies the set bits only, and to "and" the clear ones.
template <bool kCopiesSet, bool kCopiesClear>
void CopyBits(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
              int32_t source_bit_offset, int32_t destination_bit_offset, ptrdiff_t source_row_bytes,
              ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      // The mask has one whole sample for each bit and starts at its row's first byte; the bit
      // offsets apply to source and destination only, afresh in each row.
      if (mask[row * mask_row_bytes + i] < SampleDepth<uint8_t>::kHalf) continue;
      const bool bit = GetBit(source + row * source_row_bytes, source_bit_offset + i);
      // With only set bits copied, a clear source bit leaves the destination alone, which amounts
      // to d | s; with only clear bits copied, a set one does, which amounts to d & s.
      if (bit ? kCopiesSet : kCopiesClear) {
        PutBit(destination + row * destination_row_bytes, destination_bit_offset + i, bit);
      }
    }
  }
}

}  // namespace

PackedMatteLoop<uint8_t>& MatteWhitePacked8 = MattePacked<uint8_t>;
PackedMatteLoop<uint8_t>& MatteLabPacked8 = MattePacked<uint8_t, OverNeutral<uint8_t>>;
MaskedMatteLoop<uint8_t>& MatteWhiteMasked8 = MatteMasked<1>;
MaskedMatteLoop<uint8_t>& MatteWhiteMasked8x4 = MatteMasked<kPacked>;

PackedMatteLoop<uint16_t>& MatteWhitePacked16 = MattePacked<uint16_t>;
PackedMatteLoop<uint16_t>& MatteLabPacked16 = MattePacked<uint16_t, OverNeutral<uint16_t>>;
MaskedMatteLoop<uint16_t>& MatteWhiteMasked16 = MatteMasked<1>;
MaskedMatteLoop<uint16_t>& MatteWhiteMasked16x4 = MatteMasked<kPacked>;

PackedMatteLoop<float>& MatteWhitePackedF = MattePacked<float>;
MaskedMatteLoop<float>& MatteWhiteMaskedF = MatteMasked<1>;
InterleavedMatteLoop& MatteWhiteInterleaved8 = MatteInterleaved<MatteFormula<uint8_t>::OverWhite>;
InterleavedMatteLoop& MatteBlackInterleaved8 = MatteInterleaved<MatteFormula<uint8_t>::OverBlack>;
InterleavedMatteLoop& MatteGreyInterleaved8 = MatteInterleaved<MatteFormula<uint8_t>::OverGray>;
BitLoop& CopyBitsThroughMask = CopyBits<true, true>;
BitLoop& OrBitsThroughMask = CopyBits<true, false>;
BitLoop& AndBitsThroughMask = CopyBits<false, true>;

void ScaleChannels16(uint16_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                     const std::array<uint16_t, 3>& factors) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    uint16_t* pixel = PlaneRows{pixels, row_bytes}.Row(row);
    for (int32_t i = 0; i < columns; ++i, pixel += kPacked) {
      // Sample 0 is the coverage and stays as it is, so factor c belongs to sample c + 1.
      for (size_t c = 0; c < factors.size(); ++c) pixel[c + 1] = Mul15(pixel[c + 1], factors[c]);
    }
  }
}

void Matrix3F(const std::array<const float*, 3>& source, const std::array<float*, 3>& destination, int32_t rows,
              int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, const float matrix[9]) {
  const auto from = [&](size_t p) { return PlaneRows{source[p], source_row_bytes}; };
  const auto to = [&](size_t p) { return PlaneRows{destination[p], destination_row_bytes}; };
  // The inputs are taken by value, so all three results come from the old colours even when x, y
  // and z lie in the source planes. A matrix that swaps the first two planes turns 0.2 and 0.7
  // into 0.7 and 0.2; read again after x was stored, both would be 0.7. Results aren't clamped.
  const auto transform = [matrix](double a, double b, double c, float& x, float& y, float& z) {
    const auto product = [=](const float* row) { return static_cast<float>(row[0] * a + row[1] * b + row[2] * c); };
    x = product(matrix);
    y = product(matrix + 3);
    z = product(matrix + 6);
  };
  ForSamples(rows, columns, transform, from(0), from(1), from(2), to(0), to(1), to(2));
}

}  // namespace BlendSuite
