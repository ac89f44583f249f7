#include <gmock/gmock.h>

#include "api/color_space_suite.h"
#include "host/suites/procedures.h"

namespace {

TEST(ColorSpaceSuite, BringsInksAndLabToRGB) {
  const struct {
    int32_t space;
    VDColor8 color;
    int rgb[3];
  } cases[] = {{kVDColorSpaceCMYK, {0, 255, 255, 255}, {0, 255, 255}},
               {kVDColorSpaceCMYK, {255, 255, 0, 128}, {128, 128, 0}},
               {kVDColorSpaceLab, {0, 255, 128, 128}, {255, 255, 255}},
               {kVDColorSpaceLab, {0, 138, 166, 174}, {200, 100, 50}}};
  for (const auto& test : cases) {
    VDColor8 color = test.color;
    EXPECT_EQ(kColorSpaceSuite.Convert8(test.space, kVDColorSpaceRGB, &color, 1), kVDNoError);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(color.components[i + 1], test.rgb[i], 3) << test.space << " " << i;
  }
  VDColor8 color{};
  EXPECT_EQ(kColorSpaceSuite.Convert8(kVDColorSpaceRGB, kVDColorSpaceLab, &color, 1), kVDErrorUnimplemented);
}

}  // namespace
