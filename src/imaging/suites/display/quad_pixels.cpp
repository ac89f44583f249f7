/*
 * Fills, frames, tiles, copies and blends 32-bit pixels directly in the caller's memory. Most
 * functions clip their target if they need to and pass `ChangePixels` a small function that turns
 * a pixel and its position into the new pixel. Frames are cut into bands by `FillFrame` and drawn
 * as plain rectangles, while the blends share `Over`. Positions are in the coordinates of
 * `bounds`, not offsets into memory, which keeps patterns and checkerboards aligned between
 * separate calls.
 */
#include "imaging/suites/display/quad_pixels.h"

#include <cstring>

#include "foundation/modulo.h"
#include "foundation/rounding.h"
#include "imaging/suites/sample_math.h"

namespace {

// Looks up the start of each row anew, so rows may have padding after their pixels. Empty bounds
// run no loop, which is why the null base of an empty `Clipped` result is never touched.
template <class Change>
void ChangePixels(const QuadPixels& pixels, const Change& change) {
  const GRect bounds = pixels.bounds;
  for (int32_t y = bounds.top; y < bounds.bottom; ++y) {
    NativeQuad* row = pixels.At({bounds.left, y});
    for (int32_t i = 0; i < bounds.Width(); ++i) row[i] = change(row[i], GPoint{bounds.left + i, y});
  }
}

// Four bands that go round clockwise, each up to where the next begins.
template <class Fill>
void FillFrame(const GRect& rect, GPoint thickness, const Fill& fill) {
  // In so small a rectangle opposite bands would meet or overlap. A width of 10 with a thickness
  // of 5 is filled whole; a width of 11 keeps one column free.
  if (rect.Width() <= 2 * thickness.x || rect.Height() <= 2 * thickness.y) return fill(rect);
  // Each corner belongs to one band. For a rectangle from (0, 0) to (10, 10) and a thickness of 1,
  // the bands cover 9 pixels each, 36 in all, and none is drawn twice.
  fill({rect.left, rect.top, rect.right - thickness.x, rect.top + thickness.y});
  fill({rect.right - thickness.x, rect.top, rect.right, rect.bottom - thickness.y});
  fill({rect.left + thickness.x, rect.bottom - thickness.y, rect.right, rect.bottom});
  fill({rect.left, rect.top + thickness.y, rect.left + thickness.x, rect.bottom});
}

// Weighs the colours by `pixel.alpha`, so they must not be multiplied by it beforehand. The
// `alpha` argument is only stored in the result and has no part in the mixing.
constexpr NativeQuad Over(NativeQuad pixel, NativeQuad ground, uint8_t alpha) {
  return {Lerp8(ground.blue, pixel.blue, pixel.alpha), Lerp8(ground.green, pixel.green, pixel.alpha),
          Lerp8(ground.red, pixel.red, pixel.alpha), alpha};
}

}  // namespace

bool AreQuadsOpaque(const ConstQuadPixels& pixels) {
  for (int32_t y = pixels.bounds.top; y < pixels.bounds.bottom; ++y) {
    uint32_t common_bits = ~0u;  // of whole pixels, which vectorises better than their alphas alone
    // A bit survives only if all pixels of the row have it, so the alpha stays 255 only when each
    // one is 255: 255 & 254 leaves 254. The test after each row ends the search early, and an
    // empty rectangle counts as opaque.
    for (const NativeQuad& pixel : pixels.Row(y)) common_bits &= pixel.ToNumber();
    if (NativeQuad::FromNumber(common_bits).alpha != 255) return false;
  }
  return true;
}

void FillQuadRect(const QuadPixels& pixels, NativeQuad color) {
  ChangePixels(pixels, [color](NativeQuad, GPoint) { return color; });
}

void FillQuadRectClipped(const QuadPixels& pixels, const GRect& rect, NativeQuad color) {
  FillQuadRect(pixels.Clipped(rect), color);
}

void TilePatternRect(const QuadPixels& pixels, const GRect& rect, const ConstQuadPixels& pattern) {
  const GRect& tile = pattern.bounds;
  // An empty tile has no pixel to read, and its width or height would be a divisor of zero below.
  if (tile.IsEmpty()) return;
  ChangePixels(pixels.Clipped(rect), [&](NativeQuad pixel, GPoint at) {
    // The tile's origin is added because `At` expects coordinates within its bounds. With a tile 8
    // wide, x = 10 reads the tile's column 2, wherever `rect` begins.
    const NativeQuad color =
        *pattern.At(tile.Origin() + GPoint{Modulo(at.x, tile.Width()), Modulo(at.y, tile.Height())});
    // Nothing is blended: a partly transparent pattern pixel replaces the old one, alpha included.
    return color.alpha == 0 ? pixel : color;
  });
}

