#include "imaging/editing/image_geometry.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/register_editing.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "imaging/pixels/tiles/pixel_exceptions.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/imaging/sample_paths.h"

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
  top.SetVectorMask(MakeRectPath({0, 25, 100, 50}));
  top.SetVectorMaskLinked(false);
  const ImageTileArray before = image.GetComposite();
  for (CropMode mode : {CropMode::kKeepPixels, CropMode::kCutPixels}) {
    CImage cropped(image);
    EXPECT_EQ(CropImage(cropped, {25, 10, 95, 60}, mode), (GPoint{-25, -10}));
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

TEST_F(ImageGeometryTest, CuttingLeavesWhatOtherFramesAndCompsShow) {
  top.SetLayerMask(Channel({0, 0, 100, 30}, 255));  // which hides nothing inside
  top.SetLayerMaskDefaultColor(0);
  Animation& animation = GetAnimation(image);
  const CompID comp = animation.NewComp();
  animation.InsertNewFrame();
  top.SetOrigin({-20, 0});
  top.SetLayerMaskOffset({0, 10});
  animation.SetCurrentFrame(0);
  top.SetOrigin({50, 0});
  const auto show = [&](int32_t frame) { return animation.GetFramePixels(frame); };
  const std::array before{show(0), show(1)};

  const GRect kept{0, 0, 70, 50};
  CropImage(image, kept, CropMode::kCutPixels);
  for (const int32_t frame : {0, 1}) EXPECT_TRUE(show(frame).Equals(before[size_t(frame)], kept)) << frame;
  EXPECT_EQ(PixelAt(show(1), {5, 35}), kGreen);
  EXPECT_EQ(image.GetLayer(0).GetBounds(), image.GetBounds());
  animation.ApplyCompToFrame(comp, kAllSettings);
  EXPECT_EQ(PixelOf({35, 25}), kGreen);
}

TEST_F(ImageGeometryTest, OnlyAnOpaqueLayerStaysTheBackground) {
  image.SetHasBackground(true);
  GetImageEditor(image).SelectOnlyLayerAt(0);
  const PixelRotation turn(image.GetBounds(), 45);
  const ScalingTransform shrink(image.GetBounds(), {0, 0, 60, 50}), grow(image.GetBounds(), {0, 0, 200, 50});
  const struct {
    std::function<void(CImage&)> edit;
    bool stays;
  } cases[] = {
      {[](CImage& edited) {
         CropImage(edited, {-5, 0, 100, 50});
       },
       false},
      {[](CImage& edited) {
         CropImage(edited, {0, 0, 101, 50}, CropMode::kKeepPixels);
       },
       false},
      {[](CImage& edited) {
         CropImage(edited, {5, 0, 100, 50}, CropMode::kKeepPixels);
       },
       false},
      {[](CImage& edited) {
         CropImage(edited, {5, 0, 100, 50});
       },
       true},
      {[&](CImage& edited) { TransformSelected(edited, turn, ResampleMethod::kBicubic); }, false},
      {[&](CImage& edited) { TransformSelected(edited, shrink, ResampleMethod::kNearest); }, false},
      {[&](CImage& edited) { TransformSelected(edited, grow, ResampleMethod::kNearest); }, true},
  };
  for (const auto& test : cases) {
    CImage edited(image);
    test.edit(edited);
    EXPECT_EQ(edited.HasBackground(), test.stays) << &test - cases;
  }
}

TEST_F(ImageGeometryTest, NewCanvasShowsTheBackgroundColor) {
  image.SetHasBackground(true);
  image.AddChannel(Channel({0, 0, 100, 50}, 3), {});
  ResizeCanvas(image, 120, 50, {10, 0}, Color(0, 0, 255));
  const auto in_channel = [&](int32_t x) { return image.GetChannel(0).GetPixel({x, 0}, EdgeMode::kDefault, 0); };
  EXPECT_EQ((std::array{in_channel(9), in_channel(10), in_channel(110)}), (std::array<uint8_t, 3>{0, 3, 0}));
  EXPECT_EQ(PixelOf({9, 0}), kBlue);
  EXPECT_EQ(PixelOf({10, 0}), kRed);
  EXPECT_EQ(PixelOf({30, 20}), kGreen);
  EXPECT_EQ(PixelOf({110, 0}), kBlue);
  EXPECT_TRUE(image.HasBackground());

  // A merged background goes on beyond the canvas as far as other layers did, and may be half transparent there.
  ImageTileArray beyond = MakePixels({0, 0, 140, 50}, {255, 0, 0, 128});
  beyond.GetChannel(kAlphaChannel).FillRect(image.GetBounds(), 255);
  static_cast<PixelLayer&>(image.GetLayer(0)).SetPixels(beyond);
  ResizeCanvas(image, 150, 50, {}, Color(0, 0, 255));
  EXPECT_EQ(PixelOf({130, 0}), (Pixel{128, 0, 127, 255}));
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

TEST_F(ImageGeometryTest, AScaledBackgroundStaysOpaqueUpToTheLargestSize) {
  image.SetHasBackground(true);
  image.AddChannel(Channel(image.GetBounds(), 200), {});
  for (const GPoint size : {GPoint{37, 131}, GPoint{kMaxImageSide, 3}}) {
    CImage scaled(image);
    ResizeImage(scaled, size.x, size.y, ResampleMethod::kBicubic);
    EXPECT_TRUE(scaled.HasBackground());
    EXPECT_TRUE(scaled.GetComposite().IsOpaque());
    EXPECT_EQ(scaled.GetChannel(0), Channel(scaled.GetBounds(), 200));
  }
}

TEST_F(ImageGeometryTest, LayersThatEndWithTheCanvasStayOpaqueThere) {
  image.AddLayer(MakeLayer({0, 0, 100, 12}, kGreen));   // a header
  image.AddLayer(MakeLayer({80, 12, 130, 50}, kBlue));  // and a side bar, which goes on
  for (const GPoint size : {GPoint{37, 131}, GPoint{170, 80}, GPoint{30, 15}, GPoint{99, 49}}) {
    for (const ResampleMethod method :
         {ResampleMethod::kNearest, ResampleMethod::kBilinear, ResampleMethod::kBicubic}) {
      CImage scaled(image);
      ResizeImage(scaled, size.x, size.y, method);
      const ImageTileArray pixels = scaled.GetComposite();
      EXPECT_EQ(PixelAt(pixels, {0, 0}), kGreen) << size.x;
      EXPECT_EQ(PixelAt(pixels, {size.x - 1, 0}), kGreen) << size.x;
      EXPECT_EQ(PixelAt(pixels, {size.x - 1, size.y - 1}), kBlue) << size.x;
      EXPECT_EQ(PixelAt(pixels, {0, size.y - 1}), kRed) << size.x;
    }
  }
}

TEST_F(ImageGeometryTest, AHalfTransparentLayerStaysSoUpToItsEdges) {
  CImage glass(40, 30);
  CLayer& layer = glass.AddLayer(MakeLayer(glass.GetBounds(), {200, 60, 30, 128}));
  GetAnimation(glass).InsertNewFrame();
  for (const int32_t place : {0, 10}) {  // of the frame that is shown
    layer.SetOrigin({place, 0});
    CImage scaled(glass);
    ResizeImage(scaled, 60, 45, ResampleMethod::kBicubic);
    const ImageTileArray first = GetAnimation(scaled).GetFramePixels(0);
    EXPECT_EQ(first.GetChannel(kAlphaChannel), Channel(scaled.GetBounds(), 128)) << place;
  }
}

TEST_F(ImageGeometryTest, LayersWithoutPixelsNeverBecomeTooLarge) {
  AddStack(image, "(a)");
  image.GetLayer(image.GetLayerCount() - 1).CreateLayerMask(255);
  ResizeImage(image, 2000, 5, ResampleMethod::kNearest);
  EXPECT_EQ(image.GetWidth(), 2000);
}

TEST_F(ImageGeometryTest, ScalesSmootherAndSharper) {
  const auto scale = [&](ResampleMethod method) {
    CImage scaled(image);
    ResizeImage(scaled, 170, 80, method);
    return scaled.GetComposite();
  };
  EXPECT_NE(scale(ResampleMethod::kBicubicSmoother), scale(ResampleMethod::kBicubic));
  EXPECT_NE(scale(ResampleMethod::kBicubicSharper), scale(ResampleMethod::kBicubic));
}

TEST_F(ImageGeometryTest, TurnsAndFlipsEveryFrameExactly) {
  image.SetHasBackground(true);
  top.SetLayerMask(Channel({24, 0, 100, 50}, 100));
  top.SetVectorMask(MakeRectPath({0, 22, 37, 45}));
  Animation& animation = GetAnimation(image);
  animation.InsertNewFrame();
  top.SetOrigin({3, -7});
  top.SetLayerMaskOffset({2, 1});
  top.SetVectorMaskOffset({4, 19});
  const auto frames = [&] { return std::array{animation.GetFramePixels(0), animation.GetFramePixels(1)}; };
  const auto original = frames();
  const struct {
    std::function<void()> change;
    std::function<GPoint(GPoint)> map;
    int period;
  } cases[] = {
      {[&] { RotateImage(image, 450, ResampleMethod::kBicubic); },
       [](GPoint p) {
         return GPoint{49 - p.y, p.x};
       },
       4},
      {[&] { RotateImage(image, -180, ResampleMethod::kBilinear); },
       [](GPoint p) {
         return GPoint{99, 49} - p;
       },
       2},
      {[&] { FlipImageHorizontal(image); },
       [](GPoint p) {
         return GPoint{99 - p.x, p.y};
       },
       2},
      {[&] { FlipImageVertical(image); },
       [](GPoint p) {
         return GPoint{p.x, 49 - p.y};
       },
       2},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    ImageRecorder recorder(image);
    test.change();
    EXPECT_EQ(std::ranges::count(recorder.messages, kImageSizeChangedMessage), 1);
    const auto changed = frames();
    for (size_t frame = 0; frame < 2; ++frame)
      for (int32_t y = 0; y < 50; ++y)
        for (int32_t x = 0; x < 100; ++x)
          ASSERT_EQ(PixelAt(changed[frame], test.map({x, y})), PixelAt(original[frame], {x, y}))
              << "frame " << frame << " at " << x << ", " << y;
    for (int done = 1; done < test.period; ++done) test.change();
    EXPECT_TRUE(frames() == original);
    EXPECT_TRUE(image.HasBackground());
  }
}

TEST_F(ImageGeometryTest, AnOddTurnLeavesCornersEmpty) {
  image.SetHasBackground(true);
  image.AddChannel(Channel(image.GetBounds(), 255), {});
  top.SetLayerMask(Channel({34, 0, 70, 26}, 0));  // hides a corner, and must not spread over the rest
  EXPECT_THROW(RotateImage(image, INFINITY, ResampleMethod::kBicubic), NanoTrellis::AssertionFailedException);
  RotateImage(image, 360e9 + 45, ResampleMethod::kBicubic);
  EXPECT_EQ(image.GetBounds(), (GRect{0, 0, 107, 107}));
  EXPECT_FALSE(image.HasBackground());
  EXPECT_EQ(PixelOf({5, 5}), kNothing);
  EXPECT_EQ(PixelOf({36, 42}), kGreen);
  EXPECT_EQ(PixelOf({43, 46}), kGreen);
  EXPECT_EQ(PixelOf({46, 42}), kRed);
  EXPECT_EQ(image.GetChannel(0).GetPixel({5, 5}), 0);
  EXPECT_EQ(image.GetChannel(0).GetPixel({36, 42}), 255);
}

TEST_F(ImageGeometryTest, NothingShowsAroundWhatAMaskHides) {
  for (CLayer* layer : {&bottom, &top}) layer->SetLayerMask(Channel(layer->GetBounds(), 0));
  GetImageEditor(image).SelectOnlyLayerAt(1);  // which gives it transparent pixels up to the canvas's edges
  for (const double degrees : {10, 45, 200}) {
    CImage turned(image);
    RotateImage(turned, degrees, ResampleMethod::kBicubic);
    EXPECT_TRUE(turned.GetComposite().IsTransparent(turned.GetBounds())) << degrees;
  }
}

TEST_F(ImageGeometryTest, Trims) {
  static_cast<PixelLayer&>(bottom).SetPixels(MakePixels({10, 5, 100, 50}, kRed));
  const struct {
    TrimBasis basis;
    TrimSides sides;
    GRect kept;
  } cases[] = {
      {TrimBasis::kTransparent, {}, {10, 5, 100, 50}},
      {TrimBasis::kTransparent, {.left = false}, {0, 5, 100, 50}},
      {TrimBasis::kTopRight, {}, {10, 5, 100, 50}},
      {TrimBasis::kBottomRight, {}, {0, 0, 100, 50}},
  };
  for (const auto& test : cases) {
    CImage trimmed(image);
    const GPoint offset = Trim(trimmed, test.basis, CropMode::kCutPixels, test.sides);
    EXPECT_EQ(trimmed.GetBounds(), test.kept.MovedBy(offset));
    EXPECT_EQ(GPoint{} - offset, test.kept.Origin());
  }
  Trim(image, TrimBasis::kTransparent, CropMode::kKeepPixels);
  EXPECT_EQ(Trim(image, TrimBasis::kBottomLeft, CropMode::kKeepPixels, {.bottom = false}), (GPoint{-10, -15}));
  EXPECT_EQ(image.GetBounds(), (GRect{0, 0, 20, 30}));
}

TEST_F(ImageGeometryTest, OnlyCroppingToTheSelectionKeepsIt) {
  ImageEditor& editor = GetImageEditor(image);
  EXPECT_EQ(CropToSelection(image, CropMode::kCutPixels), GPoint{});
  editor.SelectOnlyLayerAt(1);
  editor.FillSelectionRect({15, 10, 45, 30}, 99);
  NudgeSelection(image, NudgeDirection::kUp, 2);
  EXPECT_EQ(CropToSelection(image, CropMode::kCutPixels), (GPoint{-15, -8}));
  EXPECT_EQ(editor.GetSelectionBounds(), (GRect{0, 0, 30, 20}));
  ResizeCanvas(image, 60, 60, {1, 1}, Color());
  EXPECT_FALSE(editor.HasSelection());
  NudgeLayer(image, editor.GetSoleSelectedLayerID(), NudgeDirection::kDown, 2);
  EXPECT_EQ(editor.GetSoleSelectedLayer().GetBounds(), image.GetBounds());
}

TEST_F(ImageGeometryTest, FloatingPixelsAreTransformedAloneOrGoAlongWithTheImage) {
  ImageEditor& editor = GetImageEditor(image);
  editor.SelectOnlyLayerAt(1);
  editor.FillSelectionRect({20, 20, 30, 40}, 255);
  editor.FloatSelection(true);
  TransformSelected(image, PixelFlip(image.GetBounds(), true, false), ResampleMethod::kNearest);
  CropImage(image, {10, 0, 100, 50});
  EXPECT_EQ(PixelOf({15, 25}), kRed);
  EXPECT_EQ(PixelOf({25, 25}), kGreen);
  EXPECT_EQ(PixelOf({65, 25}), kGreen);
}

TEST_F(ImageGeometryTest, LinkedLayersMoveAndTransformTogether) {
  CLayer& other = image.AddLayer(MakeLayer({0, 0, 10, 10}, kBlue));
  for (CLayer* layer : {&top, &other}) layer->SetLinkGroup(1);
  top.CreateLayerMask(255);
  top.SetVectorMask(MakeRectPath({20, 20, 30, 40}));
  GetAnimation(image).InsertNewFrame();

  NudgeLayer(image, top.GetLayerID(), NudgeDirection::kRight, 3);
  EXPECT_EQ(other.GetOrigin(), (GPoint{3, 0}));
  top.SetLayerMaskTarget(true);
  top.SetLayerMaskLinked(false);
  NudgeLayer(image, top.GetLayerID(), NudgeDirection{5}, 1);
  EXPECT_EQ(other.GetOrigin(), (GPoint{3, 0}));
  EXPECT_EQ(top.GetLayerMaskOffset(), (GPoint{2, 0}));
  top.SetLayerMaskTarget(false);
  NudgeLayer(image, other.GetLayerID(), NudgeDirection::kLeft, 3);
  top.SetVectorMaskOffset({20, 20});

  GetImageEditor(image).SelectOnlyLayerAt(2);
  ImageRecorder recorder(image);
  TransformSelected(image, PixelFlip(image.GetBounds(), true, false), ResampleMethod::kBicubic);
  EXPECT_EQ(recorder.Take(), std::vector{kImageChangedMessage});
  for (const int32_t frame : {0, 1}) {
    const ImageTileArray pixels = GetAnimation(image).GetFramePixels(frame);
    EXPECT_EQ(PixelAt(pixels, {95, 5}), kBlue);
    EXPECT_EQ(PixelAt(pixels, {75, 25}), kGreen);
    EXPECT_EQ(PixelAt(pixels, {65, 25}), kRed);
  }
}

TEST_F(ImageGeometryTest, ACancelLeavesTheImageAsItWas) {
  struct Canceller : SListener {
    void ListenToMessage(MessageId message, void* scope) override {
      if (message == LProgressScope::kProgressMessage && static_cast<LProgressScope*>(scope)->GetProgress() > 0.6)
        throw CancelException();
    }
  } canceller;
  const ImageTileArray before = image.GetComposite();
  const LayerIDList both{bottom.GetLayerID(), top.GetLayerID()};
  const std::function<void(LProgressScope*)> edits[] = {
      [&](LProgressScope* progress) { RotateImage(image, 30, ResampleMethod::kBicubic, progress); },
      [&](LProgressScope* progress) {
        TransformSelectionLinkedLayers(image, both, PixelRotation(image.GetBounds(), 30), {}, progress);
      },
  };
  for (const auto& edit : edits) {
    LProgressScope progress;
    progress.AddListener(&canceller);
    EXPECT_THROW(edit(&progress), CancelException);
    image.SetCompositeCache({});
    EXPECT_EQ(image.GetComposite(), before);
  }
}

}  // namespace
