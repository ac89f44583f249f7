#include "optimise/targets/palettes/color_table_maker.h"

#include "imaging/core/image/image.h"
#include "target_settings/color_tables/color_table_search.h"
#include "tests/optimise/targets/target_fixture.h"

using Tamarind::ImageTileArray;

namespace {

constexpr NativeQuad Color(uint32_t number) { return NativeQuad::FromNumber(number); }
constexpr NativeQuad kBlackColor = Color(0xFF000000), kRedColor = Color(0xFFFF0000);

class ColorTableMakerTest : public TargetTest {
 protected:
  EditedColorTable MakeTables(const TargetSettings& settings, bool dithers_transparency = false) {
    const HistogramKey key{.frame_sets = {kDocumentFrameSet},
                           .region = GRect::FromSize(kWidth, kHeight),
                           .matte = MatteSpec::Make({}, TransparencyMode::kTransparent, dithers_transparency)};
    return maker.MakeColorTable(key, settings);
  }

  CSrcBufferCache source{document};
  ZoneChannelCache zones{document};
  HistogramCache histograms{source, zones};
  PinnedColorCache pinned{histograms};
  ColorTableMaker maker{histograms, pinned};
};

TEST_F(ColorTableMakerTest, HasAtLeastTwoColors) {
  ShowPixels(MakePixels(GRect::FromSize(kWidth, kHeight), kRed));
  const ColorTable table = MakeTables(MakeDefaultSettings(FileFormat::kGIF)).final_table;
  ASSERT_EQ(table.GetCount(), 2);
  EXPECT_EQ(table.GetColor(0), kRedColor);
  EXPECT_EQ(table.GetColor(1), kBlackColor);
}

TEST_F(ColorTableMakerTest, SelectiveKeepsSmallAreasOfWebColors) {
  constexpr NativeQuad kWebColor = Color(0xFF3399CC);
  ImageTileArray pixels = MakeSoftPicture();
  const std::vector<NativeQuad> spot(64, kWebColor);  // of 2,400 pixels
  pixels.WriteInterleaved({10, 10, 18, 18}, spot.data(), 8 * sizeof(NativeQuad));
  ShowPixels(pixels);
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.num_colors = 8;
  EXPECT_TRUE(ContainsColor(MakeTables(settings).final_table, kWebColor));
}

TEST_F(ColorTableMakerTest, SelectiveKeepsTheTextOnASmallGradient) {
  ImageTileArray pixels = MakePixels(GRect::FromSize(kWidth, kHeight), kRed);
  for (int32_t y = 0; y < kHeight; ++y) pixels.GetChannel(1).FillRect({0, y, kWidth, y + 1}, uint8_t(2 * y));
  pixels.FillRect({20, 15, 24, 20}, 255, 255);
  ShowPixels(pixels);
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.num_colors = 16;
  EXPECT_TRUE(ContainsColor(MakeTables(settings).final_table, Color(0xFFFFFFFF)));
}

TEST_F(ColorTableMakerTest, GivenPalettesAreCutToWhatThePictureNeeds) {
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.reduction_algorithm = ReductionAlgorithm::kWeb;
  settings.num_colors = 64;
  const ColorTable web = MakeTables(settings).final_table;
  EXPECT_EQ(web.GetCount(), 64);
  EXPECT_EQ(web.GetColor(63).alpha, 0);  // the picture has transparent pixels
  for (int i = 0; i < 63; ++i) EXPECT_TRUE(IsWebSafeColor(web.GetColor(i))) << i;

  constexpr NativeQuad kUnused = Color(0xFF00FF00);
  settings.auto_reduce = true;
  EXPECT_FALSE(ContainsColor(MakeTables(settings).final_table, kUnused));
  settings.color_table_control.Lock(kUnused);
  EXPECT_TRUE(ContainsColor(MakeTables(settings).final_table, kUnused));
}

TEST_F(ColorTableMakerTest, GivenPalettesLetHalfTransparentPixelsBeDithered) {
  ShowPixels(MakePixels(GRect::FromSize(kWidth, kHeight), {200, 40, 30, 128}));
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.reduction_algorithm = ReductionAlgorithm::kWeb;
  EXPECT_NE(FindTransparentColorIndex(MakeTables(settings, true).final_table), kNoColorIndex);
}

TEST_F(ColorTableMakerTest, CustomPalettesFollowTheTransparency) {
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.reduction_algorithm = ReductionAlgorithm::kCustom;
  settings.color_table = {kBlackColor, kRedColor, Color(0x00FFFFFF)};
  settings.num_colors = 3;
  settings.matte_color = Color(0xFF112233);
  EXPECT_EQ(MakeTables(settings).final_table.GetColor(2), Color(0x00112233));
  settings.transparency = false;
  EXPECT_EQ(MakeTables(settings).final_table.GetColor(2), Color(0xFF112233));
  settings.num_colors = 5;
  EXPECT_EQ(MakeTables(settings).final_table.GetCount(), 3) << "nothing is added";

  settings.transparency = true;
  settings.color_table = {kBlackColor, kRedColor, Color(0xFF0000FF)};
  settings.num_colors = 3;
  const ColorTable whole = MakeTables(settings).final_table;
  EXPECT_EQ(whole.GetCount(), 4);
  for (const NativeQuad color : settings.color_table.GetColors()) EXPECT_TRUE(ContainsColor(whole, color));

  settings.auto_reduce = true;
  settings.color_table.SetCount(ColorTable::kMaxCount);
  for (int i = 0; i < ColorTable::kMaxCount; ++i) {
    settings.color_table.SetColor(i, Color(0xFF000000 + uint32_t(i)));
    settings.color_table_control.Lock(settings.color_table.GetColor(i));  // none counts as unused
  }
  EXPECT_NE(FindTransparentColorIndex(MakeTables(settings).final_table), kNoColorIndex) << "a full one makes room";
}

TEST(PinnedColors, AreThoseOfLargeAreas) {
  const ColorCount colors[] = {{Color(0xFF010203), 21},
                               {Color(0xFF010204), 20},
                               {Color(0xFF333333), 2},
                               {Color(0xFF010205), 2},
                               {Color(0xFF666666), 1}};
  const ColorTable table = ClassifyPinnedColors(100, colors);
  ASSERT_EQ(table.GetPinnedCount(), 3);
  EXPECT_EQ(table.GetColor(4), colors[0].color);  // more than a fifth
  EXPECT_EQ(table.GetColor(3), colors[2].color);  // a web colour
  EXPECT_EQ(table.GetColor(2), colors[1].color);
}

}  // namespace