// The bands come from the whole `rect` and are clipped one by one. Clipping `rect` first would
// draw an edge along the border of `pixels` where the frame merely runs out of it.
void FrameQuadRect(const QuadPixels& pixels, const GRect& rect, NativeQuad color, GPoint thickness) {
  FillFrame(rect, thickness, [&](const GRect& band) { FillQuadRectClipped(pixels, band, color); });
}

void FramePatternRect(const QuadPixels& pixels, const GRect& rect, const ConstQuadPixels& pattern, GPoint thickness) {
  FillFrame(rect, thickness, [&](const GRect& band) { TilePatternRect(pixels, band, pattern); });
}

void CopyQuadRect(const ConstQuadPixels& source, const QuadPixels& pixels) {
  // Both sides are addressed with the common part's coordinates, so each pixel keeps its position.
  // The two must not share memory, as `memcpy` does not allow overlap.
  const ConstQuadPixels part = source.Clipped(pixels.bounds);
  for (int32_t y = part.bounds.top; y < part.bounds.bottom; ++y)
    // An algorithm would copy pixel by pixel, which takes three times as long.
    std::memcpy(pixels.At({part.bounds.left, y}), part.Row(y).data(), part.Row(y).size_bytes());
}

void MapQuadRGB(const QuadPixels& pixels, const std::array<uint8_t, 256>& table) {
  ChangePixels(pixels, [&](NativeQuad pixel, GPoint) {
    return NativeQuad{table[pixel.blue], table[pixel.green], table[pixel.red], pixel.alpha};
  });
}

void ScaleAlphaByOpacity(const QuadPixels& pixels, uint8_t opacity) {
  if (opacity == kFull8) return;
  ChangePixels(pixels, [opacity](NativeQuad pixel, GPoint) {
    pixel.alpha = Mul8(pixel.alpha, opacity);
    return pixel;
  });
}

void CompositeOverChannels(const ConstQuadPixels& source, const QuadPixels& pixels) {
  ChangePixels(pixels.Clipped(source.bounds),
               [source](NativeQuad pixel, GPoint at) { return Over(*source.At(at), pixel, pixel.alpha); });
}

NativeQuad InterpolatePixels(NativeQuad a, NativeQuad b, double t) {
  // Bytes are widened to int before subtracting, so falling values work too: from 200 to 100 at t
  // = 0.25 gives 175.
  const auto between = [t](uint8_t from, uint8_t to) { return RoundTo<uint8_t>(from + (to - from) * t); };
  return {between(a.blue, b.blue), between(a.green, b.green), between(a.red, b.red), between(a.alpha, b.alpha)};
}

void FlattenOntoMatte(std::span<NativeQuad> pixels, NativeQuad matte) {
  for (NativeQuad& pixel : pixels) pixel = Over(pixel, matte, matte.alpha);
}

void FlattenPixelsOverCheckerboard(const QuadPixels& pixels, const Checkerboard& board) {
  ChangePixels(pixels, [board](NativeQuad pixel, GPoint at) {
    const NativeQuad cell = board.At(at);
    // At alpha 0 the mix is the cell's colour alone. Since drawn pixels leave with alpha 0, a
    // second pass would take them for transparent and replace them with the board.
    return Over(pixel, cell, pixel.alpha == 0 ? cell.alpha : 0);
  });
}

void FlattenPixelsOverCheckerboardKeepAlpha(const QuadPixels& pixels, const Checkerboard& board) {
  ChangePixels(pixels, [board](NativeQuad pixel, GPoint at) { return Over(pixel, board.At(at), pixel.alpha); });
}

void FillWithCheckerboard(const QuadPixels& pixels, const Checkerboard& board) {
  // Cells are counted from (0, 0), not from the corner of `pixels`. With a cell size of 8, (7, 0)
  // is `first`, (8, 0) is `second` and (8, 8) is `first` again.
  ChangePixels(pixels, [board](NativeQuad, GPoint at) { return board.At(at); });
}
