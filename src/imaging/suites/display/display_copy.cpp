/*
 * Copies, maps, interleaves and magnifies samples on their way between planes and four-byte
 * pixels. Sources are read with a row length and a stride, so one lane of interleaved data can
 * serve as a plane. ForStrided and MakePixels write their results packed, without gaps between
 * rows, and the zooming procedures take a row length for both sides. Plain cases are passed on to
 * MemorySuite, which works on whole rectangles.
 */
#include <algorithm>
#include <cstring>

#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/display/display_suite.h"
#include "imaging/suites/memory/memory_scale.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/sample_math.h"

namespace DisplaySuite {
namespace {

// Calls `work(offset in the source, number of the pixel)`.
template <class Work>
void ForStrided(int32_t rows, int32_t columns, ptrdiff_t row_bytes, ptrdiff_t stride, const Work& work) {
  // The second number ignores the source's row length: with 10 columns, column 3 of row 2 is pixel
  // 23. Counting in ptrdiff_t keeps the products from overflowing 32 bits.
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) work(row * row_bytes + i * stride, row * columns + i);
  }
}

// `pixel_at` gets the offset in the source.
template <class PixelAt>
void MakePixels(uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes, ptrdiff_t stride,
                const PixelAt& pixel_at) {
  // The pixel is built whole from one source offset, so planes read together must share their row
  // length and stride.
  ForStrided(rows, columns, row_bytes, stride, [&](ptrdiff_t from, ptrdiff_t to) {
    const Pixel<uint8_t> pixel = pixel_at(from);
    std::memcpy(pixels + 4 * to, &pixel, sizeof pixel);
  });
}

Pixel<uint8_t> ColorAt(uint8_t first, const uint8_t* colors, uint8_t index) {
  // The table holds three runs of 256 values, one for each colour sample. Index 5 reads the bytes
  // 5, 261 and 517.
  return {first, colors[index], colors[256 + index], colors[512 + index]};
}

// Copies `kBytes` of each pixel of `kPixelBytes`.
template <size_t kPixelBytes, size_t kBytes>
void ZoomPixels(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, int32_t zoom) {
  // A zoom of 0 or less ends the loop before the division by it, and nothing is written.
  for (ptrdiff_t y = 0; zoom > 0 && y < ptrdiff_t{rows} * zoom; ++y) {
    // Each source row serves `zoom` destination rows: with 3, rows 0 to 2 read row 0 and rows 3 to
    // 5 read row 1.
    const uint8_t* from = source + y / zoom * source_row_bytes;
    uint8_t* to = destination + y * destination_row_bytes;
    if (zoom == 1) {
      for (ptrdiff_t i = 0; i < columns; ++i, from += kPixelBytes, to += kPixelBytes) std::memcpy(to, from, kBytes);
      continue;
    }
    for (ptrdiff_t i = 0; i < columns; ++i, from += kPixelBytes) {
      // Source pixel 2 at zoom 3 fills columns 6, 7 and 8. When `kBytes` is less than
      // `kPixelBytes`, the other bytes of the destination pixel keep their values.
      for (ptrdiff_t x = i * zoom; x < (i + 1) * zoom; ++x) std::memcpy(to + x * ptrdiff_t{kPixelBytes}, from, kBytes);
    }
  }
}

}  // namespace

void CopyPlane(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
               ptrdiff_t stride, ptrdiff_t destination_row_bytes) {
  // The order of arguments changes here: the source stride goes near the end, followed by a stride
  // of 1 for the destination.
  MemorySuite::CopyStrided(source, destination, rows, columns, source_row_bytes, destination_row_bytes, stride, 1);
}

void MapBytes(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
              ptrdiff_t stride, ptrdiff_t destination_row_bytes, const uint8_t table[256]) {
  // The copy first gathers the strided samples side by side, so the lookup can then run in place
  // on the destination with one row length for both sides.
  CopyPlane(source, destination, rows, columns, source_row_bytes, stride, destination_row_bytes);
  MemorySuite::LookupRect(destination, destination, rows, columns, destination_row_bytes, destination_row_bytes, table);
}

void CopyBitsStepped(const uint8_t* source, uint8_t* destination, int32_t first_bit, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, int32_t bit_step, ptrdiff_t destination_row_bytes) {
  // Rows and columns are the same on both sides. Just the source gets a first bit and a distance
  // between the bits read.
  MemorySuite::ScaleCopyBits({source, rows, source_row_bytes, columns, bit_step, first_bit},
                             {destination, rows, destination_row_bytes, columns}, {});
}

void ExpandBytesToWords(const uint8_t* source, uint32_t* words, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t stride) {
  // Each byte is widened to a 32-bit value from 0 to 255, and the words are packed without row
  // gaps.
  ForStrided(rows, columns, source_row_bytes, stride, [=](ptrdiff_t from, ptrdiff_t to) { words[to] = source[from]; });
}

void InterleaveThreePlanes(const uint8_t* a, const uint8_t* b, const uint8_t* c, uint8_t* pixels, int32_t rows,
                           int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t stride) {
  // Samples that lie side by side need no offsets of their own. The row length of 4 * columns
  // gives the same packed pixels as the general way below.
  if (stride == 1)
    return MemorySuite::Interleave3(a, b, c, pixels, rows, columns, source_row_bytes, ptrdiff_t{4} * columns);
  MakePixels(pixels, rows, columns, source_row_bytes, stride, [=](ptrdiff_t i) {
    return Pixel<uint8_t>{0, a[i], b[i], c[i]};
  });
}

