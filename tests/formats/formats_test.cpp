#include <gtest/gtest.h>

#include "formats/gif/gif_animation.h"
#include "formats/optimized_layer_store.h"
#include "formats/png/png_format.h"
#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "tests/formats/decoded_picture.h"
#include "tests/formats/sample_images.h"

namespace {

class Formats : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImagingCore(); }
};

std::vector<NativeQuad> ExpectedPixels(int width, int height, const ColorTable& colors, const IndexAt& index_at) {
  std::vector<NativeQuad> pixels;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const NativeQuad color = colors.GetColor(index_at(x, y));
      pixels.push_back(color.alpha ? color : NativeQuad());
    }
  return pixels;
}

void ClearTransparent(std::vector<NativeQuad>& pixels) {
  for (NativeQuad& pixel : pixels)
    if (pixel.alpha == 0) pixel = {};
}

TEST_F(Formats, IndexedPicturesComeBackExactly) {
  const auto noise = [](int x, int y) {
    return int((uint32_t(x) * 2654435761u ^ uint32_t(y) * 40503u * 977u) >> 13 & 0xFFFF);
  };
  struct Case {
    int width, height, colors, transparent;
  };
  for (const Case& c :
       {Case{1, 1, 1, -1}, Case{3, 5, 2, 0}, Case{9, 1, 3, -1}, Case{4, 9, 129, 5}, Case{300, 200, 256, 7}})
    for (FileFormat format : {FileFormat::kGIF, FileFormat::kPNG8})
      for (bool interlaced : {false, true}) {
        SCOPED_TRACE(testing::Message() << c.width << "x" << c.height << " " << c.colors << " " << int(format)
                                        << interlaced);
        const ColorTable colors = MakePalette(c.colors, c.transparent);
        const IndexAt index_at = [&](int x, int y) { return noise(x, y) % c.colors; };
        TargetSettings settings = MakeDefaultSettings(format);
        settings.interlaced = interlaced;
        const auto file = WriteImage(settings, colors, *MakeIndexedImage(c.width, c.height, colors, index_at));
        DecodedPicture picture = format == FileFormat::kGIF ? DecodeGif(file).frames.at(0) : DecodePng(file);
        ClearTransparent(picture.pixels);
        EXPECT_EQ(picture.pixels, ExpectedPixels(c.width, c.height, colors, index_at));
      }
}

TEST_F(Formats, TrueColorComesBackExactly) {
  for (const auto& [width, height] : {std::pair{1, 1}, {3, 5}, {200, 200}, {40, 33000}, {700, 900}})
    for (bool opaque : {false, true})
      for (bool interlaced : {false, true}) {
        if (interlaced && height > 1000) continue;
        std::vector<NativeQuad> pixels(size_t(width) * size_t(height));
        uint32_t noise = 1;
        for (size_t i = 0; i < pixels.size(); ++i) {
          noise = noise * 1664525 + 1013904223;
          const uint32_t color = (noise >> 8 & 0x030303) + uint32_t(i / 7 & 0x7F) * 0x010101;
          pixels[i] = NativeQuad::FromNumber(color | (opaque ? 0xFF000000 : noise & 0xFF000000));
        }
        if (width == 200) std::ranges::fill(pixels, NativeQuad{192, 64, 128, 255});  // all rows are alike
        Tamarind::ImageTileArray array(GRect::FromSize(width, height), Tamarind::RGBColorSpace::Instance(), 0, 0, true);
        array.WriteInterleaved(array.GetBounds(), pixels.data(), width * 4);
        CImage image(width, height);
        image.AddLayer(std::make_unique<Tamarind::PixelLayer>(array));
        TargetSettings settings = MakeDefaultSettings(FileFormat::kPNG24);
        settings.interlaced = interlaced;
        EXPECT_EQ(DecodePng(WriteImage(settings, {}, image)).pixels, pixels)
            << width << "x" << height << opaque << interlaced;
      }
}

TEST_F(Formats, AnimationsPlayAsTheirFrames) {
  constexpr int kSize = 24, kFrames = 5, kTransparent = 3;
  const ColorTable colors = MakePalette(4, kTransparent);
  // A square that moves over transparent ground, beside a part that never changes; one frame is like the one before.
  const auto frame_at = [&](int frame) -> IndexAt {
    const int step = frame == 3 ? 2 : frame;
    return [=](int x, int y) {
      return x < 5 ? 1 : x - step * 3 - 6 >= 0 && x - step * 3 - 6 < 6 && y > 4 && y < 12 ? 0 : kTransparent;
    };
  };
  for (int options = 0; options < 4; ++options) {
    GetTransientProperties().SetInteger(Atom("UseBoundingBoxOptimization"), options & 1);
    GetTransientProperties().SetInteger(Atom("UseRedundantPixelRemovalOptimization"), options >> 1);
    CImage document(kSize, kSize);
    document.AddLayer(std::make_unique<Tamarind::PixelLayer>(
        Tamarind::ImageTileArray(document.GetBounds(), document.GetColorSpace(), 0, 255, true)));
    Tamarind::Animation& animation = Tamarind::GetAnimation(document);
    OptimizedLayerStore store;
    for (int i = 0; i < kFrames; ++i) {
      if (i > 0) animation.InsertNewFrame();
      animation.SetFrameDelay(i, 10 + i);
      store.Put(MakeIndexedImage(kSize, kSize, colors, frame_at(i)), kDefaultSliceGroup, i);
    }
    const auto file = Write(MakeDefaultSettings(FileFormat::kGIF), colors,
                            [&](CFileFormat& format, SWriteStream& stream, LProgressScope& progress) {
                              format.WriteAnimation(store, document, kDocumentFrameSet, stream, progress);
                            });
    const DecodedGif gif = DecodeGif(file);
    ASSERT_EQ(gif.frames.size(), size_t(kFrames));
    EXPECT_EQ(gif.delays, (std::vector{10, 11, 12, 13, 14}));
    for (int i = 0; i < kFrames; ++i)
      EXPECT_EQ(gif.frames[size_t(i)].pixels, ExpectedPixels(kSize, kSize, colors, frame_at(i)))
          << options << " frame " << i;
  }
}

