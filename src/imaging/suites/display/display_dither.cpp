/*
 * Reduces four-byte pixels or gray bytes to a few levels, by ordered dithering or by error
 * diffusion. For the former, DitherRows finds each destination pixel's cell in an 8 by 8 matrix
 * and a format adds that cell's threshold, rounds down and packs the result. Diffuse32ToCube
 * instead hands each pixel's rounding error to its neighbours, in rows of alternating direction.
 * It falls back on the ordered way when there is no memory for the errors.
 */
#include <algorithm>
#include <cstring>
#include <memory>
#include <new>
#include <vector>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/display/display_suite.h"
#include "imaging/suites/noise/bayer.h"
#include "imaging/suites/sample_math.h"

namespace DisplaySuite {
namespace {

// All in the order of Bayer's matrix, each scaled to the step between its levels.
using Matrix = std::array<uint8_t, 64>;

// Used with a test for sums above 255. The values run from 3 to 252, so a sample of 0 never sets a
// bit and one of 255 does in every cell; 128 does in 32 of the 64.
constexpr Matrix kOneBit = {
    3,   129, 35,  161, 11,  137, 43,  169,  //
    192, 66,  224, 98,  200, 74,  232, 106,  //
    51,  177, 19,  145, 59,  183, 27,  153,  //
    240, 114, 208, 82,  248, 122, 216, 90,   //
    15,  141, 47,  173, 7,   133, 39,  165,  //
    204, 78,  236, 110, 196, 80,  228, 102,  //
    63,  189, 31,  157, 55,  181, 23,  149,  //
    252, 126, 220, 94,  244, 118, 212, 86,   //
};
// The values stay below the step of 51 between levels, so 0 and 255 come out as levels 0 and 5 in
// every cell. A sample of 100 gets level 1 in cells below 2 and level 2 in the others.
constexpr Matrix kCube = {
    0,  25, 7,  32, 2,  27, 8,  33,  //
    38, 13, 44, 19, 40, 14, 46, 21,  //
    10, 35, 3,  29, 11, 36, 5,  30,  //
    47, 22, 41, 16, 49, 24, 43, 18,  //
    3,  28, 9,  34, 1,  26, 7,  32,  //
    40, 15, 47, 21, 39, 14, 45, 20,  //
    12, 37, 6,  31, 10, 36, 4,  29,  //
    50, 25, 43, 18, 48, 23, 42, 17,  //
};
constexpr Matrix kSixteenGrays = {
    0,  8,  2,  10, 0,  9,  2,  11,  //
    12, 4,  14, 6,  13, 4,  15, 7,   //
    3,  11, 1,  9,  3,  12, 1,  10,  //
    15, 7,  13, 5,  16, 8,  14, 6,   //
    1,  9,  3,  11, 0,  8,  2,  10,  //
    13, 5,  15, 7,  13, 4,  15, 6,   //
    4,  12, 2,  10, 3,  12, 1,  9,   //
    16, 8,  14, 6,  16, 7,  14, 5,   //
};
constexpr Matrix kTwoBits = {
    1,  43, 11, 53, 3,  45, 14, 56,  //
    64, 22, 74, 32, 66, 24, 77, 35,  //
    17, 58, 6,  48, 19, 61, 9,  51,  //
    79, 37, 69, 27, 82, 40, 71, 30,  //
    5,  47, 15, 57, 2,  44, 13, 54,  //
    68, 26, 78, 36, 65, 23, 75, 34,  //
    20, 62, 10, 52, 18, 60, 7,  49,  //
    83, 41, 73, 31, 81, 39, 70, 28,  //
};
// Meant for samples up to 84: the values from 171 to 254 spread that short range over the cells. A
// sample of 42 sets its bit in about half of them.
constexpr Matrix kDarkColors = {
    171, 212, 182, 223, 174, 215, 184, 226,  //
    234, 192, 245, 203, 237, 195, 247, 206,  //
    187, 229, 176, 218, 190, 231, 179, 221,  //
    250, 208, 239, 198, 253, 211, 242, 200,  //
    175, 217, 186, 227, 172, 214, 183, 225,  //
    238, 196, 249, 207, 235, 197, 246, 204,  //
    191, 233, 180, 222, 188, 230, 178, 219,  //
    254, 212, 243, 202, 251, 210, 241, 199,  //
};

constexpr Matrix kFiveBits = [] {
  Matrix matrix;
  for (int i = 0; i < 64; ++i) matrix[size_t(i)] = uint8_t(BayerRank(i / 8, i % 8) / 8);
  return matrix;
}();

// The step between levels is 33 / 4 = 8.25. A sample of 100 gives 404 / 33 = 12 in a cell of 0 and
// 432 / 33 = 13 in a cell of 7.
int FiveBits(uint8_t sample, size_t cell) { return std::min(31, 4 * (sample + kFiveBits[cell] + 1) / 33); }
int CubeLevel(uint8_t sample, size_t cell) { return std::min(5, (sample + kCube[cell]) / 51); }
int TwoBits(uint8_t sample, size_t cell) { return std::min(3, (sample + kTwoBits[cell]) / 85); }

// A destination row, with as many bytes as each plane of it has.
struct Row {
  uint8_t* bytes;
  ptrdiff_t plane_bytes;

