/*
 * Converts between packed samples and whole bytes or words, and examines and splits pixels of four
 * bytes. The unpackers share Unpack, which picks one channel out of interleaved samples by a first
 * index and a step, and differ in the reader they give it. The pixel tests share AllPixels, which
 * stops at the first row with a pixel that fails. SplitMatteAlpha works out alpha from two
 * renderings of a picture and gathers facts about the result in flags that the caller sets up.
 */
#include <algorithm>
#include <array>

#include "imaging/suites/file/file_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"

namespace FileSuite {
namespace {

// Samples lie from the highest bits down and must not cross a byte, so kBits has to divide 8. For
// 2 bits, index 5 starts at bit 10: byte 1, shifted right by 8 - 2 - 2 = 4.
template <int kBits>
int PackedSample(const uint8_t* row, ptrdiff_t index) {
  const ptrdiff_t bit = index * kBits;
  return row[bit >> 3] >> (8 - kBits - (bit & 7)) & ((1 << kBits) - 1);
}

template <class Sample, class Read>
void Unpack(const uint8_t* source, PlaneRows<Sample> destination, int32_t rows, int32_t columns, int32_t first_sample,
            int32_t sample_step, ptrdiff_t source_row_bytes, const Read& read) {
  for (ptrdiff_t row = 0; row < rows; ++row, source += source_row_bytes) {
    Sample* samples = destination.Row(row);
    for (ptrdiff_t i = 0; i < columns; ++i) samples[i] = Sample(read(source, first_sample + i * sample_step));
  }
}

using Pixel = std::array<uint8_t, 4>;

// An area without pixels passes any test. The check of columns also keeps the range from ending
// before it begins.
template <class Test>
bool AllPixels(const uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes, const Test& test) {
  for (ptrdiff_t row = 0; row < rows && columns > 0; ++row) {
    const auto* first = reinterpret_cast<const Pixel*>(pixels + row * row_bytes);
    if (!std::all_of(first, first + columns, test)) return false;
  }
  return true;
}

bool IsBlackOrWhite(uint8_t sample) { return sample == 0 || sample == kFull8; }

}  // namespace

// The limit grows from 32768 without memory to 65536 at 8388608 bytes. A negative preference takes
// the limit itself; others are held between 1024 and the limit, so 0 gives 1024.
int32_t ChooseBufferSize(int32_t preferred, int32_t memory) {
  const int32_t largest = std::min(memory / 256 + 32768, 65536);
  return preferred < 0 ? largest : std::max(std::min(preferred, largest), 1024);
}

template <int kBits>
void UnpackSamples(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t first_sample,
                   int32_t sample_step, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool scale) {
  // For a full level of 255 the factors are 255, 85 and 17 for 1, 2 and 4 bits. They divide
  // evenly, so the highest packed value lands exactly on full.
  const int factor = scale ? kFull8 / ((1 << kBits) - 1) : 1;
  Unpack(source, PlaneRows{destination, destination_row_bytes}, rows, columns, first_sample, sample_step,
         source_row_bytes, [factor](const uint8_t* row, ptrdiff_t i) { return PackedSample<kBits>(row, i) * factor; });
}

template void UnpackSamples<1>(const uint8_t*, uint8_t*, int32_t, int32_t, int32_t, int32_t, ptrdiff_t, ptrdiff_t,
                               bool);
template void UnpackSamples<2>(const uint8_t*, uint8_t*, int32_t, int32_t, int32_t, int32_t, ptrdiff_t, ptrdiff_t,
                               bool);
template void UnpackSamples<4>(const uint8_t*, uint8_t*, int32_t, int32_t, int32_t, int32_t, ptrdiff_t, ptrdiff_t,
                               bool);

void Unpack12Bit(const uint8_t* source, uint16_t* destination, int32_t rows, int32_t columns, int32_t first_sample,
                 int32_t sample_step, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  const auto read = [](const uint8_t* row, ptrdiff_t i) {
    // Three nibbles make a sample, the highest first, so odd samples may start in the middle of a
    // byte: AB CD EF holds ABC and DEF.
    const int value =
        PackedSample<4>(row, 3 * i) << 8 | PackedSample<4>(row, 3 * i + 1) << 4 | PackedSample<4>(row, 3 * i + 2);
    // Adding 2047, just under half the divisor, rounds to nearest; 0 stays 0 and 4095 becomes
    // kFull16.
    return (value * kFull16 + 2047) / 4095;
  };
  Unpack(source, PlaneRows{destination, destination_row_bytes}, rows, columns, first_sample, sample_step,
         source_row_bytes, read);
}

// Samples must be below 1 << kBits, as higher bits would be added into the neighbour before. A
// last byte that isn't full is padded with zeros at its low end: 1, 2, 3 in 4 bits give 0x12,
// 0x30.
template <int kBits>
void PackRow(const uint8_t* source, uint8_t* destination, int32_t count) {
  constexpr int kPerByte = 8 / kBits;
  for (ptrdiff_t first = 0; first < count; first += kPerByte) {
    int byte = 0;
    for (ptrdiff_t i = first; i < first + kPerByte; ++i) byte = (byte << kBits) + (i < count ? source[i] : 0);
    *destination++ = uint8_t(byte);
  }
}

template void PackRow<2>(const uint8_t*, uint8_t*, int32_t);
template void PackRow<4>(const uint8_t*, uint8_t*, int32_t);

void UnpackRGB555(const uint8_t* words, uint8_t* red, uint8_t* green, uint8_t* blue, int32_t count) {
  // Repeating the top three bits below the five spreads the range evenly: 31 becomes 248 + 7 =
  // 255, and 16 becomes 128 + 4 = 132. The mask drops the bits of the other channels.
  const auto widen = [](int bits) { return uint8_t((bits & 31) << 3 | (bits & 31) >> 2); };
  for (ptrdiff_t i = 0; i < count; ++i) {
    const int word = words[2 * i] << 8 | words[2 * i + 1];
    red[i] = widen(word >> 10);
    green[i] = widen(word >> 5);
    blue[i] = widen(word);
  }
}

// Drops the low three bits of each channel and leaves the top bit of the word 0. Words from
// UnpackRGB555 come back the same but for that top bit.
void PackRGB555(const uint8_t* red, const uint8_t* green, const uint8_t* blue, uint8_t* words, int32_t count) {
  for (ptrdiff_t i = 0; i < count; ++i) {
    const int word = red[i] >> 3 << 10 | green[i] >> 3 << 5 | blue[i] >> 3;
    words[2 * i] = uint8_t(word >> 8);
    words[2 * i + 1] = uint8_t(word);
  }
}

// Called for one plane after the other, from the highest bit down; `bits` holds one bit per byte,
// as 0 or 1. Planes of 1, 0, 1 turn a sample of 0 into 5.
void ShiftInBitPlane(const uint8_t* bits, uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  const auto shift_in = [](uint8_t bit, uint8_t& sample) { sample = uint8_t(2 * sample + bit); };
  ForSamples(rows, columns, shift_in, PlaneRows{bits, row_bytes}, PlaneRows{samples, row_bytes});
}

// Turns signed bytes into unsigned ones with an offset of 128, and back: -128 becomes 0, and 0
// becomes 128.
void FlipSignBit8(uint8_t* samples, ptrdiff_t step, int32_t count) {
  for (ptrdiff_t i = 0; i < count; ++i) samples[i * step] ^= 0x80;
}

bool TestEqualChannels(const uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  return AllPixels(pixels, rows, columns, row_bytes, [](const Pixel& p) { return p[1] == p[2] && p[1] == p[3]; });
}

// Looks at byte 1 alone, so it speaks for the whole colour only where TestEqualChannels holds.
bool TestBlackWhiteChannel(const uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  return AllPixels(pixels, rows, columns, row_bytes, [](const Pixel& p) { return IsBlackOrWhite(p[1]); });
}

// Answers true as soon as one first byte isn't 0, and false for an area without pixels.
bool TestFirstByteSet(const uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  return !AllPixels(pixels, rows, columns, row_bytes, [](const Pixel& p) { return p[0] == 0; });
}

// The colour planes come in with the picture over white and go out with the colour as it is over
// black. Flags are only ever changed one way, so the caller starts with any_transparent false and
// the other two true, and can carry them on over several pieces.
void SplitMatteAlpha(const uint8_t* pixels, uint8_t* red, uint8_t* green, uint8_t* blue, uint8_t* alpha, int32_t rows,
                     int32_t columns, ptrdiff_t pixel_row_bytes, ptrdiff_t plane_row_bytes, bool& any_transparent,
                     bool& all_gray, bool& all_black_white) {
  const auto split = [&](const Pixel& over_black, uint8_t& r, uint8_t& g, uint8_t& b, uint8_t& a) {
    // What white adds to a sample is the part that alpha leaves open. With full at 255, 100 over
    // black and 150 over white give 255 - 50 = 205, and 150 - 50 = 100 remains. The largest of the
    // three differences is used, so the subtraction below can't go under 0 in any channel.
    a = Clamp8(kFull8 + std::max({over_black[1] - r, over_black[2] - g, over_black[3] - b}));
    if (a != kFull8) any_transparent = true;
    if (a != 0) {
      for (uint8_t* sample : {&r, &g, &b}) *sample = uint8_t(*sample - (kFull8 - a));
    }
    // Once a coloured pixel was seen, all_black_white has been cleared along with all_gray, and
    // nothing is left to find out.
    if (!all_gray) return;
    all_gray = r == g && r == b;
    if (!all_gray || !IsBlackOrWhite(r) || !IsBlackOrWhite(a)) all_black_white = false;
  };
  ForSamples(rows, columns, split, PlaneRows{reinterpret_cast<const Pixel*>(pixels), pixel_row_bytes},
             PlaneRows{red, plane_row_bytes}, PlaneRows{green, plane_row_bytes}, PlaneRows{blue, plane_row_bytes},
             PlaneRows{alpha, plane_row_bytes});
}

}  // namespace FileSuite
