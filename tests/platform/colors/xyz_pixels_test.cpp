#include "platform/colors/xyz_pixels.h"

#include <gtest/gtest.h>
#include <lcms2.h>

#include <vector>

using namespace platform;

namespace {

std::vector<BytePixel> MakeGrid() {
  std::vector<BytePixel> grid;
  const uint8_t levels[] = {0, 1, 9, 64, 128, 200, 254, 255};
  for (uint8_t red : levels)
    for (uint8_t green : levels)
      for (uint8_t blue : levels) grid.push_back({0, red, green, blue});
  return grid;
}

TEST(XYZPixels, BringColorsBack) {
  const std::vector<BytePixel> grid = MakeGrid();
  std::vector<XYZPixel> xyz(grid.size());
  std::vector<BytePixel> back(grid.size()), lab(grid.size());
  ConvertSRGBToXYZ(grid, xyz.data());
  ConvertXYZToSRGB(xyz, back.data());
  EXPECT_EQ(back, grid);

  ConvertXYZToLab(xyz, lab.data());
  ConvertLabToXYZ(lab, xyz.data());
  ConvertXYZToLab(xyz, back.data());
  EXPECT_EQ(back, lab);
}

TEST(XYZPixels, AgreeWithTheColorEngine) {
  const std::vector<BytePixel> grid = MakeGrid();
  std::vector<XYZPixel> xyz(grid.size());
  std::vector<BytePixel> lab(grid.size()), expected(grid.size());
  ConvertSRGBToXYZ(grid, xyz.data());
  ConvertXYZToLab(xyz, lab.data());

  const cmsHPROFILE from = cmsCreate_sRGBProfile(), to = cmsCreateLab4Profile(nullptr);
  const cmsHTRANSFORM transform =
      cmsCreateTransform(from, TYPE_ARGB_8, to, TYPE_ALab_8, INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_NOOPTIMIZE);
  cmsDoTransform(transform, grid.data(), expected.data(), cmsUInt32Number(grid.size()));
  cmsDeleteTransform(transform);
  cmsCloseProfile(from);
  cmsCloseProfile(to);
  for (size_t i = 0; i < grid.size(); ++i)
    for (size_t part : {1, 2, 3}) ASSERT_NEAR(lab[i][part], expected[i][part], 1) << i;
}

TEST(XYZPixels, ClampWhatDoesNotFit) {
  const XYZPixel pure_y[] = {{0, 0, 65535, 0}};
  BytePixel pixel;
  ConvertXYZToSRGB(pure_y, &pixel);
  EXPECT_EQ(pixel, (BytePixel{0, 0, 255, 0}));
  ConvertXYZToLab(pure_y, &pixel);
  EXPECT_EQ(pixel, (BytePixel{0, 255, 0, 255}));

  const BytePixel unreal[] = {{0, 255, 128, 0}, {0, 0, 0, 255}};
  XYZPixel xyz[2];
  ConvertLabToXYZ(unreal, xyz);
  EXPECT_EQ(xyz[0], (XYZPixel{0, 31596, 32768, 65535}));
  EXPECT_EQ(xyz[1], XYZPixel{});
}

}  // namespace
