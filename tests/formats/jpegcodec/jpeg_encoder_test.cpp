/*
 * Encodes made-up pictures with JpegEncoder and has libjpeg decode them, so that the encoder isn't
 * judged by a decoder of its own family. Encode hands over the planes strip by strip from the top
 * and then takes the file from Finish. Decode gives interleaved pixels and the number of warnings.
 * Psnr compares those pixels with the planes as they are, without converting colours, while the
 * progressive test demands identical pixels.
 */
#include "formats/jpegcodec/jpeg_encoder.h"

#include <gtest/gtest.h>

#include <cstdio>
// After stdio, which it needs.
#include <jpeglib.h>

#include <cmath>
#include <string>

namespace {

struct Picture {
  int width, height;
  std::array<std::vector<uint8_t>, 3> planes;
};

// Gradients, a hard edge and some noise: every kind of block.
Picture MakePicture(int width, int height) {
  Picture picture{width, height, {}};
  for (auto& plane : picture.planes) plane.resize(size_t(width) * height);
  uint32_t noise = 1;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      // The seed is fixed and the product wraps at 32 bits, so each run gets the same picture.
      noise = noise * 1664525 + 1013904223;
      // The top four bits give a grain of 0 to 15. No sample leaves its byte: the highest is 199 +
      // 20 + 15 = 234, in the second plane.
      const int grain = int(noise >> 28), at = y * width + x;
      picture.planes[0][at] = uint8_t(x * 200 / width + grain);
      picture.planes[1][at] = uint8_t(y * 200 / height + 20 + grain);
      picture.planes[2][at] = uint8_t((x + y) % 64 < 32 ? 220 - grain : 40);
    }
  return picture;
}

std::vector<uint8_t> Encode(const Picture& picture, const JpegSettings& settings, int components = 3) {
  JpegEncoder encoder(picture.width, picture.height, components, settings);
  for (int strip = 0; strip < encoder.StripCount(); ++strip) {
    // A last strip may have fewer rows than StripHeight. Nothing here says so; the encoder has to
    // know it from the height it was constructed with.
    const size_t offset = size_t(strip) * encoder.StripHeight() * picture.width;
    JpegRows rows;
    // All three planes are set even if one component is encoded.
    for (int i = 0; i < 3; ++i) rows.planes[i] = picture.planes[i].data() + offset;
    rows.row_bytes = picture.width;
    encoder.EncodeStrip(strip, rows);
  }
  return encoder.Finish();
}

struct Decoded {
  int width = 0, height = 0, components = 0;
  long warnings = 0;
  std::vector<uint8_t> pixels;
};

// The generic decoder; a fatal error ends the test program, which tells as well.
Decoded Decode(const std::vector<uint8_t>& file) {
  jpeg_decompress_struct info;
  jpeg_error_mgr errors;
  // The error handler must be in place before the decompressor is created, since creation already
  // reports through it.
  info.err = jpeg_std_error(&errors);
  jpeg_create_decompress(&info);
  jpeg_mem_src(&info, file.data(), file.size());
  jpeg_read_header(&info, TRUE);
  // Reading the header resets the options to their defaults, so this has to stand between it and
  // the start. Colour samples are then repeated instead of smoothed.
  info.do_fancy_upsampling = FALSE;
  jpeg_start_decompress(&info);
  Decoded decoded{int(info.output_width), int(info.output_height), info.output_components, 0, {}};
  decoded.pixels.resize(size_t(decoded.width) * decoded.height * decoded.components);
  while (info.output_scanline < info.output_height) {
    uint8_t* row = decoded.pixels.data() + size_t(info.output_scanline) * decoded.width * decoded.components;
    // Each call moves output_scanline on, which ends the loop.
    jpeg_read_scanlines(&info, &row, 1);
  }
  jpeg_finish_decompress(&info);
  // Damaged data is only a warning to libjpeg, which goes on decoding. Tests must look at this
  // count to notice.
  decoded.warnings = errors.num_warnings;
  jpeg_destroy_decompress(&info);
  return decoded;
}

