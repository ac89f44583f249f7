// Turns planes and pixels into what a screen of some depth shows.
//
// A pixel has four samples: opacity or a filler, red, green, blue. Of a 16-bit opacity only the low byte counts. Where
// no row bytes are named, the rows follow each other without gaps; a stride is the distance between a row's samples.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/pix_map.h"
#include "imaging/suites/suite_table.h"

namespace DisplaySuite {

template <class Sample>
using Pixel = std::array<Sample, 4>;

// --- Copying

void CopyPlane(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
               ptrdiff_t stride, ptrdiff_t destination_row_bytes);
void MapBytes(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
              ptrdiff_t stride, ptrdiff_t destination_row_bytes, const uint8_t table[256]);
void CopyBitsStepped(const uint8_t* source, uint8_t* destination, int32_t first_bit, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, int32_t bit_step, ptrdiff_t destination_row_bytes);
void ExpandBytesToWords(const uint8_t* source, uint32_t* words, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t stride);

// Pixels of 0, a, b, c and of a, b, c, d.
void InterleaveThreePlanes(const uint8_t* a, const uint8_t* b, const uint8_t* c, uint8_t* pixels, int32_t rows,
                           int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t stride);
void InterleaveFourPlanes(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, uint8_t* pixels,
                          int32_t rows, int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t stride);

// The table holds all reds, then all greens, then all blues. The first form writes fillers; the second opaque pixels,
// and transparent white.
void IndexedTo32(const uint8_t* indexes, uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                 ptrdiff_t stride, const uint8_t colors[768]);
void IndexedTo32Transparent(const uint8_t* indexes, uint8_t* pixels, int32_t rows, int32_t columns,
                            ptrdiff_t source_row_bytes, ptrdiff_t stride, const uint8_t colors[768],
                            int32_t transparent_index);

void MapBytesToGray32(const uint8_t* source, uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                      ptrdiff_t stride, const uint8_t table[256]);
// Writes into every fourth byte from `lane` on.
void MapBytesToLane32(const uint8_t* source, uint8_t* lane, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                      ptrdiff_t stride, const uint8_t table[256]);
// Reads the byte `lane` of each pixel; the opacities stay.
void GrayLaneTo64(const uint8_t* pixels, uint16_t* deep_pixels, int32_t count, int32_t lane, const uint16_t table[256]);
void Convert32ToGray(const uint8_t* pixels, uint8_t* gray, int32_t rows, int32_t columns, ptrdiff_t gray_row_bytes);

// --- Zooming: each pixel becomes `zoom` x `zoom` of them. Rows and columns count the source.

using Zoom = void(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t zoom);
Zoom ZoomBits, ZoomBytes, ZoomWords;
Zoom ZoomByteLane32;  // the first byte of each pixel only

// --- Dithering, while zooming. The phases are the place of the destination's first pixel in the dither pattern. Pixels
// of less than a byte begin with its highest bits, and the last byte of a row is filled up with zeros.

using Dither = void(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t row_phase,
                    int32_t column_phase, ptrdiff_t destination_row_bytes, int32_t zoom);
Dither Dither32To555;    // words with five bits a colour, red in the highest
Dither Dither32ToCube;   // 36 * red + 6 * green + blue, each in six levels
Dither Diffuse32ToCube;  // the same by error diffusion
// A row has four planes of bits, each in a quarter of its bytes: red, green, blue, bright. May work in place.
Dither Dither32ToPlanar16, DitherGrayToPlanar16;
Dither DitherGrayTo16Grays;                 // a byte each, 15 for black
Dither DitherGrayTo2Bit, DitherGrayTo1Bit;  // 0 for black

// Stays in pixels of four bytes.
void Dither32To555In32(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t row_phase,
                       int32_t column_phase);

// --- Backgrounds, for uint8_t and uint16_t. Squares have a power of two as their size; that at phase (0, 0) gets `a`.

// Transparent pixels become the colour, with its first sample. Of the others, bytes get a filler, 16 bits keep theirs.
template <class Sample>
void CompositeOverColor(Sample* pixels, int32_t count, Pixel<Sample> color);
template <class Sample>
void CompositeOverChecker(Sample* pixels, int32_t rows, int32_t columns, int32_t row_phase, int32_t column_phase,
                          int32_t square_size, Pixel<Sample> a, Pixel<Sample> b);
template <class Sample>
void FillChecker(Sample* pixels, int32_t rows, int32_t columns, int32_t row_phase, int32_t column_phase,
                 int32_t square_size, Pixel<Sample> a, Pixel<Sample> b);

void InvertOpacity64(uint16_t* pixels, int32_t count);
// Gives the transparent pixels this colour.
void MatteTransparent64(uint16_t* pixels, int32_t count, uint16_t red, uint16_t green, uint16_t blue);
// Lets the colour show through by `opacity` at most.
void CompositeOverColorOpacity64(uint16_t* pixels, int32_t count, uint16_t red, uint16_t green, uint16_t blue,
                                 uint8_t opacity);

// --- Patterns of 8 x 8 bits, and fills. Rectangles are in the map's coordinates, and cut to its bounds.

// Works on whole words of 32 bits; the pattern moves to the left by `bit_shift`.
void AndBitsWithPattern(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t width,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t first_pattern_row,
                        int32_t bit_shift, const uint8_t pattern[8]);

// A set bit is black: 0 in a map of 32 bits, 255 in the bytes of any other.
void FillPattern(const PixMap& target, const uint8_t pattern[8], const CRect& rect);
// The mask is a map of bits in the same coordinates.
void FillPatternUnderMask(const PixMap& target, const uint8_t pattern[8], const CRect& rect, const PixMap& mask);
// For maps of 32 bits only; the colour runs to 65535.
void FillColor32(const PixMap& target, const uint16_t color[3], const CRect& rect);

// --- Curves; all entries run to 32768

struct CurveSet {
  static constexpr int32_t kKind = 2;  // a set of any other kind does nothing

  int32_t kind = kKind;
  // With 256 entries. Three channels share the first matte curve and the first output curve.
  const uint16_t* opacity = nullptr;  // how much of a pixel is left as it is
  std::array<const uint16_t*, 4> channels{};
  std::array<const uint16_t*, 4> mattes{};
  std::array<const uint16_t*, 4> outputs{};  // with 4097 entries

  // For `CompositeCurves64`.
  std::array<uint16_t, 3> matte_color{};
  uint16_t matte_weight = 0;
};

// In place: each sample is mixed from its matte and channel curves, and goes through the output curve.
template <class Sample>
void ConvertCurves3(const Sample* opacity, Sample* p0, Sample* p1, Sample* p2, int32_t rows, int32_t columns,
                    ptrdiff_t opacity_row_bytes, ptrdiff_t row_bytes, const CurveSet* curves);
template <class Sample>
void ConvertCurves4(const Sample* opacity, Sample* p0, Sample* p1, Sample* p2, Sample* p3, int32_t rows,
                    int32_t columns, ptrdiff_t opacity_row_bytes, ptrdiff_t row_bytes, const CurveSet* curves);

// Tints pixels with the matte colour as far as their opacity lets it; its weight is how much it covers them.
void CompositeCurves64(uint16_t* pixels, int32_t count, const CurveSet* curves);

// Code "disp", 55 slots.
SuiteTable Table();

}  // namespace DisplaySuite
