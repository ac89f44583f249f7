/*
 * Runs simple plane conversions on a few samples each and checks rounding, limits and steps. Plane
 * steps in the depth conversions count bytes, so one row step is 1, 2 or 4 by sample type.
 */
#include "imaging/suites/conversion/conversion_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

namespace {

using testing::ElementsAre;

TEST(ConversionSuite, WeighsColorsAsGray) {
  const uint8_t pixels[] = {9, 255, 255, 255, 9, 255, 0, 0, 9, 0, 255, 0, 9, 0, 0, 255};
  uint8_t gray[4];
  ConversionSuite::XRGBToGray(pixels, gray, 4);
  // The first byte of a pixel has no weight. White must reach 255, though the three rounded
  // primaries add up to 254.
  EXPECT_THAT(gray, ElementsAre(255, 76, 150, 28));
}

TEST(ConversionSuite, ConvertsDeepSamplesWithSteps) {
  const float floats[] = {std::nanf(""), -0.5f, 0.5f, 1.5f};
  uint8_t bytes[4];
  // NaN and negative values become 0, and 0.5 * 255 = 127.5 rounds up.
  ConversionSuite::FloatToPlane8(floats, bytes, 1, 4, 16, 4);
  EXPECT_THAT(bytes, ElementsAre(0, 0, 128, 255));

  const uint16_t samples[] = {32768, 1, 16448, 1};
  uint8_t pair[2];
  // Steps of 4 bytes pass over the ones in between.
  ConversionSuite::ConvertDepthStepped(samples, pair, 2, 1, 4, 1, 4, 1);
  EXPECT_THAT(pair, ElementsAre(255, 128));
}

TEST(ConversionSuite, RescalesFromAnyMaximum) {
  uint16_t samples[] = {0, 255, 300};
  // 300 lies above the stated maximum and is held to full.
  ConversionSuite::RescalePlane16(samples, 255, 32768, 1, 3, 6);
  EXPECT_THAT(samples, ElementsAre(0, 32768, 32768));
  ConversionSuite::RescalePlane16(samples, 0, 32768, 1, 3, 6);
  EXPECT_THAT(samples, ElementsAre(0, 0, 0));
}

TEST(ConversionSuite, WidensPlanes) {
  const uint8_t bytes[] = {0, 128, 255};
  uint16_t deep[3];
  float floats[3];
  ConversionSuite::Plane8To16(bytes, deep, 3, 1, 1, 2);
  EXPECT_THAT(deep, ElementsAre(0, 16448, 32768));
  ConversionSuite::Plane16ToFloat(deep, floats, 3, 1, 2, 4);
  EXPECT_THAT(floats, ElementsAre(0, 16448 / 32768.0f, 1));
  ConversionSuite::Plane8ToFloat(bytes, floats, 3, 1, 1, 4);
  EXPECT_THAT(floats, ElementsAre(0, 128 / 255.0f, 1));
}

TEST(ConversionSuite, ChangesSamplesOneByOne) {
  uint16_t deep[] = {65535, 40000, 101};
  // Halves the first and third samples only, rounding down; the clamp then finds just 40000 too
  // large.
  ConversionSuite::HalvePlane16(deep, 2, 2);
  ConversionSuite::ClampPlane16(deep, 1, 3, 0);
  EXPECT_THAT(deep, ElementsAre(32767, 32768, 50));

  uint8_t bytes[] = {0x80, 0x35, 0x00};
  ConversionSuite::ReverseBits(3, bytes);
  EXPECT_THAT(bytes, ElementsAre(0x01, 0xAC, 0x00));
  const uint32_t table[512] = {10, 11, 12, 13};
  uint32_t pairs[4];
  // A byte selects two neighbouring entries, so 1 reads entries 2 and 3. The step of 2 skips 0xAC.
  ConversionSuite::LookupPairs(bytes, pairs, 1, 2, 0, 2, table);
  EXPECT_THAT(pairs, ElementsAre(12, 13, 10, 11));
}

}  // namespace