double Psnr(const Picture& picture, const Decoded& decoded) {
  double sum = 0;
  for (size_t i = 0; i < decoded.pixels.size(); ++i) {
    // Turns an interleaved position into plane and sample: with three components, 7 is sample 2 of
    // plane 1.
    const double difference =
        double(picture.planes[i % decoded.components][i / decoded.components]) - decoded.pixels[i];
    sum += difference * difference;
  }
  // The lower limit on the sum avoids a division by zero when the pictures are equal.
  return 10 * std::log10(255.0 * 255.0 * double(decoded.pixels.size()) / std::max(sum, 1e-9));
}

JpegSettings Scaled(float scale, int variant = 0, int max_step = 85) {
  JpegSettings settings;
  settings.quantization = {scale, variant, max_step, 0.75f};
  // Half is included: 0.5 halves the colour planes, 0.41 keeps them whole.
  settings.subsampled = scale >= 0.5f;
  return settings;
}

TEST(JpegEncoder, IsReadByOtherDecoders) {
  // Apart from 16 × 16, these sizes leave blocks at the right and lower edges partly filled.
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
        const Decoded decoded = Decode(Encode(picture, chosen));
        ASSERT_EQ(decoded.width, width);
        ASSERT_EQ(decoded.height, height);
        EXPECT_EQ(decoded.warnings, 0);
        // The limits rise as the steps get finer, from 18 dB at scale 2.4 to 42 dB at 0.025.
        EXPECT_GT(Psnr(picture, decoded), least_psnr);
      }
}

TEST(JpegEncoder, ProgressiveFilesHoldTheSamePixels) {
  for (const auto& [width, height] : {std::pair{1, 1}, {130, 75}}) {
    Picture picture = MakePicture(width, height);
    // The first round takes the picture as made, the second the flat one that the end of the first
    // leaves behind.
    for (int flat = 0; flat < 2; ++flat) {
      for (int components : {1, 3})
        for (float scale : {1.0f, 0.1f}) {
          JpegSettings settings = Scaled(scale);
          const Decoded sequential = Decode(Encode(picture, settings, components));
          for (int level = 1; level <= kMaxProgressiveLevel; ++level) {
            settings.progressive_level = level;
            const Decoded progressive = Decode(Encode(picture, settings, components));
            // Progressive scans only send the same coefficients in another order, so the pixels
            // must be equal, not just close.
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
  // Adding the row number i / 64 shifts each row by one and gives a checkerboard. Without it, the
  // even width would give upright stripes.
  for (auto& plane : picture.planes)
    for (size_t i = 0; i < plane.size(); ++i) plane[i] = (i + i / 64) % 2 ? 255 : 0;
  for (float scale : {2.4f, 0.025f}) {
    const Decoded decoded = Decode(Encode(picture, Scaled(scale)));
    EXPECT_EQ(decoded.warnings, 0);
    EXPECT_GT(Psnr(picture, decoded), 15);
  }
}

TEST(JpegEncoder, ModulationCoarsensDarkBlocks) {
  const Picture picture = MakePicture(64, 64);
  JpegSettings settings = Scaled(0.2f);
  settings.modulation_range = 0.7f;
  // Returns the file itself, so that it can be compared byte for byte as well as by length.
  const auto size = [&](uint8_t level) {
    const std::vector<uint8_t> modulation(64 * 64, level);
    JpegEncoder encoder(64, 64, 3, settings);
    for (int strip = 0; strip < encoder.StripCount(); ++strip) {
      // Counts on strips of 8 rows, as the scale of 0.2 leaves the colours at full resolution.
      const size_t offset = size_t(strip) * 8 * 64;
      encoder.EncodeStrip(strip, {{picture.planes[0].data() + offset, picture.planes[1].data() + offset,
                                   picture.planes[2].data() + offset},
                                  modulation.data() + offset,
                                  64});
    }
    return encoder.Finish();
  };
  // Full level everywhere must change nothing against Encode, which passes no modulation, although
  // the range is set in both.
  EXPECT_EQ(size(255), Encode(picture, settings));
  EXPECT_LT(size(0).size(), size(128).size());
  EXPECT_LT(size(128).size(), size(255).size());
}

}  // namespace
