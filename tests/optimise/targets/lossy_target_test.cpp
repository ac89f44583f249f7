#include <cmath>
#include <random>

#include "formats/gif/gif_format.h"
#include "framework/core/properties/property_scope.h"
#include "target_settings/color_tables/built_in_color_tables.h"
#include "target_settings/color_tables/color_table_search.h"
#include "tests/formats/decoded_picture.h"
#include "tests/optimise/targets/target_fixture.h"
#include "tests/webdoc/slices/slice_fixtures.h"

using Tamarind::ImageTileArray;

namespace {

constexpr GRect kPicture{0, 0, 300, 120}, kPatch{100, 10, 200, 110};

// Waves of colour with some grain, as a photograph has.
ImageTileArray MakePhoto(const GRect& bounds, double phase) {
  ImageTileArray photo = MakePixels(bounds, kWhite);
  std::minstd_rand grain(1);
  for (int32_t y = bounds.top; y < bounds.bottom; ++y)
    for (int32_t x = bounds.left; x < bounds.right; ++x)
      for (int channel = 0; channel < 3; ++channel) {
        const double wave = std::sin(phase + x * 0.02 * (channel + 1) + y * 0.03 * (2 - channel));
        photo.GetChannel(channel).SetPixel({x, y}, uint8_t(120 + 100 * wave + double(grain() % 16)));
      }
  return photo;
}

class LossyGif : public TargetTest {
 protected:
  void SetUp() override { ShowPixels(MakePhoto(kPicture, 0)); }

  // With a fixed palette, so that a part of a picture has the colours of the whole.
  TargetSettings UseLoss(int lossy, bool transparency = false) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.reduction_algorithm = ReductionAlgorithm::kWeb;
    settings.transparency = transparency;
    settings.lossy = lossy;
    Use(settings);
    return settings;
  }

  double MeasureAlone(ImageTileArray pixels, const GRect& rect) {
    pixels.SetBounds(rect);
    pixels.SetOrigin({});
    document.SetSliceLists({}, false);
    ShowPixels(pixels);
    return double(WriteFile(pixels.GetBounds()).size());
  }

  void AddPatchAsSecondFrame() { AddSecondFrame({MakePhoto(kPatch, 2)}); }

  void AddSecondFrame(const std::vector<ImageTileArray>& layers) {
    document.GetAnimation().InsertNewFrame();
    for (const ImageTileArray& pixels : layers)
      document.GetImage().AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels), CImage::kOnTop,
                                   {.show_in_other_frames = false});
    manager.ClearCaches();
  }
};

TEST_F(LossyGif, EachSliceIsAsSmallAsAlone) {
  constexpr GRect kOuterThirds[] = {{0, 0, 100, 120}, {200, 0, 300, 120}};
  for (const GRect& third : kOuterThirds) {
    SetUp();
    document.SetSliceLists(MakeList(kPicture, {MakeUserSlice(1, {100, 0, 200, 120})}), true);
    UseLoss(0);
    const double plain = double(WriteFile(third).size());
    UseLoss(70);
    const double sliced = double(WriteFile(third).size());
    EXPECT_LT(sliced, 0.9 * plain);
    EXPECT_LT(sliced, 1.1 * MeasureAlone(MakePhoto(kPicture, 0), third));
  }
}

TEST_F(LossyGif, ACroppedFrameIsAsSmallAsAlone) {
  for (bool transparency : {false, true}) {
    SetUp();
    UseLoss(70, transparency);
    const double first_frame = double(WriteFile(kPicture).size());
    AddPatchAsSecondFrame();
    const double second_frame = double(WriteFile(kPicture).size()) - first_frame;
    const double palette = double(EstimateGIFOverhead(MakeWebColorTable(), {}, {}, 1));
    EXPECT_LT(second_frame, 1.1 * (MeasureAlone(MakePhoto(kPatch, 2), kPatch) - palette)) << transparency;
  }
}

TEST_F(LossyGif, FramesThatStayHoldTheirDrawingAlone) {
  ShowPixels(MakePixels(kPicture, kWhite));
  AnimateSquare();
  for (int32_t frame = 0; frame < 3; ++frame) {
    document.GetAnimation().SetFrameDisposal(frame, FrameDisposal::kLeave);
    document.GetAnimation().SetCurrentFrame(frame);
    document.GetImage().GetLayer(0).SetVisible(frame == 0);
  }
  manager.ClearCaches();
  UseLoss(0, true);
  const std::vector<uint8_t> plain = WriteFile(kPicture);
  UseLoss(30, true);
  const std::vector<uint8_t> lossy = WriteFile(kPicture);
  EXPECT_LE(lossy.size(), plain.size());
  for (size_t frame = 0; frame < 3; ++frame)
    EXPECT_EQ(DecodeGif(lossy).frames.at(frame).pixels, DecodeGif(plain).frames.at(frame).pixels) << frame;
}

TEST_F(LossyGif, LeavingOutRepeatedPixelsMakesNoAnimationLarger) {
  const struct {
    const char* what_moves;
    std::vector<ImageTileArray> layers;
    double largest_share;  // of the size with all pixels
  } kCases[] = {
      {"everything", {MakePhoto(kPicture, 0.3)}, 1.01},
      {"two corners", {MakePhoto({0, 0, 20, 20}, 2), MakePhoto({280, 100, 300, 120}, 2)}, 0.7},
  };
  for (const auto& [what_moves, layers, largest_share] : kCases) {
    SetUp();
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.lossy = 70;
    Use(settings);
    AddSecondFrame(layers);
    const double size = double(WriteFile(kPicture).size());
    GetTransientProperties().SetInteger("UseRedundantPixelRemovalOptimization", 0);
    manager.ClearCaches();
    EXPECT_LT(size, largest_share * double(WriteFile(kPicture).size())) << what_moves;
    GetTransientProperties().RemoveValue("UseRedundantPixelRemovalOptimization");
  }
}

