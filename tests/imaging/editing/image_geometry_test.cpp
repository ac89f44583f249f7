#include "imaging/editing/image_geometry.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/pixels/pixel_exceptions.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;

namespace {

class ImageGeometryTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  Pixel PixelOf(GPoint point) { return PixelAt(image.GetComposite(), point); }

  CImage image{100, 50};
  CLayer& bottom = image.AddLayer(MakeLayer(image.GetBounds(), kRed));
  CLayer& top = image.AddLayer(MakeLayer({20, 20, 40, 40}, kGreen));
};

TEST_F(ImageGeometryTest, CropKeepsEveryPixelInItsPlace) {
  top.CreateLayerMask(0);
  top.SetLayerMaskOffset({5, 0});
  top.SetLayerMask(Channel({30, 0, 100, 50}, 255));
  image.AddChannel(Channel({0, 0, 100, 50}, 3), {});
  const ImageTileArray before = image.GetComposite();
  for (CropMode mode : {CropMode::kKeepPixels, CropMode::kCutPixels}) {
    CImage cropped(image);
    CropImage(cropped, {25, 10, 95, 60}, mode);
    EXPECT_EQ(cropped.GetBounds(), (GRect{0, 0, 70, 50}));
    ImageTileArray after = cropped.GetComposite();
    after.SetOrigin({25, 10});
    EXPECT_TRUE(after.Equals(before, {25, 10, 95, 50}));
    EXPECT_EQ(PixelAt(after, {30, 55}), kNothing);
    EXPECT_EQ(cropped.GetLayer(0).GetBounds(),
              mode == CropMode::kCutPixels ? cropped.GetBounds() : (GRect{-25, -10, 75, 40}));
    EXPECT_EQ(cropped.GetChannel(0).GetPixel({69, 39}), 3);
  }
  EXPECT_THROW(CropImage(image, {5, 5, 5, 9}), OutOfImageBounds);
}

TEST_F(ImageGeometryTest, FramesAreCroppedAlong) {
  Animation& animation = GetAnimation(image);
  animation.InsertNewFrame();
  top.SetOrigin({30, 0});
  CropImage(image, {10, 10, 100, 50});
  EXPECT_EQ(PixelAt(animation.GetFramePixels(0), {10, 10}), kGreen);
  EXPECT_EQ(PixelAt(animation.GetFramePixels(1), {10, 10}), kRed);
  EXPECT_EQ(PixelAt(animation.GetFramePixels(1), {40, 10}), kGreen);
}

TEST_F(ImageGeometryTest, NewCanvasShowsTheBackgroundColor) {
  image.SetHasBackground(true);
  ResizeCanvas(image, 120, 50, {10, 0}, Color(0, 0, 255));
  EXPECT_EQ(PixelOf({9, 0}), kBlue);
  EXPECT_EQ(PixelOf({10, 0}), kRed);
  EXPECT_EQ(PixelOf({30, 20}), kGreen);
  EXPECT_EQ(PixelOf({110, 0}), kBlue);
  EXPECT_TRUE(image.HasBackground());
}

TEST_F(ImageGeometryTest, ScalesLayersAndMasks) {
  top.CreateLayerMask(0);
  top.SetLayerMaskOffset({5, 0});
  top.SetLayerMask(Channel({30, 0, 100, 50}, 255));
  ResizeImage(image, 50, 100, ResampleMethod::kBicubic);
  EXPECT_EQ(image.GetBounds(), (GRect{0, 0, 50, 100}));
  EXPECT_EQ(PixelOf({16, 42}), kGreen);
  EXPECT_EQ(PixelOf({14, 42}), kRed);
  EXPECT_EQ(PixelOf({16, 38}), kRed);
  EXPECT_THROW(ResizeImage(image, kMaxImageSide + 1, 10, ResampleMethod::kBicubic),
               NanoTrellis::OperationFailedException);
  EXPECT_EQ(image.GetWidth(), 50);
}

}  // namespace
