#include "document/image_scale.h"

#include <gtest/gtest.h>

TEST(ImageScale, IsTheSameForBothSidesWhereThatIsPossible) {
  const std::tuple<ImageSize, ImageSize, ImageScale> cases[] = {{{50, 33}, {6, 4}, {12, 12}},    // by the width
                                                                {{55, 330}, {6, 33}, {10, 10}},  // by the height
                                                                {{300, 100}, {300, 50}, {100, 50}}};
  for (const auto& [original, scaled, scale] : cases) EXPECT_EQ(FindScale(original, scaled), scale) << scaled.height;
}
