// A small document to optimise.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "foundation/streams/memory_port.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "optimise/targets/target_manager.h"
#include "tests/imaging/sample_layers.h"
#include "webdoc/image_doc_data.h"

class TargetTest : public testing::Test {
 protected:
  static constexpr int32_t kWidth = 60, kHeight = 40;

  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  void SetUp() override { ShowPixels(MakeSoftPicture()); }

  void ShowPixels(const Tamarind::ImageTileArray& pixels) {
    CImage image(pixels.GetBounds().Width(), pixels.GetBounds().Height());
    image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
    document.SetImage(image);
    document.SetSliceLists(document.GetSliceLists(), true);
    manager.ClearCaches();
  }

  // Shades of many colours that fade out to the right.
  static Tamarind::ImageTileArray MakeSoftPicture() {
    Tamarind::ImageTileArray pixels(GRect::FromSize(kWidth, kHeight), Tamarind::RGBColorSpace::Instance(), 0, 0, true);
    std::vector<NativeQuad> row(kWidth);
    for (int32_t y = 0; y < kHeight; ++y) {
      for (int32_t x = 0; x < kWidth; ++x)
        row[size_t(x)] = {uint8_t(x * 4), uint8_t(y * 6), uint8_t(255 - x * y % 256),
                          uint8_t(x < 40 ? 255 : std::max(0, 255 - (x - 40) * 14))};
      pixels.WriteInterleaved({0, y, kWidth, y + 1}, row.data(), 0);
    }
    return pixels;
  }

  // Three frames in which a red square moves to the right.
  void AnimateSquare() {
    CLayer& square = document.GetImage().AddLayer(MakeLayer({2, 2, 8, 8}, kRed));
    for (int frame = 1; frame < 3; ++frame) {
      document.GetAnimation().InsertNewFrame();
      square.SetOrigin({8 * frame, 0});
    }
    manager.ClearCaches();
  }

  void Use(const TargetSettings& settings) { document.SetTargetSettings(settings, kDefaultSliceGroup); }

  // What a pane asks for.
  TargetRegions GetView(int32_t frame = 0) const { return CollectTargetRegions(document, {.state_frame = frame}); }
  Tamarind::ImageTileArray MakeView(const TargetRegions& view, bool browser_dither = false) {
    return manager.MakeOptimizedImage(document.GetOptimizationSettings(), view, browser_dither, {}, nullptr);
  }

  std::vector<uint8_t> WriteFile(const GRect& cell) {
    LProgressScope progress;
    const TargetFile file = manager.MakeTargetFile(document.GetOptimizationSettings(), {kDefaultSliceGroup, cell}, {},
                                                   document.GetImageResources(), &progress);
    MemBlockPort port;
    SWriteStream stream(port, file.GetByteOrder());
    file.Write(stream, progress);
    stream.Finish();
    EXPECT_EQ(file.MeasureSize(progress), port.GetLength());
    return {port.GetBlock()->GetBytes().begin(), port.GetBlock()->GetBytes().end()};
  }

  CImageDocData document;
  CTargetManager manager{document};
};