TEST_F(Formats, AnimationsCanBeGivenUpAtTheirFirstFrame) {
  struct : SListener {
    void ListenToMessage(MessageId, void*) override { throw CancelException(); }
  } user;
  LProgressScope progress;
  progress.AddListener(&user);
  MemBlockPort port;
  SWriteStream stream(port, std::endian::little);
  int frames = 0;
  const auto get_frame = [&](int32_t) {
    ++frames;
    return AnimationFrame{std::vector<uint8_t>(64)};
  };
  EXPECT_THROW(WriteGifFrames(stream, 8, 8, 16, {}, get_frame, progress), CancelException);
  EXPECT_EQ(frames, 2);  // it and the one behind it
}

TEST_F(Formats, FramesThatStayHoldNothingTransparentAroundTheirDrawing) {
  GifFramePlanner planner(4, 1, {.transparent_index = 0});
  planner.AddFrame({.indexes = {1, 1, 1, 1}, .disposal = FrameDisposal::kLeave}, nullptr);
  const auto plan = planner.AddFrame({.indexes = {0, 2, 0, 0}, .disposal = FrameDisposal::kLeave}, nullptr);
  EXPECT_EQ(plan.frame.rect, (GRect{1, 0, 2, 1}));
}

TEST_F(Formats, WbmpBytes) {
  const ColorTable white_first = {{255, 255, 255, 255}, {0, 0, 0, 255}},
                   black_first = {{0, 0, 0, 255}, {255, 255, 255, 255}};
  const TargetSettings settings = MakeDefaultSettings(FileFormat::kWBMP);
  const auto write = [&](int width, const ColorTable& colors, int white) {
    return WriteImage(settings, colors, *MakeIndexedImage(width, 1, colors, [=](int, int) { return white; }));
  };
  EXPECT_EQ(write(1, white_first, 0), (std::vector<uint8_t>{0, 0, 1, 1, 0x80}));
  EXPECT_EQ(write(9, black_first, 1), (std::vector<uint8_t>{0, 0, 9, 1, 0xFF, 0x80}));
  EXPECT_EQ(write(200, white_first, 1).size(), 5u + 25u);

  const auto layered = MakeIndexedImage(1, 1, white_first, [](int, int) { return 0; });
  layered->AddLayer(std::make_unique<Tamarind::IndexedLayer>(Tamarind::Channel(layered->GetBounds()),
                                                             Tamarind::IndexedLayer::Palette(2)));
  EXPECT_THROW(WriteImage(settings, white_first, *layered), NanoTrellis::AssertionFailedException);
}

// More than is compressed at a time.
TEST_F(Formats, LargePngsComeBackExactly) {
  constexpr int32_t kWidth = 3000, kHeight = 1000;
  Tamarind::ImageTileArray pixels({0, 0, kWidth, kHeight}, Tamarind::RGBColorSpace::Instance(), 0, 255, true);
  std::vector<NativeQuad> expected;
  for (int32_t i = 0; i < kWidth * kHeight; ++i)
    expected.push_back({uint8_t(i >> 13), uint8_t(i * 7 >> 8), uint8_t(i % kWidth), 255});
  pixels.WriteInterleaved(pixels.GetBounds(), expected.data(), kWidth * ptrdiff_t{sizeof(NativeQuad)});
  CImage image(kWidth, kHeight);
  image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
  EXPECT_TRUE(DecodePng(WriteImage(MakeDefaultSettings(FileFormat::kPNG24), {}, image)).pixels == expected);
}

TEST_F(Formats, PngTellsItsResolutionRightAfterItsHeader) {
  const ColorTable colors = MakePalette(2);
  const std::vector<uint8_t> file =
      Write(MakeDefaultSettings(FileFormat::kPNG8), colors,
            [&](CFileFormat& format, SWriteStream& stream, LProgressScope& progress) {
              dynamic_cast<CPNGFormat&>(format).SetPixelsPerMeter(0x0B13);
              format.WriteImage(*MakeIndexedImage(1, 1, colors, [](int, int) { return 0; }), stream, progress);
            });
  EXPECT_EQ(std::vector(file.begin() + 37, file.begin() + 50),
            (std::vector<uint8_t>{'p', 'H', 'Y', 's', 0, 0, 0x0B, 0x13, 0, 0, 0x0B, 0x13, 1}));
  EXPECT_EQ(DecodePng(file).width, 1);
}

TEST_F(Formats, TooLargePicturesFail) {
  const ColorTable colors = MakePalette(2);
  EXPECT_THROW(WriteImage(MakeDefaultSettings(FileFormat::kGIF), colors,
                          *MakeIndexedImage(65536, 1, colors, [](int, int) { return 0; })),
               NanoTrellis::OperationFailedException);
}

}  // namespace
