#include "optimise/targets/target_file.h"

#include "foundation/streams/memory_port.h"
#include "imaging/core/animation/animation.h"
#include "tests/formats/decoded_picture.h"
#include "tests/optimise/targets/target_fixture.h"

namespace {

class TargetFileTest : public TargetTest {
 protected:
  std::vector<uint8_t> WriteFile(const TargetSettings& settings) {
    Use(settings);
    LProgressScope progress;
    const TargetFile file = manager.MakeTargetFile(document.GetOptimizationSettings(), {kDefaultSliceGroup, kSlice}, {},
                                                   document.GetImageResources(), &progress);
    MemBlockPort port;
    SWriteStream stream(port, file.GetByteOrder());
    file.Write(stream, progress);
    stream.Finish();
    EXPECT_EQ(file.MeasureSize(progress), port.GetLength());
    return {port.GetBlock()->GetBytes().begin(), port.GetBlock()->GetBytes().end()};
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

}  // namespace
