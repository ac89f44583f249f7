#include "optimise/targets/target_manager.h"

#include <gtest/gtest.h>

#include <random>

#include "imaging/core/animation/animation.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "optimise/settings/settings_comparison.h"
#include "tests/imaging/sample_layers.h"
#include "webdoc/image_doc_data.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;

namespace {

constexpr int32_t kWidth = 60, kHeight = 40;

class TargetManagerTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  void SetUp() override {
    CImage image(kWidth, kHeight);
    image.AddLayer(std::make_unique<Tamarind::PixelLayer>(MakeSoftPicture()));
    document.SetImage(image);
    document.SetSliceLists(document.GetSliceLists(), true);
  }

  // Shades of many colours that fade out to the right.
  static ImageTileArray MakeSoftPicture() {
    ImageTileArray pixels(GRect::FromSize(kWidth, kHeight), Tamarind::RGBColorSpace::Instance(), 0, 0, true);
    std::vector<NativeQuad> row(kWidth);
    for (int32_t y = 0; y < kHeight; ++y) {
      for (int32_t x = 0; x < kWidth; ++x)
        row[size_t(x)] = {uint8_t(x * 4), uint8_t(y * 6), uint8_t(255 - x * y % 256),
                          uint8_t(x < 40 ? 255 : std::max(0, 255 - (x - 40) * 14))};
      pixels.WriteInterleaved({0, y, kWidth, y + 1}, row.data(), 0);
    }
    return pixels;
  }

  void Use(const TargetSettings& settings) { document.SetTargetSettings(settings, kDefaultSliceGroup); }
  Channel MakeIndexes(int32_t frame = 0) {
    return manager.MakeColorIndexChannel(document.GetOptimizationSettings(),
                                         {kDefaultSliceGroup, kDocumentFrameSet, frame}, nullptr);
  }
  ColorTable GetTable() {
    return manager.GetFinalColorTable(document.GetTargetSettings(kDefaultSliceGroup), kDocumentFrameSet,
                                      kDefaultSliceGroup);
  }

  CImageDocData document;
  CTargetManager manager{document};
};

TEST_F(TargetManagerTest, EveryIndexIsInThePalette) {
  for (FileFormat format : {FileFormat::kGIF, FileFormat::kWBMP})
    for (bool transparency : {true, false})
      for (auto reduction : {ReductionAlgorithm::kSelective, ReductionAlgorithm::kWeb, ReductionAlgorithm::kFast})
        for (int dither = 0; dither < 6; ++dither) {
          TargetSettings settings = MakeDefaultSettings(format);
          settings.transparency = transparency;
          settings.reduction_algorithm = reduction;
          settings.num_colors = 12;
          settings.dither_algorithm = settings.transparency_dither_algorithm = DitherAlgorithm(dither);
          Use(settings);
          const Channel indexes = MakeIndexes();
          const ColorTable table = GetTable();
          const auto label = testing::Message() << int(format) << transparency << int(reduction) << dither;
          ASSERT_LE(table.GetCount(), 12) << label;
          EXPECT_EQ(indexes.GetBounds(), GRect::FromSize(kWidth, kHeight));
          bool has_transparent_pixel = false;
          for (int32_t y = 0; y < kHeight; ++y)
            for (int32_t x = 0; x < kWidth; ++x) {
              ASSERT_LT(indexes.GetPixel({x, y}), table.GetCount()) << label;
              has_transparent_pixel |= table.GetColor(indexes.GetPixel({x, y})).alpha == 0;
            }
          EXPECT_EQ(has_transparent_pixel, transparency && format == FileFormat::kGIF) << label;
        }
}

}  // namespace
