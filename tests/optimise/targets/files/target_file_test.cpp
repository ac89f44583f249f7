#include "optimise/targets/files/target_file.h"

#include <set>

#include "formats/format_helper.h"
#include "imaging/core/animation/animation.h"
#include "tests/formats/decoded_picture.h"
#include "tests/imaging/color_spaces.h"
#include "tests/optimise/targets/target_fixture.h"

namespace {

class TargetFileTest : public TargetTest {
 protected:
  std::vector<uint8_t> WriteFile(const TargetSettings& settings) {
    Use(settings);
    return TargetTest::WriteFile(kSlice);
  }

  // The slice as the document shows it.
  std::vector<NativeQuad> GetSource(int32_t frame = 0) {
    std::vector<NativeQuad> pixels(size_t(kSlice.Area()));
    document.GetAnimation().GetFramePixels(frame).ReadInterleaved(kSlice, pixels.data(), kSlice.Width() * 4);
    return pixels;
  }

  static constexpr GRect kSlice{1, 1, 31, 21};  // without half-transparent pixels
};

TEST_F(TargetFileTest, HoldsTheSlice) {
  const DecodedPicture picture = DecodePng(WriteFile(MakeDefaultSettings(FileFormat::kPNG24)));
  EXPECT_EQ(picture.width, kSlice.Width());
  EXPECT_EQ(picture.pixels, GetSource());
}

TEST_F(TargetFileTest, HoldsTheColoursOfAnyColourSpace) {
  const struct {
    const Tamarind::ColorSpace* space;
    Samples samples;
    NativeQuad shown;
  } cases[] = {
      {GraySpace(), {111}, {111, 111, 111, 200}},
      {CMYKSpace(), {255, 128, 0, 200}, {0, 100, 200, 200}},
      {LabSpace(), {151, 166, 98}, {196, 117, 188, 200}},
      {MultichannelSpace(), {}, {255, 255, 255, 200}},
  };
  for (const auto& c : cases) {
    CImage image(kWidth, kHeight, c.space);
    Tamarind::ImageTileArray pixels(image.GetBounds(), c.space, 0, 200, true);
    for (size_t i = 0; i < c.samples.size(); ++i)
      pixels.SetChannel(Tamarind::Channel(image.GetBounds(), uint8_t(c.samples[i])), int(i));
    image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
    document.SetImage(image);
    manager.ClearCaches();
    EXPECT_EQ(DecodePng(WriteFile(MakeDefaultSettings(FileFormat::kPNG24))).pixels.front(), c.shown) << &c - cases;
  }
}

TEST_F(TargetFileTest, HoldsAllFramesOrTheCurrentOne) {
  ShowPixels(MakePixels(GRect::FromSize(kWidth, kHeight), kWhite));
  AnimateSquare();
  for (int lossy : {0, 30}) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
    settings.lossy = lossy;
    const DecodedGif animation = DecodeGif(WriteFile(settings));
    ASSERT_EQ(animation.frames.size(), 3u);
    for (int32_t frame = 0; frame < 3; ++frame)
      EXPECT_EQ(animation.frames[size_t(frame)].pixels, GetSource(frame)) << lossy << " " << frame;
  }
  EXPECT_EQ(DecodePng(WriteFile(MakeDefaultSettings(FileFormat::kPNG8))).pixels, GetSource(2));
}

TEST_F(TargetFileTest, StillFormatsReportTheSizeOfEachFrame) {
  AnimateSquare();
  const COptimizationSettings jpeg(MakeDefaultSettings(FileFormat::kJPEG));
  std::set<int64_t> sizes;
  for (int32_t frame = 0; frame < 3; ++frame) {
    const TargetSlice slice{kDefaultSliceGroup, kSlice, kDocumentFrameSet, frame};
    const int64_t size = manager.MakeFileSize(jpeg, std::span(&slice, 1), {}, nullptr);
    document.GetAnimation().SetCurrentFrame(frame);
    EXPECT_EQ(size, int64_t(WriteFile(MakeDefaultSettings(FileFormat::kJPEG)).size()));
    sizes.insert(size);
  }
  EXPECT_GT(sizes.size(), 1u);
}

TEST_F(TargetFileTest, AChannelSteersTheQualityOfAJpeg) {
  constexpr int32_t kBlocks = 16;  // as wide as the part where it is white
  Tamarind::Channel channel({0, 0, kWidth, kHeight});
  channel.FillRect({0, 0, kSlice.left + kBlocks, kHeight}, 255);
  document.GetImage().AddChannel(channel, {{}, 7, {}});
  TargetSettings settings = MakeDefaultSettings(FileFormat::kJPEG);
  settings.quality = 90;
  const std::vector<uint8_t> plain = WriteFile(settings);
  settings.zones[Zone::kQuality] = {.channel_id = 7, .floor = 0};
  const std::vector<uint8_t> steered = WriteFile(settings);
  EXPECT_LT(steered.size(), plain.size());
  const DecodedPicture a = DecodeJpeg(plain), b = DecodeJpeg(steered);
  for (int32_t x = 0; x < kSlice.Width(); x += 8) {
    const auto differs = [&](int32_t y) {
      const auto at = y * kSlice.Width() + x;
      return !std::equal(&a.pixels[size_t(at)], &a.pixels[size_t(at)] + 6, &b.pixels[size_t(at)]);
    };
    EXPECT_EQ(differs(0) || differs(3) || differs(9), x >= kBlocks) << x;
  }
}

TEST_F(TargetFileTest, ARegisteredFormatIsShownAsItsReaderSeesIt) {
  constexpr FileFormat kOtherJpeg{5};
  CFileFormatHelper helper{.description = GetFormatDescription(FileFormat::kJPEG), .create_writer = [](auto&&...) {
                             return CreateFormatForTarget(MakeDefaultSettings(FileFormat::kJPEG), {}, nullptr, {});
                           }};
  RegisterFormatHelper(kOtherJpeg, helper);
  Use(MakeDefaultSettings(kOtherJpeg));
  EXPECT_TRUE(MakeView(GetView()).IsTransparent(kSlice)) << "without a reader";

  helper.create_reader = [] { return CreateFormat(FileFormat::kJPEG); };
  RegisterFormatHelper(kOtherJpeg, helper);
  manager.ClearCaches();
  const Tamarind::ImageTileArray picture = MakeView(GetView());
  Use(MakeDefaultSettings(FileFormat::kJPEG));
  EXPECT_EQ(picture, MakeView(GetView()));
}

}  // namespace
