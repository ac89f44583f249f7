#include "formats/jpeg/codec/jpeg_encoder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "tests/formats/jpeg/codec/sample_pictures.h"

namespace {

double Psnr(const Picture& picture, const Decoded& decoded) {
  double sum = 0;
  for (size_t i = 0; i < decoded.pixels.size(); ++i) {
    const double difference =
        double(picture.planes[i % decoded.components][i / decoded.components]) - decoded.pixels[i];
    sum += difference * difference;
  }
  return 10 * std::log10(255.0 * 255.0 * double(decoded.pixels.size()) / std::max(sum, 1e-9));
}

TEST(JpegEncoder, IsReadByOtherDecoders) {
  for (const auto& [width, height] : {std::pair{1, 1}, {7, 9}, {9, 17}, {16, 16}, {150, 101}})
    for (const auto& [settings, least_psnr] : {std::pair{Scaled(2.4f, 18, 95), 18.0},
                                               {Scaled(1.0f), 21.0},
                                               {Scaled(0.5f), 22.0},
                                               {Scaled(0.41f), 26.0},
                                               {Scaled(0.025f), 42.0}})
      for (bool optimized : {false, true}) {
        SCOPED_TRACE(std::to_string(width) + "x" + std::to_string(height) + " " +
                     std::to_string(settings.quantization.scale));
        const Picture picture = MakePicture(width, height);
        JpegSettings chosen = settings;
        chosen.optimized = optimized;
        const Decoded decoded = DecodeElsewhere(Encode(picture, chosen));
        ASSERT_EQ(decoded.width, width);
        ASSERT_EQ(decoded.height, height);
        EXPECT_EQ(decoded.warnings, 0);
        EXPECT_GT(Psnr(picture, decoded), least_psnr);
      }
}

TEST(JpegEncoder, ProgressiveFilesHoldTheSamePixels) {
  for (const auto& [width, height] : {std::pair{1, 1}, {130, 75}}) {
    Picture picture = MakePicture(width, height);
    for (int flat = 0; flat < 2; ++flat) {
      for (int components : {1, 3})
        for (float scale : {1.0f, 0.1f}) {
          JpegSettings settings = Scaled(scale);
          const Decoded sequential = DecodeElsewhere(Encode(picture, settings, components));
          for (int level = 1; level <= kMaxProgressiveLevel; ++level) {
            settings.progressive_level = level;
            const Decoded progressive = DecodeElsewhere(Encode(picture, settings, components));
            EXPECT_EQ(progressive.pixels, sequential.pixels) << level << " " << components << " " << scale;
            EXPECT_EQ(progressive.warnings, 0);
          }
        }
      for (auto& plane : picture.planes)
        std::fill(plane.begin(), plane.end(), uint8_t(90));  // long runs of empty bands
    }
  }
}

TEST(JpegEncoder, SurvivesExtremeCoefficients) {
  Picture picture = MakePicture(64, 64);
  for (auto& plane : picture.planes)
    for (size_t i = 0; i < plane.size(); ++i) plane[i] = (i + i / 64) % 2 ? 255 : 0;
  for (float scale : {2.4f, 0.025f}) {
    const Decoded decoded = DecodeElsewhere(Encode(picture, Scaled(scale)));
    EXPECT_EQ(decoded.warnings, 0);
    EXPECT_GT(Psnr(picture, decoded), 15);
  }
}

TEST(JpegEncoder, ModulationCoarsensDarkBlocks) {
  const Picture picture = MakePicture(64, 64);
  JpegSettings settings = Scaled(0.2f);
  settings.modulation_range = 0.7f;
  const auto size = [&](uint8_t level) {
    const std::vector<uint8_t> modulation(64 * 64, level);
    JpegEncoder encoder(64, 64, 3, settings);
    for (int strip = 0; strip < encoder.StripCount(); ++strip) {
      const size_t offset = size_t(strip) * 8 * 64;
      encoder.EncodeStrip(strip, {{picture.planes[0].data() + offset, picture.planes[1].data() + offset,
                                   picture.planes[2].data() + offset},
                                  modulation.data() + offset,
                                  64});
    }
    return encoder.Finish();
  };
  EXPECT_EQ(size(255), Encode(picture, settings));
  EXPECT_LT(size(0).size(), size(128).size());
  EXPECT_LT(size(128).size(), size(255).size());
}

}  // namespace
