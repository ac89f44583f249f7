/*
 * Checks the blending of rectangles at the level of raw buffers, where callers pass pointers and
 * row steps in bytes. Single pixels go through a small helper that returns the blended
 * destination, so results can be compared with hand-computed values. The other tests use small
 * buffers with extra bytes around the target, to show that steps are followed and neighbours stay
 * as they were.
 */
#include "imaging/editing/blend_rect.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

namespace {

using testing::Each;
using testing::ElementsAre;

constexpr GRect kPixel{0, 0, 1, 1};
// The colours under zero alpha are not zero, so a test notices when a fully transparent pixel is
// overwritten.
constexpr NativeQuad kClearPixel{10, 20, 30, 0};

// The pixel comes in by value and is blended in place; a row step of 4 bytes is one pixel.
NativeQuad Blend(BlendMode mode, NativeQuad pixel, NativeQuad source, bool preserve_alpha = false) {
  BlendImageRectDispatch(kPixel, &source, 4, &pixel, 4, mode, preserve_alpha);
  return pixel;
}

TEST(BlendRect, JoinsColorsAndAlpha) {
  // The bytes are in the order blue, green, red, alpha.
  constexpr NativeQuad kRed{0, 0, 255, 255};
  constexpr NativeQuad kHalfBlue{255, 0, 0, 128};
  // Half blue over red gives 128 blue and 255 - 128 = 127 red; kMultiply gives 100 * 128 / 255 =
  // 50. A grey source has no hue to give, so kHue turns red into a grey of its own luminosity,
  // about 0.3 * 255 = 76.
  const struct {
    BlendMode mode;
    NativeQuad pixel, source, expected;
  } cases[] = {
      {BlendMode::kNormal, kRed, kHalfBlue, {128, 0, 127, 255}},
      {BlendMode::kNormal, kHalfBlue, kRed, kRed},
      {BlendMode::kNormal, kClearPixel, kHalfBlue, kHalfBlue},
      {BlendMode::kMultiply, {100, 100, 100, 255}, {255, 128, 0, 255}, {100, 50, 0, 255}},
      // Where the destination is half transparent, half of the source shows unblended.
      {BlendMode::kDarken, {0, 0, 0, 128}, {200, 200, 200, 255}, {100, 100, 100, 255}},
      {BlendMode::kBehind, kRed, kHalfBlue, kRed},
      {BlendMode::kBehind, kClearPixel, kHalfBlue, kHalfBlue},
      {BlendMode::kClear, kRed, kHalfBlue, {0, 0, 255, 127}},
      {BlendMode::kDodgeShadows, {0, 0, 0, 255}, kRed, {128, 128, 128, 255}},
      {BlendMode::kBurnHighlights, {255, 255, 255, 255}, kRed, {127, 127, 127, 255}},
      {BlendMode::kHue, {0, 0, 255, 255}, {90, 90, 90, 255}, {76, 76, 76, 255}},
      {BlendMode::kHue, {0, 0, 200, 255}, {0, 100, 255, 255}, {0, 45, 113, 255}},  // quotients are truncated
      {BlendMode::kPassThrough, kRed, kHalfBlue, kRed},
  };
  for (const auto& [mode, pixel, source, expected] : cases) {
    EXPECT_EQ(Blend(mode, pixel, source), expected) << static_cast<int>(mode);
  }
}

TEST(BlendRect, LeavesTransparentSourcesAndProtectedAlphaAlone) {
  constexpr NativeQuad kPixelColor{40, 80, 120, 100};
  for (int code = 12000; code <= 12038; ++code) {
    const BlendMode mode{code};
    EXPECT_EQ(Blend(mode, kPixelColor, {200, 100, 50, 0}), kPixelColor) << code;
    EXPECT_EQ(Blend(mode, kPixelColor, {200, 100, 50, 130}, true).alpha, 100) << code;
    EXPECT_EQ(Blend(mode, kClearPixel, {200, 100, 50, 130}, true), kClearPixel) << code;
  }
}

TEST(BlendRect, TakesAlphaFromTheMaskAlone) {
  // The rows hold two pixels and the rect covers the first, so the 9s in the mask lie outside it
  // and must have no effect.
  std::vector<NativeQuad> pixels(6, {0, 0, 0, 255});
  const uint8_t mask[] = {255, 9, 0, 9, 128, 9};
  BlendRectDispatch({0, 0, 1, 3}, {255, 255, 255, 0}, {mask, 2}, pixels.data(), 8, BlendMode::kNormal, false);
  EXPECT_EQ(pixels[0], (NativeQuad{255, 255, 255, 255}));
  EXPECT_EQ(pixels[2], (NativeQuad{0, 0, 0, 255}));
  EXPECT_EQ(pixels[4], (NativeQuad{128, 128, 128, 255}));
  EXPECT_EQ(pixels[1], (NativeQuad{0, 0, 0, 255}));
}

// The pattern follows the coordinates of the rect, so a part drawn alone matches the whole without
// a seam. A mask of 128 sets about half of the 4096 values, and the pointer for the part is that
// of its own corner, row 16 and column 32.
TEST(BlendRect, DissolvesByPlaceInThePicture) {
  constexpr GRect kWhole{0, 0, 64, 64};
  constexpr GRect kPart{32, 16, 64, 64};
  const std::vector<uint8_t> mask(64 * 64, 128);
  std::vector<uint8_t> whole(64 * 64), part(64 * 64);
  BlendPlaneValueDispatch(kWhole, 7, {mask.data(), 64}, {whole.data(), 64}, BlendMode::kDissolve);
  BlendPlaneValueDispatch(kPart, 7, {mask.data(), 64}, {&part[16 * 64 + 32], 64}, BlendMode::kDissolve);
  EXPECT_NEAR(std::ranges::count(whole, 7), 64 * 32, 200);
  for (int y = kPart.top; y < kPart.bottom; ++y) {
    for (int x = kPart.left; x < kPart.right; ++x) ASSERT_EQ(part[y * 64 + x], whole[y * 64 + x]);
  }
}

TEST(BlendRect, BlendsOneChannelOfPixels) {
  const uint8_t source[] = {100, 200};
  uint8_t pixels[] = {1, 2, 3, 4, 5, 6, 7, 8};
  const uint8_t mask[] = {255, 0};
  // Starting at byte 1 with a pixel step of 4 reaches bytes 1 and 5; the mask lets 100 into the
  // first and keeps the 6 in the second.
  BlendPlaneDispatch({0, 0, 2, 1}, {source, 2}, {pixels + 1, 8, 4}, {mask, 2}, BlendMode::kNormal);
  EXPECT_THAT(pixels, ElementsAre(1, 100, 3, 4, 5, 6, 7, 8));
}

}  // namespace
