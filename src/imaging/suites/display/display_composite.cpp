/*
 * Lays pixels of four samples, opacity first, over a plain colour or a checkerboard, and fills
 * pixel maps with a colour or an 8 by 8 bit pattern. Small per-pixel operations do the mixing, and
 * the loops over runs, checkers and clipped rectangles apply them. The runs are packed without
 * gaps, while the maps are addressed by their own bounds and row bytes.
 */
#include <algorithm>
#include <bit>
#include <cstdlib>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/display/display_suite.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/sample_math.h"

namespace DisplaySuite {
namespace {

template <class Sample>
void MoveTowards(Sample* pixel, const Pixel<Sample>& color, uint8_t weight) {
  // The distance is scaled as a magnitude and then added or subtracted, so rounding is the same in
  // both directions. Sample 0 is left to the caller.
  for (size_t k = 1; k < 4; ++k) {
    const auto distance = int(Div255R(uint32_t(std::abs(color[k] - pixel[k])) * weight));
    pixel[k] = Sample(color[k] > pixel[k] ? pixel[k] + distance : pixel[k] - distance);
  }
}

template <class Sample>
void Replace(Sample* pixel, const Pixel<Sample>& color) {
  std::copy(color.begin(), color.end(), pixel);
}

template <class Sample>
void Composite(Sample* pixel, const Pixel<Sample>& color) {
  // Opacity is the low byte of sample 0, even in 16-bit pixels. A sample of 200 with opacity 55
  // over a colour of 100 moves by 100 * 200 / 255, about 78, to 122.
  const auto opacity = uint8_t(pixel[0]);
  if (opacity == 0) return Replace(pixel, color);
  if (opacity != kFull8) MoveTowards(pixel, color, uint8_t(kFull8 - opacity));
  // The 16-bit pixels keep their opacity here, the 8-bit ones end with 0.
  if (sizeof(Sample) == 1) pixel[0] = 0;
}

template <auto kApply, class Sample>
void ForChecker(Sample* pixels, int32_t rows, int32_t columns, int64_t top, int64_t left, int32_t square_size,
                const Pixel<Sample>& a, const Pixel<Sample>& b) {
  // `square_size` must be a power of two, as one bit of x ^ y picks the colour. With 8, the pixel
  // (8, 0) gets `b` and (8, 8) gets `a` again. The 64-bit coordinates keep phase plus count from
  // overflowing.
  for (int64_t y = top; y < top + rows; ++y) {
    for (int64_t x = left; x < left + columns; ++x, pixels += 4) kApply(pixels, (x ^ y) & square_size ? b : a);
  }
}

template <class Work>
void ForMapPixels(const PixMap& map, const CRect& rect, const Work& work) {
  const CRect inside = rect.Intersection(map.bounds);
  for (int32_t y = inside.top; y < inside.bottom; ++y) {
    for (int32_t x = inside.left; x < inside.right; ++x) work(x, y);
  }
}

void PutPatternPixel(const PixMap& target, const uint8_t* pattern, int32_t x, int32_t y) {
  const ptrdiff_t column = x - target.bounds.left;
  // The pattern is tied to the map's coordinates and not to the filled rectangle, so neighbouring
  // fills join without a seam.
  const bool is_black = GetBit(pattern + (y & 7), x & 7);
  // Black is 0 in the colour samples of 32-bit pixels but full in the maps written one byte per
  // pixel.
  if (target.pixel_size == 32) {
    Replace(target.Row(y) + 4 * column, is_black ? Pixel<uint8_t>{} : Pixel<uint8_t>{0, kFull8, kFull8, kFull8});
  } else if (column < target.GetRowBytes()) {
    target.Row(y)[column] = is_black ? kFull8 : 0;
  }
}

}  // namespace

template <class Sample>
void CompositeOverColor(Sample* pixels, int32_t count, Pixel<Sample> color) {
  for (ptrdiff_t i = 0; i < count; ++i) Composite(pixels + 4 * i, color);
}

template <class Sample>
void CompositeOverChecker(Sample* pixels, int32_t rows, int32_t columns, int32_t row_phase, int32_t column_phase,
                          int32_t square_size, Pixel<Sample> a, Pixel<Sample> b) {
  ForChecker<Composite<Sample>>(pixels, rows, columns, row_phase, column_phase, square_size, a, b);
}

template <class Sample>
void FillChecker(Sample* pixels, int32_t rows, int32_t columns, int32_t row_phase, int32_t column_phase,
                 int32_t square_size, Pixel<Sample> a, Pixel<Sample> b) {
  ForChecker<Replace<Sample>>(pixels, rows, columns, row_phase, column_phase, square_size, a, b);
}

// The templates are defined in this source, so these lines decide for which sample types callers
// can link to them.
INSTANTIATE_FOR_INTEGERS(CompositeOverColor);
INSTANTIATE_FOR_INTEGERS(CompositeOverChecker);
INSTANTIATE_FOR_INTEGERS(FillChecker);

void InvertOpacity64(uint16_t* pixels, int32_t count) {
  // Flipping the low eight bits equals subtracting from 255: 200 becomes 55.
  for (ptrdiff_t i = 0; i < count; ++i) pixels[4 * i] ^= kFull8;
}

void MatteTransparent64(uint16_t* pixels, int32_t count, uint16_t red, uint16_t green, uint16_t blue) {
  for (ptrdiff_t i = 0; i < count; ++i, pixels += 4) {
    if (uint8_t(pixels[0]) == 0) Replace(pixels, {pixels[0], red, green, blue});
  }
}

void CompositeOverColorOpacity64(uint16_t* pixels, int32_t count, uint16_t red, uint16_t green, uint16_t blue,
                                 uint8_t opacity) {
  for (ptrdiff_t i = 0; i < count; ++i, pixels += 4) {
    // The weight is the part of `opacity` that the pixel does not cover: pixel opacity 55 with
    // `opacity` 255 gives 200. Sample 0 stays as it is.
    MoveTowards(pixels, {0, red, green, blue}, uint8_t(opacity - Mul8(uint8_t(pixels[0]), opacity)));
  }
}

void AndBitsWithPattern(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t width,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t first_pattern_row,
                        int32_t bit_shift, const uint8_t pattern[8]) {
  // Rows are handled in whole 32-bit units, so both buffers need that room: a width of 33 takes 8
  // bytes.
  const ptrdiff_t bytes = (ptrdiff_t{width} + 31) / 32 * 4;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    const uint8_t kept = std::rotl(pattern[(first_pattern_row + row) & 7], bit_shift & 7);
    for (ptrdiff_t i = 0; i < bytes; ++i)
      destination[row * destination_row_bytes + i] = source[row * source_row_bytes + i] & kept;
  }
}

