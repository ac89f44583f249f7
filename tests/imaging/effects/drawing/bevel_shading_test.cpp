#include "imaging/effects/drawing/bevel_shading.h"

#include <gmock/gmock.h>

#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/effects/sample_buffers.h"

namespace {

using testing::Each;

constexpr GRect kField{0, 0, 6, 5};
constexpr GPoint kMiddle{2, 2};

// With a depth of 6 it rises to the right by 45 degrees.
template <class Sample>
EffectBuffer<Sample> Slope() {
  return Draw<Sample>(kField, [](int x, int) { return x * kFullMask16 / 6; });
}

TEST(BevelShading, LightsBySlope) {
  EXPECT_EQ(BevelLight().GetTerms(), (BevelLight::Terms{191, 110, 65025, 32627, 32755}));
  const struct {
    double angle, altitude, cosine;
  } kCases[] = {{180, 45, 1}, {180, 0, 0.707}, {0, 90, 0.707}, {90, 30, 0.354}, {0, 30, 0}};
  for (const auto& row : kCases) {
    BevelLight light(0, 0, 1);
    light.SetAngle(row.angle);
    light.SetAltitude(row.altitude);
    light.SetDepth(6);
    EXPECT_NEAR(ShadeHeightField(Slope<int32_t>(), light)[kMiddle], row.cosine * kFullMask16, 300) << row.angle;
    EXPECT_NEAR(ShadeHeightFieldAntialiased(Slope<uint16_t>(), light, {}, std::nullopt)[kMiddle],
                row.cosine * kFullMask16, 300);
  }
  const auto downhill = Draw<int32_t>(kField, [](int, int y) { return y * kFullMask16 / 6; });  // faces the top
  EXPECT_NEAR(ShadeHeightField(downhill, {90, 45, 6})[kMiddle], kFullMask16, 300);
  const auto flat = ShadeHeightField(Flat<int32_t>(kField, 999), {});
  EXPECT_EQ(flat.GetBounds(), (GRect{1, 1, 5, 4}));
  EXPECT_THAT(flat.GetSamples(), Each(32755));
}

TEST(BevelShading, CarvesATexture) {
  const auto ramp = Draw<uint8_t>(kField, [](int x, int) { return 40 * x; });
  for (const bool invert : {false, true}) {
    const BevelTexture texture{ramp, invert};
    auto heights = Flat<int32_t>(kField, 0);
    SubtractTexture(heights, texture);
    const BevelLight light(180, 30, 6);
    const int shade = ShadeHeightField(heights, light)[kMiddle];
    EXPECT_EQ(shade > light.GetTerms().flat_shade, invert);
    EXPECT_EQ(ShadeTexturedHeightFieldAntialiased(Flat<uint16_t>(kField, 0), light, {}, std::nullopt, texture)[kMiddle],
              shade);
  }
  EXPECT_EQ(SubtractTextureValue(2, true, 512, 1000), 1129);

  auto heights = Flat<int32_t>(kField, 0);
  SubtractTexture(heights, {ramp, false, INT32_MAX});
  EXPECT_EQ(heights[kMiddle], INT32_MIN);
}

TEST(BevelShading, SplitsAboutFlatGround) {
  const struct {
    int flat, shade, mask, highlight, shadow;
  } kCases[] = {
      {32755, 32755, 9999, 0, 0}, {32755, 32754, 9999, 0, 0},   {32755, 65280, 9999, 254, 0},
      {32755, 0, 9999, 0, 254},   {32755, 0, 4000, 0, 127},     {32755, 65280, 0, 0, 0},
      {65510, 65280, 9999, 0, 0}, {65510, 32640, 9999, 0, 127},  // a light straight above
      {-32755, 0, 9999, 0, 0},
  };
  constexpr GRect kPixel{0, 0, 1, 1};
  for (const auto& row : kCases) {
    uint8_t highlight = 99, shadow = 99;
    Tamarind::ChannelBuffer highlights(kPixel, &highlight, 1), shadows(kPixel, &shadow, 1);
    SplitShadingWithToe(Flat<uint16_t>(kPixel, row.shade), ShadingSplit(row.flat), Flat<uint16_t>(kPixel, row.mask),
                        8000, highlights, shadows);
    EXPECT_EQ(highlight, row.highlight) << row.flat << " " << row.shade;
    EXPECT_EQ(shadow, row.shadow) << row.flat << " " << row.shade;
  }
}

TEST(BevelShading, SplitsInEightBits) {
  const auto lit = ShadeToHighlightShadow8(Slope<int32_t>(), {180, 45, 6}, 127);
  const auto dark = ShadeToHighlightShadow8(Slope<int32_t>(), {0, 30, 6}, 127);
  EXPECT_THAT(
      (std::array{lit.highlights[kMiddle], lit.shadows[kMiddle], dark.highlights[kMiddle], dark.shadows[kMiddle]}),
      testing::ElementsAre(255, 0, 0, 255));
  EXPECT_EQ(ShadeToHighlightShadow8(Flat<int32_t>(kField, 0), {}, 100).shadows[kMiddle], 56);
}

}  // namespace
