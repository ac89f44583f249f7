/*
 * Pins the Gaussian blur at two levels: the kernel weights and averaging passes it plans, and the
 * pixels it produces. Blur runs the two passes in the order the class needs, rows into a copy and
 * then columns from that copy. Single dots and flat areas show whether the result is even and
 * keeps its level.
 */
#include "imaging/effects/gaussian_blur.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(GaussianBlur, KeepsTheWeightsThatSavedPicturesDependOn) {
  // The weights add up to 256 in each list, as in 37 + 182 + 37, so a flat area keeps its level.
  EXPECT_THAT(BuildGaussianWeights(0), ElementsAre(256));
  EXPECT_THAT(BuildGaussianWeights(0.05f), ElementsAre(256));
  EXPECT_THAT(BuildGaussianWeights(0.3f), ElementsAre(37, 182, 37));
  EXPECT_THAT(BuildGaussianWeights(0.5f), ElementsAre(1, 55, 144, 55, 1));
  EXPECT_THAT(BuildGaussianWeights(1.0f), ElementsAre(2, 18, 60, 96, 60, 18, 2));
  EXPECT_THAT(BuildGaussianWeights(2.0f), ElementsAre(1, 3, 8, 17, 31, 44, 48, 44, 31, 17, 8, 3, 1));
  EXPECT_EQ(BuildGaussianWeights(2.3f).size(), 15);
  // Above 3 there are no direct weights, and callers must expect an empty list.
  EXPECT_THAT(BuildGaussianWeights(3.01f), IsEmpty());
}

TEST(GaussianBlur, PlansAveragesAsWideAsTheBlur) {
  EXPECT_THAT(PlanBoxPasses(1.0f), ElementsAre(1));
  for (const float sigma : {2.3f, 5.0f, 40.0f, 250.0f}) {
    double variance = 0;
    // An average over 2r + 1 pixels has a variance of r(r + 1) / 3, and the variances of
    // successive passes add up to sigma squared.
    for (const int radius : PlanBoxPasses(sigma)) variance += radius * (radius + 1) / 3.0;
    EXPECT_NEAR(variance, sigma * sigma, 1) << sigma;
  }
  EXPECT_LE(PlanBoxPasses(1e30f).size(), 15);
}

std::vector<uint8_t> Blur(float sigma, std::vector<uint8_t> plane, int width) {
  const GaussianBlur blur(sigma);
  const int margin = blur.GetMargin();
  const int height = static_cast<int>(plane.size()) / width;
  const ptrdiff_t start = margin * width + margin;
  // Starts as a copy because the column pass also reads the margin rows above and below, which the
  // row pass does not write.
  auto rows = plane;
  blur.BlurRows(&plane[start], &rows[start], height - 2 * margin, width - 2 * margin, width, width);
  auto result = rows;
  blur.BlurColumns(&rows[start], &result[start], height - 2 * margin, width - 2 * margin, width, width);
  return result;
}

TEST(GaussianBlur, SpreadsOnePixelEvenly) {
  // An odd size puts the dot in the exact centre, so mirrored pixels must be equal to the last
  // bit.
  constexpr int kSize = 101;
  std::vector<uint8_t> plane(kSize * kSize);
  plane[50 * kSize + 50] = 255;
  for (const float sigma : {1.0f, 5.0f}) {
    const auto blurred = Blur(sigma, plane, kSize);
    EXPECT_LT(blurred[50 * kSize + 50], 60) << sigma;
    for (int y = 0; y < kSize; ++y) {
      for (int x = 0; x < kSize; ++x) {
        ASSERT_EQ(blurred[y * kSize + x], blurred[y * kSize + kSize - 1 - x]) << sigma << " " << x << " " << y;
        ASSERT_EQ(blurred[y * kSize + x], blurred[(kSize - 1 - y) * kSize + x]) << sigma << " " << x << " " << y;
      }
    }
  }
}

TEST(GaussianBlur, KeepsAFlatAreaAtAnyWidth) {
  for (const float sigma : {0.5f, 2.0f, 2.3f, 10.0f, 100.0f}) {
    for (const uint8_t level : {0, 1, 128, 255}) {
      // The margin has the same level as the inside, so any change comes from the weights or the
      // rounding.
      EXPECT_THAT(Blur(sigma, std::vector<uint8_t>(21 * 37, level), 37), Each(level)) << sigma;
    }
  }
}

}  // namespace
