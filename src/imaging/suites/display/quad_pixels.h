// Drawing into rectangles of 32-bit pixels, as they go to the screen: fills, frames, patterns, and the checkerboard
// that stands for transparency.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "foundation/regions/grect.h"
#include "foundation/values/native_quad.h"

// Pixels that somebody else owns, and the rectangle that they cover.
template <class Pixel>
struct QuadRect {
  GRect bounds;
  Pixel* base = nullptr;  // the pixel at the top-left corner
  ptrdiff_t row_bytes = 0;

  static QuadRect Packed(const GRect& bounds, Pixel* base) {
    return {bounds, base, bounds.Width() * ptrdiff_t(sizeof(Pixel))};
  }

  Pixel* At(GPoint point) const {
    return base + (point.y - bounds.top) * (row_bytes / ptrdiff_t(sizeof(Pixel))) + (point.x - bounds.left);
  }
  std::span<Pixel> Row(int32_t y) const { return {At({bounds.left, y}), size_t(bounds.Width())}; }

  // What they have in common with `rect`; the zero rectangle when that is nothing.
  QuadRect Clipped(const GRect& rect) const {
    const GRect part = bounds.Intersection(rect);
    return part.IsEmpty() ? QuadRect{} : QuadRect{part, At(part.Origin()), row_bytes};
  }

  operator QuadRect<const Pixel>() const { return {bounds, base, row_bytes}; }
};
using QuadPixels = QuadRect<NativeQuad>;
using ConstQuadPixels = QuadRect<const NativeQuad>;

bool AreQuadsOpaque(const ConstQuadPixels& pixels);

void FillQuadRect(const QuadPixels& pixels, NativeQuad color);
void FillQuadRectClipped(const QuadPixels& pixels, const GRect& rect, NativeQuad color);
// Patterns repeat from the point (0, 0), so that pieces which are drawn apart join up. Their transparent pixels draw
// nothing.
void TilePatternRect(const QuadPixels& pixels, const GRect& rect, const ConstQuadPixels& pattern);

// Frames lie inside their rectangle; one that leaves no room within is filled.
void FrameQuadRect(const QuadPixels& pixels, const GRect& rect, NativeQuad color, GPoint thickness = {1, 1});
void FramePatternRect(const QuadPixels& pixels, const GRect& rect, const ConstQuadPixels& pattern,
                      GPoint thickness = {1, 1});

void CopyQuadRect(const ConstQuadPixels& source, const QuadPixels& pixels);        // where the two overlap
void MapQuadRGB(const QuadPixels& pixels, const std::array<uint8_t, 256>& table);  // alpha stays
void ScaleAlphaByOpacity(const QuadPixels& pixels, uint8_t opacity);
// Mixes the source's colours in by its alpha, where the two overlap. The destination's alpha stays.
void CompositeOverChannels(const ConstQuadPixels& source, const QuadPixels& pixels);

// All four bytes on the way from `a` (t = 0) to `b` (t = 1), and beyond them as far as bytes go.
NativeQuad InterpolatePixels(NativeQuad a, NativeQuad b, double t);

// Every pixel as it looks over the matte, with the matte's alpha.
void FlattenOntoMatte(std::span<NativeQuad> pixels, NativeQuad matte);

struct Checkerboard {
  NativeQuad first;  // of the cell at (0, 0)
  NativeQuad second;
  int32_t cell_size = 8;  // a power of two

  NativeQuad At(GPoint point) const { return (point.x ^ point.y) & cell_size ? second : first; }
};

// Transparent pixels become their cell's colour with its alpha, all others get alpha 0.
void FlattenPixelsOverCheckerboard(const QuadPixels& pixels, const Checkerboard& board);
void FlattenPixelsOverCheckerboardKeepAlpha(const QuadPixels& pixels, const Checkerboard& board);
void FillWithCheckerboard(const QuadPixels& pixels, const Checkerboard& board);
