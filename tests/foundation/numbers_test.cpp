/*
 * Checks the number helpers at their edges: rounding and saturation out of range, angles brought
 * into the half-open turn that ends at 180, points compared in both words, byte order, and colour
 * conversion between 8 and 16 bits. The tests share no state.
 */
#include <gtest/gtest.h>

#include <limits>

#include "foundation/angle.h"
#include "foundation/byte_order.h"
#include "foundation/pair_equals.h"
#include "foundation/regions/grect.h"
#include "foundation/rounding.h"
#include "foundation/values/rgb_color.h"
#include "foundation/values/value.h"

TEST(Rounding, GoesAwayFromZeroAndStaysInRange) {
  struct {
    double value;
    int32_t expected;
  } cases[] = {{2.5, 3}, {-2.5, -3}, {-0.4, 0}, {1e300, INT32_MAX}, {-1e300, INT32_MIN}, {std::nan(""), 0}};
  for (const auto& c : cases) EXPECT_EQ(RoundToLong(c.value), c.expected) << c.value;
  EXPECT_EQ(Saturate<uint8_t>(300), 255);
  EXPECT_EQ(Saturate<int16_t>(-70000), INT16_MIN);
}

TEST(Angle, IsNormalised) {
  struct {
    double angle, expected;
  } cases[] = {{180, 180}, {-180, 180}, {540, 180}, {-190, 170}, {std::numeric_limits<double>::infinity(), 0}};
  for (const auto& c : cases) EXPECT_EQ(NormalizeAngleDegrees(c.angle), c.expected) << c.angle;
  EXPECT_LE(NormalizeAngleDegrees(1e300), 180);
}

TEST(PairEquals, NeedsBothWords) {
  EXPECT_TRUE(PairEquals(GPoint{1, -2}, GPoint{1, -2}));
  EXPECT_FALSE(PairEquals(GPoint{1, -2}, GPoint{1, 2}) || PairEquals(GPoint{1, -2}, GPoint{0, -2}));
}

TEST(ByteOrder, ReadsWhatItWrites) {
  uint8_t bytes[8];
  // As a big-endian number -2 is FF FF FF FE, so the same bytes read as little-endian give
  // 0xFEFFFFFF.
  StoreBig<int32_t>(bytes, -2);
  EXPECT_EQ(bytes[3], 0xFE);
  EXPECT_EQ(LoadBig<int32_t>(bytes), -2);
  EXPECT_EQ(LoadLittle<uint32_t>(bytes), 0xFEFFFFFFu);
  StoreLittle<uint64_t>(bytes, 0x0102030405060708);
  EXPECT_EQ(bytes[0], 8);
  EXPECT_EQ(LoadLittle<uint64_t>(bytes), 0x0102030405060708u);
}

TEST(RGBColor, ConvertsPixels) {
  // The quad runs blue, green, red, alpha. Each byte is repeated to fill 16 bits, so red 0x30
  // becomes 0x3030.
  RGBColor color(NativeQuad{0x10, 0x20, 0x30, 0x40});
  EXPECT_EQ(color, RGBColor(0x3030, 0x2020, 0x1010));
  EXPECT_EQ(color.ToPacked(), 0x302010u);
  EXPECT_EQ(RGBColor::FromPacked(0x302010), color);
  EXPECT_EQ(RGBColor::FromDictionary(color.ToDictionary()), color);
  EXPECT_EQ(RGBColor(65535, 0, 0).GetLuminance(), 19660);
  // The spread from least to greatest is 9 here and passes; a spread of 10 is no longer below the
  // limit.
  EXPECT_TRUE(RGBColor(100, 104, 109).IsNearGray(10));
  EXPECT_FALSE(RGBColor(100, 105, 110).IsNearGray(10));
  EXPECT_EQ(RGBColor::Blend({0, 100, 65535}, {65535, 0, 0}, 0.5), RGBColor(32767, 50, 32768));
}
