#include "formats/jpeg/codec/jpeg_encoder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "tests/formats/jpeg/codec/sample_pictures.h"

namespace {

using Bytes = std::vector<uint8_t>;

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
        if (optimized) chosen.tables = JpegTables::kOptimized;
        const Decoded decoded = DecodeElsewhere(Encode(picture, chosen));
        ASSERT_EQ(decoded.width, width);
        ASSERT_EQ(decoded.height, height);
        EXPECT_EQ(decoded.warnings, 0);
        EXPECT_GT(Psnr(picture, decoded), least_psnr);
      }
}

TEST(JpegEncoder, CodesAnyComponentsAtAnySampling) {
  constexpr JpegColors kPlain = JpegColors::kAsStored;
  const struct {
    int components;
    JpegSettings settings;
    bool is_whole_ratio = true;  // else only our decoder reads it
  } kCases[] = {
      {1, {.sampling = {{{3, 2}}}}},
      {2, {.sampling = {{{2, 2}}}}},
      {2, {.sampling = {{{2, 1}, {1, 2}}}}},
      {3, {.sampling = {{{2, 1}}}}},
      {3, {.sampling = {{{1, 4}, {1, 2}}}}},
      {3, {.sampling = {{{3, 2}}}}},
      {3, {.sampling = {{{4, 1}, {2, 1}}}, .blend_chroma = false}},
      {3, {.sampling = {{{1, 1}, {2, 2}, {2, 2}}}, .precise_chroma = false}},
      {3, {.colors = kPlain, .sampling = {{{2, 1}}}}},
      {3, {.sampling = {{{3, 1}, {2, 1}, {1, 3}}}}, false},
      {3, {.sampling = {{{4, 1}, {3, 1}, {1, 2}}}}, false},
      {2, {.sampling = {{{1, 4}, {1, 3}}}, .blend_chroma = false}, false},
      {4, {}},
      {4, {.colors = JpegColors::kYCCK}},
      {4, {.colors = JpegColors::kYCCK, .sampling = {{{2, 2}, {1, 1}, {1, 1}, {2, 2}}}}},
  };
  for (const auto& [width, height] : {std::pair{1, 1}, {275, 43}}) {
    // Slopes, which lose little by sampling and much when a sample is out of place.
    Picture picture = MakePicture(width, height);
    for (int i = 0; i < kMaxJpegComponents; ++i)
      for (int at = 0; at < width * height; ++at)
        picture.planes[i][at] = uint8_t(60 + std::abs((at % width * 2 + at / width * 3 + i * 50) % 240 - 120));
    for (const auto& row : kCases) {
      SCOPED_TRACE(testing::Message() << width << " case " << &row - kCases);
      JpegSettings settings = row.settings;
      settings.quantization.scale = 0.05f;
      const Bytes file = Encode(picture, settings, row.components);
      const Decoded decoded = row.is_whole_ratio ? DecodeElsewhere(file, settings.colors) : Decode(file);
      ASSERT_EQ(decoded.components, row.components);
      EXPECT_EQ(decoded.warnings, 0);
      EXPECT_GT(Psnr(picture, decoded), 37);
      EXPECT_LE(LargestDifference(Decode(file), decoded), 2);
    }
  }
}

TEST(JpegEncoder, BlendsOrPicksTheSamplesOfSmallerComponents) {
  const struct {
    int of, count;
    bool blend;
    std::vector<int> rows;  // as they are decoded
  } kCases[] = {{2, 1, false, {0, 0}},          {2, 1, true, {20, 20}},         {3, 1, true, {70, 70, 70}},
                {3, 2, true, {10, 10, 160}},    {4, 1, true, {90, 90, 90, 90}}, {4, 2, true, {20, 20, 160, 160}},
                {4, 3, true, {0, 0, 120, 120}}, {4, 2, false, {0, 0, 200, 200}}};
  for (const auto& [of, count, blend, rows] : kCases) {
    Picture picture = MakePicture(1, of);
    picture.planes[1] = {0, 40, 200, 120};
    const JpegSettings settings = {.sampling = {{{1, of}, {1, count}}}, .blend_chroma = blend, .quantization = {0.01f}};
    const Decoded decoded = Decode(Encode(picture, settings, 2));
    for (int y = 0; y < of; ++y) EXPECT_NEAR(decoded.pixels[2 * y + 1], rows[y], 1) << of << " " << count << " " << y;
  }
}

// Every way to code the same coefficients. The high picture is coded in several pieces, the flat one has long runs of
// empty bands.
TEST(JpegEncoder, CodingsHoldTheSamePixels) {
  const HuffmanTable &dc = BuiltInTable(SymbolKind::kDc, 7), &ac = BuiltInTable(SymbolKind::kAc, 9);
  const JpegSettings kCodings[] = {{.restart_interval = 1},
                                   {.restart_interval = 7, .tables = JpegTables::kOptimized},
                                   {.restart_interval = 60, .has_extension = false},
                                   {.extended = true, .tables = JpegTables::kOptimizedSeparately},
                                   {.extension_text = std::string(JpegExtension::kMaxTextSize, 'x')},
                                   {.own_dc_tables = {dc, dc}, .own_ac_tables = {ac, ac, ac, ac}}};
  Picture flat = MakePicture(130, 75);
  for (auto& plane : flat.planes) std::fill(plane.begin(), plane.end(), uint8_t(90));
  for (const Picture& picture : {MakePicture(1, 1), MakePicture(41, 270), flat})
    for (int components : {1, 3, 4})
      for (float scale : {1.0f, 0.025f}) {
        const JpegSettings plain = Scaled(scale);
        const Decoded expected = DecodeElsewhere(Encode(picture, plain, components));
        for (const JpegSettings& coding : kCodings)
          for (int level = 0; level <= kMaxProgressiveLevel; ++level) {
            JpegSettings settings = coding;
            settings.quantization = plain.quantization;
            settings.sampling = plain.sampling;
            settings.progressive_level = level;
            const Decoded decoded = DecodeElsewhere(Encode(picture, settings, components));
            ASSERT_TRUE(decoded.pixels == expected.pixels && decoded.warnings == 0)
                << picture.width << " " << components << " " << scale << " " << &coding - kCodings << " " << level;
          }
      }
}

