#include "optimise/photo_analyzer.h"

#include <functional>
#include <random>

#include "tests/optimise/targets/target_fixture.h"

namespace {

class PhotoAnalyzerTest : public TargetTest {
 protected:
  CPhotoAnalyzer::Result Analyze(const std::function<NativeQuad()>& next_pixel) {
    const GRect bounds = GRect::FromSize(kWidth, kHeight);
    std::vector<NativeQuad> pixels(size_t(bounds.Area()));
    std::ranges::generate(pixels, next_pixel);
    Tamarind::ImageTileArray picture(bounds, Tamarind::RGBColorSpace::Instance(), 0, 0, true);
    picture.WriteInterleaved(bounds, pixels.data(), bounds.Width() * 4);
    ShowPixels(picture);
    return CPhotoAnalyzer::Analyze(document.GetImage());
  }

  std::mt19937 random{1};
};

TEST_F(PhotoAnalyzerTest, TellsPhotosFromGraphics) {
  const NativeQuad red{0, 0, 255, 255}, black{0, 0, 0, 255};
  const auto noise = [&](unsigned levels) {
    const auto channel = [&] { return uint8_t(100 + random() % levels); };
    return NativeQuad{channel(), channel(), channel(), 255};
  };
  EXPECT_FALSE(Analyze([&] { return red; }).is_photo);
  EXPECT_FALSE(Analyze([&] { return random() % 2 ? red : black; }).is_photo);
  const CPhotoAnalyzer::Result photo = Analyze([&] { return noise(6); });
  EXPECT_TRUE(photo.is_photo);
  EXPECT_FALSE(photo.has_transparency);
  int32_t left = kWidth * kHeight;
  const CPhotoAnalyzer::Result pierced = Analyze([&] { return --left ? noise(6) : NativeQuad{}; });
  EXPECT_TRUE(pierced.is_photo);
  EXPECT_TRUE(pierced.has_transparency);
}

}  // namespace
