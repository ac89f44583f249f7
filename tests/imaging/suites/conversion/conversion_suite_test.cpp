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
  EXPECT_THAT(gray, ElementsAre(255, 76, 150, 28));
}

TEST(ConversionSuite, ConvertsDeepSamplesWithSteps) {
  const float floats[] = {std::nanf(""), -0.5f, 0.5f, 1.5f};
  uint8_t bytes[4];
  ConversionSuite::FloatToPlane8(floats, bytes, 1, 4, 16, 4);
  EXPECT_THAT(bytes, ElementsAre(0, 0, 128, 255));

  const uint16_t samples[] = {32768, 1, 16448, 1};
  uint8_t pair[2];
  ConversionSuite::ConvertDepthStepped(samples, pair, 2, 1, 4, 1, 4, 1);
  EXPECT_THAT(pair, ElementsAre(255, 128));
}

TEST(ConversionSuite, RescalesFromAnyMaximum) {
  uint16_t samples[] = {0, 255, 300};
  ConversionSuite::RescalePlane16(samples, 255, 32768, 1, 3, 6);
  EXPECT_THAT(samples, ElementsAre(0, 32768, 32768));
  ConversionSuite::RescalePlane16(samples, 0, 32768, 1, 3, 6);
  EXPECT_THAT(samples, ElementsAre(0, 0, 0));
}

}  // namespace