void FillPattern(const PixMap& target, const uint8_t pattern[8], const CRect& rect) {
  ForMapPixels(target, rect, [&](int32_t x, int32_t y) { PutPatternPixel(target, pattern, x, y); });
}

void FillPatternUnderMask(const PixMap& target, const uint8_t pattern[8], const CRect& rect, const PixMap& mask) {
  const CRect inside = rect.Intersection(mask.bounds).Intersection(target.bounds);
  for (int32_t y = inside.top; y < inside.bottom; ++y) {
    const uint8_t* bits = mask.Row(y);
    for (int32_t x = inside.left; x < inside.right; ++x) {
      const int32_t bit = x - mask.bounds.left;
      // The mask's bits count from its own left edge, while x is shared with the target.
      if (bits[bit / 8] == 0) {
        // The loop's own step adds the last one: at bit 10, x moves on by 5 and then 1, to bit 16.
        x += 7 - bit % 8;  // the rest of an empty byte
      } else if (GetBit(bits, bit)) {
        PutPatternPixel(target, pattern, x, y);
      }
    }
  }
}

void FillColor32(const PixMap& target, const uint16_t color[3], const CRect& rect) {
  // Maps of other depths are left untouched.
  if (target.pixel_size != 32) return;
  // The high byte of each 16-bit component becomes the 8-bit sample.
  const Pixel<uint8_t> pixel{0, uint8_t(color[0] >> 8), uint8_t(color[1] >> 8), uint8_t(color[2] >> 8)};
  ForMapPixels(target, rect,
               [&](int32_t x, int32_t y) { Replace(target.Row(y) + 4 * (x - target.bounds.left), pixel); });
}

}  // namespace DisplaySuite