  // The pixels come from left to right; the first of a byte clears it.
  template <int kBits>
  void PutPacked(ptrdiff_t x, int value, ptrdiff_t plane = 0) const {
    // High bits come first: with 2 bits, pixel 5 goes to byte 1 at offset 2 and is shifted left by
    // 4. Clearing at offset 0 drops what the byte held before and leaves zeros behind the last
    // pixel.
    uint8_t& byte = bytes[plane * plane_bytes + x * kBits / 8];
    const int offset = BitOffset(x, kBits);
    byte = uint8_t((offset == 0 ? 0 : byte) | value << (8 - kBits - offset));
  }

  void PutPlanar(ptrdiff_t x, int planes) const {
    // Bit k of `planes` goes to plane k, and the four planes lie one after another within the row.
    for (int plane = 0; plane < 4; ++plane) PutPacked<1>(x, planes >> plane & 1, plane);
  }
};

// Each format takes a source pixel of `kSourceBytes` and its cell of the matrix to the column x of a row.

struct To555 {
  static constexpr ptrdiff_t kSourceBytes = 4;
  static void Put(const uint8_t* p, size_t cell, Row row, ptrdiff_t x) {
    // Sample 1 takes the top five bits and bit 15 stays 0, so white is 32767. The word is stored
    // in the machine's byte order, by memcpy because the row need not be aligned.
    const auto word = uint16_t(FiveBits(p[1], cell) << 10 | FiveBits(p[2], cell) << 5 | FiveBits(p[3], cell));
    std::memcpy(row.bytes + 2 * x, &word, sizeof word);
  }
};

struct To555In32 {
  static constexpr ptrdiff_t kSourceBytes = 4;
  static void Put(const uint8_t* p, size_t cell, Row row, ptrdiff_t x) {
    row.bytes[4 * x] = p[0];
    // Brings the level back to eight bits by the same step of 33 / 4: 31 becomes 255 and 16
    // becomes 132.
    for (ptrdiff_t k = 1; k < 4; ++k) row.bytes[4 * x + k] = uint8_t(FiveBits(p[k], cell) * 33 / 4);
  }
};

struct ToCube {
  static constexpr ptrdiff_t kSourceBytes = 4;
  static void Put(const uint8_t* p, size_t cell, Row row, ptrdiff_t x) {
    // Six levels per colour give the indexes 0 to 215. Diffuse32ToCube uses the same weights of
    // 36, 6 and 1.
    row.bytes[x] = uint8_t(36 * CubeLevel(p[1], cell) + 6 * CubeLevel(p[2], cell) + CubeLevel(p[3], cell));
  }
};

constexpr int kAllColorPlanes = 7, kBrightPlane = 8;

struct ToPlanar {
  static constexpr ptrdiff_t kSourceBytes = 4;
  static void Put(const uint8_t* p, size_t cell, Row row, ptrdiff_t x) {
    // The brightest sample decides for the whole pixel, so its three colours share one matrix and
    // one setting of the bright plane.
    const bool is_bright = std::max({p[1], p[2], p[3]}) > 84;
    const int threshold = (is_bright ? kOneBit : kDarkColors)[cell];
    int planes = 0;
    for (int k = 0; k < 3; ++k) planes |= (p[k + 1] + threshold > kFull8) << k;
    // A bright pixel that gets no colour bit stays 0. With the bright plane alone it would be 8,
    // which GrayToPlanar uses for its second lightest level.
    row.PutPlanar(x, is_bright && planes != 0 ? planes | kBrightPlane : planes);
  }
};

struct GrayToPlanar {
  static constexpr ptrdiff_t kSourceBytes = 1;
  static void Put(const uint8_t* p, size_t cell, Row row, ptrdiff_t x) {
    // The levels 0 to 3 become the values 0, 7, 8 and 15.
    constexpr int kByLevel[] = {0, kAllColorPlanes, kBrightPlane, kAllColorPlanes | kBrightPlane};
    row.PutPlanar(x, kByLevel[TwoBits(*p, cell)]);
  }
};

struct GrayTo16 {
  static constexpr ptrdiff_t kSourceBytes = 1;
  static void Put(const uint8_t* p, size_t cell, Row row, ptrdiff_t x) {
    // The scale is reversed: black is stored as 15 and white as 0.
    row.bytes[x] = uint8_t(15 - std::min(15, (*p + kSixteenGrays[cell]) / 17));
  }
};

struct GrayTo2Bit {
  static constexpr ptrdiff_t kSourceBytes = 1;
  static void Put(const uint8_t* p, size_t cell, Row row, ptrdiff_t x) { row.PutPacked<2>(x, TwoBits(*p, cell)); }
};

struct GrayTo1Bit {
  static constexpr ptrdiff_t kSourceBytes = 1;
  static void Put(const uint8_t* p, size_t cell, Row row, ptrdiff_t x) {
    row.PutPacked<1>(x, *p + kOneBit[cell] > kFull8);
  }
};

template <class Format>
void DitherRows(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t row_phase,
                int32_t column_phase, ptrdiff_t row_bytes, int32_t zoom) {
  if (columns < 1 || zoom < 1) return;
  const ptrdiff_t source_row_bytes = columns * Format::kSourceBytes;
  std::vector<uint8_t> saved_row;  // in place, planes are written ahead of what has been read
  for (ptrdiff_t y = 0; y < ptrdiff_t{rows} * zoom; ++y) {
    const uint8_t* pixel = source + y / zoom * source_row_bytes;
    if (source == destination) {
      // Saved on the first of the `zoom` rows made from a source row, before that row is written.
      // The repeats then read the copy and not their own output.
      if (y % zoom == 0) saved_row.assign(pixel, pixel + source_row_bytes);
      pixel = saved_row.data();
    }
    // A planar row is split into four equal planes; the other formats leave the plane length
    // unused.
    const Row row{destination + y * row_bytes, row_bytes / 4};
    const auto put = [=](ptrdiff_t column, ptrdiff_t x) {
      // The cell follows the destination's coordinates after zooming, so the pattern itself is not
      // magnified. The phases let separately dithered pieces line up, and the masks wrap negative
      // ones correctly too.
      const auto cell = size_t(((y + row_phase) & 7) * 8 + ((x + column_phase) & 7));
      Format::Put(pixel + column * Format::kSourceBytes, cell, row, x);
    };
    if (zoom == 1) {
      for (ptrdiff_t x = 0; x < columns; ++x) put(x, x);
    } else {
      // x runs on from column to column: at zoom 3, column 0 fills 0 to 2 and column 1 fills 3 to
      // 5.
      for (ptrdiff_t column = 0, x = 0; column < columns; ++column)
        for (; x < (column + 1) * zoom; ++x) put(column, x);
    }
  }
}

// Adds one colour's levels times `weight` to the indexes. `errors` holds what the row above has left for each column,
// with a cell before and behind, and gets what this one leaves.
void DiffuseRow(const uint8_t* samples, uint8_t* indexes, ptrdiff_t width, int32_t zoom, ptrdiff_t direction,
                int weight, int16_t* errors) {
  int ahead = 0, below_ahead = 0;
  for (ptrdiff_t x = direction > 0 ? 0 : width - 1; x >= 0 && x < width; x += direction) {
    // Adds the share from the pixel just done and those the row above left for this column. Only
    // the sample is divided by `zoom`; errors belong to destination pixels.
    const int wanted = samples[(zoom == 1 ? x : x / zoom) * 4] + ahead + errors[x];
    // Rounds to the nearest of six levels, 51 apart. The level comes from the clamped value but
    // the error from the unclamped one, so any excess is passed on.
    const int level = (Clamp8(wanted) + 25) / 51, error = wanted - 51 * level;
    indexes[x] = uint8_t(indexes[x] + level * weight);

    const int below = 5 * error >> 4;
    // The old value has been read, so the cell can now hold the next row's error: this pixel's
    // share plus the one the previous pixel left. This has to happen before `below_ahead` is
    // renewed.
    errors[x] = int16_t(below + below_ahead);
    ahead = 7 * error >> 4;
    below_ahead = error >> 4;
    // The cell behind gets the remainder, about 3/16, so nothing is lost in rounding. An error of
    // 18 splits into 7 ahead, 5 below, 1 below ahead and 5 here. At the start of a row this is one
    // of the spare cells.
    errors[x - direction] = int16_t(errors[x - direction] + error - ahead - below - below_ahead);
  }
}

}  // namespace

#define DEFINE_DITHER(Name, Format)                                                                               \
  void Name(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t row_phase,        \
            int32_t column_phase, ptrdiff_t destination_row_bytes, int32_t zoom) {                                \
    DitherRows<Format>(source, destination, rows, columns, row_phase, column_phase, destination_row_bytes, zoom); \
  }
DEFINE_DITHER(Dither32To555, To555)
DEFINE_DITHER(Dither32ToCube, ToCube)
DEFINE_DITHER(Dither32ToPlanar16, ToPlanar)
DEFINE_DITHER(DitherGrayToPlanar16, GrayToPlanar)
DEFINE_DITHER(DitherGrayTo16Grays, GrayTo16)
DEFINE_DITHER(DitherGrayTo2Bit, GrayTo2Bit)
DEFINE_DITHER(DitherGrayTo1Bit, GrayTo1Bit)
#undef DEFINE_DITHER

void Dither32To555In32(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t row_phase,
                       int32_t column_phase) {
  // The result has the size and layout of the source, so both may be the same buffer.
  DitherRows<To555In32>(source, destination, rows, columns, row_phase, column_phase, ptrdiff_t{4} * columns, 1);
}

void Diffuse32ToCube(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t row_phase,
                     int32_t column_phase, ptrdiff_t destination_row_bytes, int32_t zoom) {
  if (rows < 1 || columns < 1 || zoom < 1) return;
  const ptrdiff_t width = ptrdiff_t{columns} * zoom, cells = width + 2;
  // Three runs of errors, one per colour, each with a spare cell at both ends: 10 pixels need 36
  // cells. They start at zero, as no row comes before the first.
  const std::unique_ptr<int16_t[]> errors(new (std::nothrow) int16_t[size_t(3 * cells)]());
  if (!errors)
    return Dither32ToCube(source, destination, rows, columns, row_phase, column_phase, destination_row_bytes, zoom);

  for (ptrdiff_t y = 0; y < ptrdiff_t{rows} * zoom; ++y) {
    uint8_t* indexes = destination + y * destination_row_bytes;
    // DiffuseRow adds each colour's part to the index, so the row has to start at 0.
    std::fill_n(indexes, width, uint8_t{0});
    for (int k = 0, weight = 36; k < 3; ++k, weight /= 6) {
      // Odd and even rows run in opposite directions, so errors do not always drift to the same
      // side. `row_phase` keeps the alternation in step between pieces; `column_phase` matters
      // just to the fallback. The extra 1 makes cell -1 of each run valid.
      DiffuseRow(source + y / zoom * columns * 4 + 1 + k, indexes, width, zoom, (y + row_phase) & 1 ? -1 : 1, weight,
                 errors.get() + k * cells + 1);
    }
  }
}

}  // namespace DisplaySuite