TEST_F(LossyGif, SizeFallsAndErrorRises) {
  std::vector<NativeQuad> source(size_t(kPicture.Area()));
  document.GetImage().GetComposite().ReadInterleaved(kPicture, source.data(), kPicture.Width() * 4);
  size_t last_size = SIZE_MAX;
  int64_t last_error = 0;
  for (int lossy : {0, 50, 100}) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.lossy = lossy;
    Use(settings);
    const std::vector<uint8_t> file = WriteFile(kPicture);
    const std::vector<NativeQuad> shown = DecodeGif(file).frames.at(0).pixels;
    int64_t error = 0;
    for (size_t i = 0; i < source.size(); ++i) error += SquaredDistance(source[i], shown[i]);
    EXPECT_LT(file.size(), std::exchange(last_size, file.size())) << lossy;
    EXPECT_GT(error, std::exchange(last_error, error)) << lossy;
  }
}

TEST_F(LossyGif, APaleAreaStaysApartFromTheWhiteBesideIt) {
  ImageTileArray page = MakePixels(kPicture, kWhite);
  for (int i = 0; i < 3; ++i) page.GetChannel(i).FillRect({0, 0, 100, 120}, 244);
  ShowPixels(page);
  for (const ReductionAlgorithm reduction : {ReductionAlgorithm::kSelective, ReductionAlgorithm::kPerceptual}) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.reduction_algorithm = reduction;
    settings.lossy = 20;
    Use(settings);
    const std::vector<NativeQuad> shown = DecodeGif(WriteFile(kPicture)).frames.at(0).pixels;
    EXPECT_EQ(std::ranges::count(shown, NativeQuad{244, 244, 244, 255}), 100 * 120);
  }
}

TEST_F(LossyGif, WhatTheUserMadeTransparentKeepsItsShape) {
  ImageTileArray page = MakePixels(kPicture, kWhite);
  for (int32_t x = 0; x < 200; ++x)
    for (int i = 0; i < 3; ++i) page.GetChannel(i).FillRect({x, 0, x + 1, 120}, uint8_t(200 + x / 4));
  ShowPixels(page);
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.num_colors = 8;
  settings.color_table_control.AddShiftEntry(NativeQuad{255, 255, 255, 255}, {});
  const auto find_holes = [&](int lossy, int dither) {
    settings.lossy = lossy;
    settings.dither_percent = dither;
    Use(settings);
    std::vector<size_t> holes;
    const std::vector<NativeQuad> shown = DecodeGif(WriteFile(kPicture)).frames.at(0).pixels;
    for (size_t i = 0; i < shown.size(); ++i)
      if (shown[i].alpha == 0) holes.push_back(i);
    return holes;
  };
  const std::vector<size_t> plain = find_holes(0, 0);
  EXPECT_GE(plain.size(), 100u * 120);
  for (int dither : {0, 100}) EXPECT_TRUE(find_holes(80, dither) == plain) << dither;
}

TEST_F(LossyGif, WithoutLossFlatColorsAreAsOnThePlainRoad) {
  ImageTileArray flat = MakePixels(kPicture, kWhite);
  for (int i = 0; i < 3; ++i) flat.GetChannel(i).FillRect({40 * i, 10, 40 * i + 30, 90}, 7);
  ShowPixels(flat);
  document.GetImage().AddChannel(Tamarind::Channel(kPicture, 255), {{}, 7, {}});
  const std::vector<uint8_t> plain = WriteFile(kPicture);
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.zones[Zone::kLossiness].channel_id = 7;
  Use(settings);
  EXPECT_EQ(WriteFile(kPicture), plain);
}

TEST_F(LossyGif, AChannelSteersTheDither) {
  TargetSettings settings = UseLoss(40);
  settings.dither_percent = 0;
  Use(settings);
  const std::vector<uint8_t> undithered = WriteFile(kPicture);
  settings.dither_percent = 100;
  settings.zones[Zone::kDither].channel_id = 7;
  for (uint8_t level : {0, 255}) {
    ShowPixels(MakePhoto(kPicture, 0));
    document.GetImage().AddChannel(Tamarind::Channel(kPicture, level), {{}, 7, {}});
    Use(settings);
    EXPECT_EQ(WriteFile(kPicture) == undithered, level == 0);
  }
}

TEST_F(LossyGif, CountedAndEncodedFramesAreThoseOfTheFile) {
  for (bool is_animation : {false, true}) {
    if (is_animation) AddPatchAsSecondFrame();
    const TargetSettings settings = UseLoss(60, true);
    const std::vector<uint8_t> file = WriteFile(kPicture);
    EXPECT_EQ(manager.EstimateLossyFileSize(settings, kDocumentFrameSet, kPicture, nullptr), int64_t(file.size()));

    const AnimationData data = manager.MakeAnimationData(settings, kDocumentFrameSet, kPicture, nullptr);
    EXPECT_EQ(data.loop_count, is_animation ? 0 : 1);
    MemBlockPort port;
    SWriteStream stream(port, std::endian::little);
    CGIFFormat(settings, {}, manager.GetFinalColorTable(settings, kDocumentFrameSet, kDefaultSliceGroup))
        .WriteEncodedFrames(data.frames->GetBytes(), kPicture.Width(), kPicture.Height(), data.loop_count, stream);
    stream.Finish();
    EXPECT_TRUE(std::ranges::equal(port.GetBlock()->GetBytes(), file));
  }
  EXPECT_THROW(manager.MakeAnimationData(UseLoss(0), kDocumentFrameSet, kPatch, nullptr),
               NanoTrellis::AssertionFailedException);
}

}  // namespace
