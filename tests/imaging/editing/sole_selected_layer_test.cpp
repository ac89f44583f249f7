#include <gtest/gtest.h>

#include "imaging/core/animation/animation.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/image_geometry.h"
#include "imaging/editing/layer_editor.h"
#include "tests/imaging/sample_layers.h"
using namespace Tamarind;

struct PaintingEverywhere : testing::Test {
  void SetUp() override {
    image = CImage(40, 30);
    id = image.AddLayer(MakeLayer({10, 10, 20, 20}, kRed)).GetLayerID();
    GetImageEditor(image).SelectOnlyLayer(id);
  }
  bool FillsAll() {
    const GRect all = image.GetBounds();
    GetLayerEditor(image.GetLayerByID(id))
        .Fill(all, Channel(all, 255), Color(0, 0, 255), BlendMode::kNormal, 255, false);
    return image.GetComposite().IsOpaque();
  }
  CImage image;
  LayerID id;
};
TEST_F(PaintingEverywhere, AfterUndo) {
  const CImage before(image);
  image = before;
  NudgeLayer(image, id, NudgeDirection::kRight, 10);
  EXPECT_TRUE(FillsAll());
}
TEST_F(PaintingEverywhere, InAnotherFrame) {
  GetAnimation(image).InsertNewFrame();
  NudgeLayer(image, id, NudgeDirection::kRight, 10);
  GetAnimation(image).SetCurrentFrame(0);
  EXPECT_TRUE(FillsAll());
}
TEST(SoleSelectedLayer, KeepsHalfTransparencyWhenScaled) {
  CImage image(40, 30);
  image.AddLayer(MakeLayer(image.GetBounds(), {200, 60, 30, 128}));
  ResizeImage(image, 60, 45, ResampleMethod::kBicubic);
  EXPECT_EQ(PixelAt(image.GetComposite(), {1, 20})[3], 128);
  EXPECT_EQ(PixelAt(image.GetComposite(), {1, 1})[3], 128);
}
