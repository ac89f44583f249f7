/*
 * Checks where a gradient's end points lie and what pixels it gives. ComputeEndpoints is compared
 * with a table of whole-number points. The fill and composite functions draw into memory owned by
 * the test, so results can be compared byte for byte, between whole and divided tiles and between
 * planes and single channels.
 */
#include "imaging/colors/gradient_render.h"

#include <gtest/gtest.h>

#include <cmath>

#include "foundation/regions/grect_tile_iterator.h"
#include "imaging/colors/gray_color_space.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {
namespace {

constexpr FloatRect kSquare{.bottom = 100, .right = 100};
constexpr FloatRect kWide{.bottom = 100, .right = 200}, kTall{.bottom = 200, .right = 100};
constexpr GradientStyle kRadial = GradientStyle::kRadial;

// The tile draws into bytes, so bytes must be declared first to exist when the tile is built.
// Colours and mask both start at 200.
struct Picture {
  explicit Picture(const GRect& bounds)
      : bytes(ImageTile::GetByteSize(bounds, RGBColorSpace::Instance(), true), 200),
        tile(bounds, RGBColorSpace::Instance(), true, bytes.data()) {}

  std::vector<uint8_t> bytes;
  ImageTile tile;
};

// The angle runs anticlockwise while y grows downwards, so 90 leads from bottom to top. Away from
// the axes the slope grows evenly with the angle and not with its tangent: in kWide at 60 degrees,
// 30 off the vertical, x is 100 + 50 * 30 / 45 = 133. Fractions are cut off. Empty bounds give one
// point twice, huge values stop at kFar, and NaN becomes 0.
TEST(GradientEndpoints, LieWhereTheAngleLeavesTheBounds) {
  constexpr int kFar = 1 << 24;
  const struct {
    GradientLayout layout;
    std::array<int, 4> points;  // x and y of the start, then of the end
  } cases[] = {
      {{.bounds = kSquare}, {0, 50, 100, 50}},
      {{.bounds = kSquare, .angle = 90}, {50, 100, 50, 0}},
      {{.bounds = kSquare, .angle = -90}, {50, 0, 50, 100}},
      {{.bounds = kSquare, .angle = 270}, {50, 0, 50, 100}},
      {{.bounds = kSquare, .angle = 45}, {0, 99, 100, 0}},
      {{.bounds = kSquare, .angle = -30.5}, {0, 15, 100, 84}},
      {{.bounds = kSquare, .style = kRadial, .angle = 120}, {50, 50, 16, 0}},
      {{.bounds = kWide, .style = kRadial, .angle = 45}, {100, 50, 150, 0}},
      {{.bounds = kWide, .style = kRadial, .angle = 60}, {100, 50, 133, 0}},
      {{.bounds = kTall, .style = kRadial, .angle = 55}, {50, 100, 100, 35}},
      {{.bounds = kTall, .style = kRadial, .angle = -150}, {50, 100, 0, 133}},
      {{.bounds = kSquare, .style = kRadial, .scale = 0.5}, {50, 50, 75, 50}},
      {{.bounds = kSquare, .offset = {.h = 10}}, {10, 50, 110, 50}},
      {{.bounds = {7, 9, 7, 9}, .angle = 30}, {9, 7, 9, 7}},
      {{.bounds = kSquare, .scale = 1e300, .offset = {.v = NAN}}, {-kFar, 0, kFar, 0}},
  };
  for (const auto& [layout, points] : cases) {
    const auto [start, end] = ComputeEndpoints(layout);
    EXPECT_EQ((std::array{start.x, start.y, end.x, end.y}), points) << layout.angle;
  }
}

TEST(GradientRender, GivesTheSamePixelsInPieces) {
  const GRect bounds{-20, -10, 500, 400};  // more than a scratch tile
  Gradient gradient(Color(255, 0, 0), Color(0, 90, 255));
  gradient.SetTransparencyStops({{0, 0.5, 255}, {1, 0.5, 40}});
  for (int style = 1; style <= 5; ++style) {
    // FloatRect lists top, left, bottom, right, while GRect starts with left, so these bounds are
    // 500 wide and 400 high.
    const GradientLayout layout{{0, 0, 400, 500}, GradientStyle(style), true, false, 33};
    Picture whole(bounds), pieces(bounds);
    CompositeIntoTile(gradient, whole.tile, layout, BlendMode::kMultiply, 200);
    for (GRectTileIterator piece(bounds, 77, 51); piece.More(); piece.Next()) {
      ImageTile part = pieces.tile.GetPart(*piece);
      CompositeIntoTile(gradient, part, layout, BlendMode::kMultiply, 200);
    }
    // The comparison with an untouched picture keeps the test from passing when nothing was drawn.
    EXPECT_TRUE(whole.bytes == pieces.bytes && whole.bytes != Picture(bounds).bytes) << style;
    EXPECT_TRUE(whole.tile.IsMaskFilledWith(200));
  }
}

TEST(GradientRender, FillsPlanesAndChannelsAlike) {
  Gradient gradient(Color(255, 0, 0), Color(0, 0, 255));
  gradient.SetSmoothness(0);
  // The middle pixel's mask is halfway between the stops: (255 + 55) / 2 = 155.
  gradient.SetTransparencyStops({{0, 0.5, 255}, {1, 0.5, 55}});
  const GradientLayout layout{.bounds = {.bottom = 1, .right = 2}};
  // The third pixel lies beyond the layout's right edge and takes the end colour. Planes follow
  // one another in memory: red, green, blue, mask.
  Picture picture({0, 0, 3, 1});
  FillImageTile(gradient, picture.tile, layout);
  EXPECT_EQ(picture.bytes, std::vector<uint8_t>({255, 128, 0, 0, 0, 0, 0, 128, 255, 255, 155, 55}));

  std::array<uint8_t, 3> row;
  ChannelBuffer buffer({0, 0, 3, 1}, row.data(), 3);
  FillChannelBuffer(gradient, buffer, 2, RGBColorSpace::Instance(), layout);
  EXPECT_EQ(row, (std::array<uint8_t, 3>{0, 128, 255}));
  // The buffer is overwritten from its first byte, where red has a brightness of 76.
  FillChannelBuffer(gradient, buffer, 0, GrayColorSpace::Instance(), layout);
  EXPECT_NEAR(row[0], 76, 1);
}

}  // namespace
}  // namespace Tamarind
