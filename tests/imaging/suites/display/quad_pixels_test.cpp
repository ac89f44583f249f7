/*
 * Draws into tiny buffers of four-byte pixels and compares the outcome, first for clipped shapes
 * and patterns, then for flattening by alpha and for interpolation. Picture turns a 5 by 4 buffer
 * into text, whose coordinates start at (-2, -1) so that clipping and pattern phase become
 * visible. The last test moves the shared cursor of the noise table and leaves it at the start.
 */
#include "imaging/suites/display/quad_pixels.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "imaging/suites/noise/noise_ring.h"

namespace {

constexpr NativeQuad Letter(char letter, uint8_t alpha = 255) { return {uint8_t(letter), 0, 0, alpha}; }

// What `draw` makes of 5 x 4 dots around the origin, a letter a pixel.
template <class Draw>
std::string Picture(const Draw& draw) {
  std::vector<NativeQuad> pixels(20, Letter('.'));
  draw(QuadPixels::Packed({-2, -1, 3, 3}, pixels.data()));
  std::string text;
  for (size_t i = 0; i < pixels.size(); ++i) text += std::string(i > 0 && i % 5 == 0, ' ') + char(pixels[i].blue);
  return text;
}

TEST(QuadPixels, DrawsClippedShapes) {
  constexpr NativeQuad kTile[] = {Letter('a'), Letter('b'), Letter('c'), Letter('d', 0)};
  const auto pattern = ConstQuadPixels::Packed({0, 0, 2, 2}, kTile);
  const Checkerboard board{Letter('a'), Letter('b'), 2};
  EXPECT_EQ(Picture([](auto to) { FillQuadRectClipped(to, {1, -9, 9, 1}, Letter('x')); }), "...xx ...xx ..... .....");
  // The bottom edge at row 8 lies outside the buffer, so the frame stays open below instead of
  // closing on the last visible row.
  EXPECT_EQ(Picture([](auto to) { FrameQuadRect(to, {-2, -1, 2, 9}, Letter('x')); }), "xxxx. x..x. x..x. x..x.");
  EXPECT_EQ(Picture([](auto to) {
              FrameQuadRect(to, {-2, -1, 2, 2}, Letter('x'), {2, 1});
            }),
            "xxxx. xxxx. xxxx. .....");
  // The tile repeats from the origin, not from the rectangle: row -1 takes the tile's second row.
  // The 'd' has alpha 0 and leaves the dot.
  EXPECT_EQ(Picture([&](auto to) { TilePatternRect(to, {-1, -1, 3, 2}, pattern); }), "..c.c .baba ..c.c .....");
  EXPECT_EQ(Picture([&](auto to) { FramePatternRect(to, to.bounds, pattern); }), "c.c.c a...a c...c ababa");
  // A plain copy takes 'd' despite its alpha of 0; the compositing call after it leaves that dot
  // alone.
  EXPECT_EQ(Picture([&](auto to) { CopyQuadRect(pattern, to); }), "..... ..ab. ..cd. .....");
  EXPECT_EQ(Picture([&](auto to) { CompositeOverChannels(pattern, to); }), "..... ..ab. ..c.. .....");
  EXPECT_EQ(Picture([&](auto to) { FillWithCheckerboard(to, board); }), "aabba bbaab bbaab aabba");
}

TEST(QuadPixels, FlattensByAlpha) {
  using testing::ElementsAre;
  static constexpr NativeQuad kWhite{255, 255, 255, 200};
  const auto after = [](const auto& change) {
    std::vector<NativeQuad> pixels{{0, 0, 0, 0}, {0, 0, 0, 1}, {0, 0, 0, 255}};
    change(QuadPixels::Packed({0, 0, 3, 1}, pixels.data()));
    return pixels;
  };
  EXPECT_THAT(after([](auto pixels) {
                FlattenPixelsOverCheckerboard(pixels, {kWhite, {}});
              }),
              ElementsAre(kWhite, NativeQuad{254, 254, 254, 0}, NativeQuad{}));
  EXPECT_THAT(after([](auto pixels) {
                FlattenPixelsOverCheckerboardKeepAlpha(pixels, {kWhite, {}});
              }),
              ElementsAre(NativeQuad{255, 255, 255, 0}, NativeQuad{254, 254, 254, 1}, NativeQuad{0, 0, 0, 255}));
  // The matte's alpha of 200 goes to all three pixels, whatever they had.
  EXPECT_THAT(after([](auto pixels) { FlattenOntoMatte(pixels.Row(0), kWhite); }),
              ElementsAre(kWhite, NativeQuad{254, 254, 254, 200}, NativeQuad{0, 0, 0, 200}));
  // 1 * 128 / 255 is 0.502 and rounds to 1.
  EXPECT_THAT(after([](auto pixels) { ScaleAlphaByOpacity(pixels, 128); }),
              ElementsAre(NativeQuad{}, NativeQuad{0, 0, 0, 1}, NativeQuad{0, 0, 0, 128}));
}

TEST(QuadPixels, InterpolatesAndClamps) {
  EXPECT_EQ(InterpolatePixels({0, 255, 0, 10}, {255, 0, 0, 20}, 0.5), (NativeQuad{128, 128, 0, 15}));
  // A fraction of 2 extrapolates: 0 + 2 * 255 is cut to 255, 255 - 510 to 0, and alpha reaches 30.
  EXPECT_EQ(InterpolatePixels({0, 255, 0, 10}, {255, 0, 0, 20}, 2), (NativeQuad{255, 0, 0, 30}));
}

TEST(NoiseRing, KeepsItsCursorInside) {
  SetRandomTableCursor(GetRandomTableEnd() - 1);
  EXPECT_EQ(GetRandomTableCursor(), GetRandomTableStart() + GetRandomTableSize() - 1);
  SetRandomTableCursor(GetRandomTableEnd());
  EXPECT_EQ(GetRandomTableCursor(), GetRandomTableStart());
}

}  // namespace