// Two parts of a scan meet within a byte: the first ends in its highest bit with the code 01, and the second one begins
// with 11111110. Together they are FF, which must not look like a marker.
TEST(JpegEncoder, JoinsPartsWithinAByte) {
  Picture picture = MakePicture(8, 256);
  std::ranges::fill(picture.planes[0], uint8_t(160));
  const HuffmanTable dc = {{1, 1, 1, 1, 1, 1, 1, 1}, {1, 2, 3, 5, 4, 6, 7, 0}}, ac = {{0, 2}, {1, 0}};
  const Decoded decoded = DecodeElsewhere(Encode(picture, {.own_dc_tables = {dc}, .own_ac_tables = {ac}}, 1));
  EXPECT_EQ(decoded.warnings, 0);
  EXPECT_EQ(decoded.pixels, picture.planes[0]);
}

// Fibonacci numbers make the deepest tree.
TEST(JpegHuffman, CodesOfRareSymbolsFitTheirTable) {
  SymbolCounts counts{};
  uint32_t count = 1, next = 1;
  for (int run = 0; run < 16; ++run)
    for (int size : {1, 2}) {
      counts[size_t(run * 16 + size)] = count;
      count = std::exchange(next, count + next);
    }
  EXPECT_TRUE(HuffmanCodes(MakeOptimalTable(counts, SymbolKind::kAc)).Covers(counts));
}

TEST(JpegEncoder, WritesItsOptionsIntoTheFile) {
  QuantSteps steps;
  steps.fill(100);
  const HuffmanTable& own = BuiltInTable(SymbolKind::kDc, 7);
  const Bytes file = Encode(MakePicture(80, 8),
                            {.own_steps = {steps}, .extended = true, .restart_interval = 1, .own_dc_tables = {own}}, 1);
  const auto behind = [&](JpegMarker marker) { return &file[FindMarkers(file, marker, marker).at(0) + 5]; };
  EXPECT_EQ(behind(JpegMarker::kQuantTables)[0], 100);
  EXPECT_EQ(behind(JpegMarker::kQuantTables)[63], 75);  // softened
  EXPECT_TRUE(std::equal(own.counts.begin(), own.counts.end(), behind(JpegMarker::kHuffmanTables)));
  EXPECT_EQ(FindMarkers(file, JpegMarker::kBaselineFrame, JpegMarker::kProgressiveFrame),
            FindMarkers(file, JpegMarker::kExtendedFrame, JpegMarker::kExtendedFrame));
  Bytes restarts;
  for (const size_t at : FindMarkers(file, JpegMarker::kRestart0, JpegMarker::kRestart7))
    restarts.push_back(file[at + 1]);
  EXPECT_EQ(restarts, (Bytes{0xD0, 0xD1, 0xD2, 0xD3, 0xD4, 0xD5, 0xD6, 0xD7, 0xD0}));
}

TEST(JpegEncoder, RefusesWhatNoFileCanHold) {
  const std::pair<int, JpegSettings> kCases[] = {
      {5, {}},
      {3, {.sampling = {{{5, 1}}}}},
      {3, {.sampling = {{{1, 1}, {1, 0}}}}},
      {3, {.sampling = {{{3, 3}}}}},
      {3, {.colors = JpegColors::kYCCK}},
      {4, {.colors = JpegColors(3)}},
      {2, {.progressive_level = 1}},
      {3, {.progressive_level = 5}},
      {3, {.restart_interval = 65536}},
      {3, {.tables = JpegTables::kOptimizedSeparately}},
      {1, {.own_steps = {QuantSteps{}}}},
      {3, {.own_dc_tables = {BuiltInTable(SymbolKind::kDc, 0)}}},
      {1, {.own_dc_tables = {{{2}, {0, 1}}}}},
      {1, {.own_dc_tables = {{{1}, {12}}}}},
      {1, {.own_ac_tables = {{{1}, {0x10}}}}},
      {1, {.extension_text = std::string(JpegExtension::kMaxTextSize + 1, 'x')}},
  };
  for (const auto& row : kCases)
    EXPECT_THROW(Encode(MakePicture(1, 1), row.second, row.first), JpegError) << &row - kCases;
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
  settings.modulation_coarseness = 4;
  const auto encode = [&](uint8_t level) {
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
  EXPECT_EQ(encode(255), Encode(picture, settings));
  EXPECT_LT(encode(0).size(), encode(128).size());
  EXPECT_LT(encode(128).size(), encode(255).size());
  EXPECT_GT(Psnr(picture, DecodeElsewhere(encode(0))), 28.5) << "contrasts stay as strong";
}

}  // namespace