void InterleaveFourPlanes(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, uint8_t* pixels,
                          int32_t rows, int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t stride) {
  if (stride == 1)
    return MemorySuite::Interleave4(a, b, c, d, pixels, rows, columns, source_row_bytes, ptrdiff_t{4} * columns);
  MakePixels(pixels, rows, columns, source_row_bytes, stride, [=](ptrdiff_t i) {
    return Pixel<uint8_t>{a[i], b[i], c[i], d[i]};
  });
}

void IndexedTo32(const uint8_t* indexes, uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                 ptrdiff_t stride, const uint8_t colors[768]) {
  // Sample 0 of each pixel is set to 0, unlike in IndexedTo32Transparent, where it carries
  // opacity.
  MakePixels(pixels, rows, columns, source_row_bytes, stride,
             [=](ptrdiff_t i) { return ColorAt(0, colors, indexes[i]); });
}

void IndexedTo32Transparent(const uint8_t* indexes, uint8_t* pixels, int32_t rows, int32_t columns,
                            ptrdiff_t source_row_bytes, ptrdiff_t stride, const uint8_t colors[768],
                            int32_t transparent_index) {
  MakePixels(pixels, rows, columns, source_row_bytes, stride, [=](ptrdiff_t i) {
    // Pixels of the transparent index become white with opacity 0, and the others get full
    // opacity. The comparison is made in 32 bits, so an index outside 0 to 255, such as -1,
    // matches no pixel.
    return indexes[i] == transparent_index ? Pixel<uint8_t>{0, kFull8, kFull8, kFull8}
                                           : ColorAt(kFull8, colors, indexes[i]);
  });
}

void MapBytesToGray32(const uint8_t* source, uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                      ptrdiff_t stride, const uint8_t table[256]) {
  MakePixels(pixels, rows, columns, source_row_bytes, stride, [=](ptrdiff_t i) {
    const uint8_t gray = table[source[i]];
    return Pixel<uint8_t>{0, gray, gray, gray};
  });
}

void MapBytesToLane32(const uint8_t* source, uint8_t* lane, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                      ptrdiff_t stride, const uint8_t table[256]) {
  // Writes every fourth byte from `lane` on and leaves the other three. The caller chooses the
  // lane by the pointer: the address of the pixels plus 2 fills sample 2.
  ForStrided(rows, columns, source_row_bytes, stride,
             [=](ptrdiff_t from, ptrdiff_t to) { lane[4 * to] = table[source[from]]; });
}

void GrayLaneTo64(const uint8_t* pixels, uint16_t* deep_pixels, int32_t count, int32_t lane,
                  const uint16_t table[256]) {
  // `lane` picks the source byte of each pixel, from 0 to 3. Its table value goes to samples 1 to
  // 3, while sample 0 of the deep pixel is not written.
  for (ptrdiff_t i = 0; i < count; ++i) std::fill_n(deep_pixels + 4 * i + 1, 3, table[pixels[4 * i + lane]]);
}

void Convert32ToGray(const uint8_t* pixels, uint8_t* gray, int32_t rows, int32_t columns, ptrdiff_t gray_row_bytes) {
  // The pixels are packed, so a row starts 4 * columns bytes after the one before; the gray rows
  // have their own length.
  for (ptrdiff_t row = 0; row < rows && columns > 0; ++row) {
    ConversionSuite::XRGBToGray(pixels + 4 * row * columns, gray + row * gray_row_bytes, columns);
  }
}

void ZoomBits(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
              ptrdiff_t destination_row_bytes, int32_t zoom) {
  // Must come before the step is made, as `zoom` becomes its denominator.
  if (columns < 1 || zoom < 1) return;
  const AxisStep step{.whole = 0, .numerator = 1, .denominator = zoom};
  // Clears whole bytes before the bits are copied, rounded up: 10 columns at zoom 3 make 30 bits,
  // so 4 bytes of each row.
  MemorySuite::FillRect(destination, rows * zoom, (columns * zoom + 7) / 8, destination_row_bytes, 0);
  MemorySuite::ScaleCopyBits({source, rows, source_row_bytes, columns},
                             {destination, rows * zoom, destination_row_bytes, columns * zoom}, {step, step});
}

#define DEFINE_ZOOM(Name, pixel_bytes, bytes)                                                                          \
  void Name(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,    \
            ptrdiff_t destination_row_bytes, int32_t zoom) {                                                           \
    ZoomPixels<pixel_bytes, bytes>(source, destination, rows, columns, source_row_bytes, destination_row_bytes, zoom); \
  }
// The first number is the size of a pixel, the second how much of it is copied. ZoomByteLane32
// thus magnifies one byte of each four and leaves the rest.
DEFINE_ZOOM(ZoomBytes, 1, 1)
DEFINE_ZOOM(ZoomWords, 4, 4)
DEFINE_ZOOM(ZoomByteLane32, 4, 1)
#undef DEFINE_ZOOM

}  // namespace DisplaySuite
