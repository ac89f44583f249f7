/*
 * Tests the steps that prepare pixels for a screen: dithering to few levels, zooming, interleaving
 * planes, compositing over a background, pattern fills and curves. Dithers share one signature,
 * which lets the tests run them from tables and compare a zoom inside a dither with one done
 * beforehand. Most expected pixels are worked out by hand, and buffers often start with a marker
 * value to show which bytes a call leaves alone.
 */
#include "imaging/suites/display/display_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <vector>

#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/sample_interpolation.h"

namespace {

using namespace DisplaySuite;
using testing::Each;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

TEST(SampleHelpers, InterpolateAndFilter) {
  const uint8_t square[] = {10, 20, 30, 250};
  // The fractions run to 255, across first and then down. At 128 across, the rows give 15 and 140;
  // at 51 down, a fifth of the way, that makes 40.
  EXPECT_THAT((std::array{Bilinear(square, 2, 0, 0), Bilinear(square, 2, 255, 255), Bilinear(square, 2, 128, 51)}),
              ElementsAre(10, 250, 40));
  EXPECT_EQ(HalfBandTap<uint8_t>(200, 200, 200, 200, 200), 200);
  // The outer samples weigh negatively, so an edge overshoots and has to be held to 255 here and
  // to 0 below.
  EXPECT_EQ(HalfBandTap<uint8_t>(0, 255, 255, 255, 0), 255);
  EXPECT_EQ(HalfBandTap<uint16_t>(32768, 0, 0, 0, 32768), 0);
}

TEST(DisplayDither, WhiteAndBlackStayAtEveryPhase) {
  struct Case {
    Dither* dither;
    size_t row_bytes;
    uint8_t black, white;
  };
  // Black and white are pure levels that no threshold may disturb. The cube here runs from black
  // at 0 to white at 215, whereas the 16 greys run the other way.
  for (const Case c : {Case{Dither32ToCube, 8, 0, 215},
                       {Diffuse32ToCube, 8, 0, 215},
                       {Dither32ToPlanar16, 4, 0, 255},
                       {DitherGrayToPlanar16, 4, 0, 255},
                       {DitherGrayTo16Grays, 8, 15, 0},
                       {DitherGrayTo2Bit, 2, 0, 255},
                       {DitherGrayTo1Bit, 1, 0, 255}}) {
    for (const bool is_white : {false, true}) {
      Bytes result(8 * c.row_bytes, 77);
      c.dither(Bytes(256, is_white ? 255 : 0).data(), result.data(), 8, 8, 0, 0, ptrdiff_t(c.row_bytes), 1);
      EXPECT_THAT(result, Each(is_white ? c.white : c.black));
    }
  }
  const uint8_t levels[] = {9, 7, 8, 254};
  uint8_t pixel[4], index = 0;
  uint16_t word = 0;
  Dither32To555(levels, reinterpret_cast<uint8_t*>(&word), 1, 1, 8, -8, 0, 1);
  // Red 7 falls to 0, green 8 reaches 1 and blue 254 stays at 30 of 31. The position 8, -8 gives
  // the same levels as 0, 0 below.
  EXPECT_EQ(word, 1 << 5 | 30);
  Dither32To555In32(levels, pixel, 1, 1, 0, 0);
  // The same levels widened back to bytes, 30 becoming 247 and 1 becoming 8; the first byte is
  // kept.
  EXPECT_THAT(pixel, ElementsAre(9, 0, 8, 247));
  ConversionSuite::RGBPlanesToWebIndex(levels + 3, levels, levels + 3, &index, pixel, 1, 1, 7, 0, 0, 0);
  // At this position 9 rises to level 1 of the cube, although a level is 51 wide.
  EXPECT_EQ(index, 36 * 5 + 6 + 5);
}

TEST(DisplayDither, ZoomingWithinEqualsZoomingFirst) {
  Bytes source(3 * 5 * 4);
  std::ranges::generate(source, [random = std::minstd_rand()]() mutable { return uint8_t(random()); });
  Bytes pixels(9 * 15 * 4), gray(9 * 15);
  Bytes same(source.size());
  ZoomWords(source.data(), same.data(), 3, 5, 20, 20, 1);
  EXPECT_EQ(same, source);
  ZoomWords(source.data(), pixels.data(), 3, 5, 20, 60, 3);
  ZoomBytes(source.data(), gray.data(), 3, 5, 5, 15, 3);
  const auto check = [&](const Bytes& zoomed, std::initializer_list<Dither*> dithers) {
    for (Dither* dither : dithers) {
      Bytes first(9 * 32), within(9 * 32);
      dither(zoomed.data(), first.data(), 9, 15, 3, 6, 32, 1);
      // The same origin is passed as for the zoomed source, so the pattern has to follow result
      // pixels and not source pixels.
      dither(source.data(), within.data(), 3, 5, 3, 6, 32, 3);
      EXPECT_EQ(within, first);
    }
  };
  check(pixels, {Dither32To555, Dither32ToCube, Diffuse32ToCube, Dither32ToPlanar16});
  check(gray, {DitherGrayToPlanar16, DitherGrayTo16Grays, DitherGrayTo2Bit, DitherGrayTo1Bit});

  // Starts as a copy of the source, so that the bytes which the dither does not write agree as
  // well when it runs in place.
  Bytes apart = pixels;
  Dither32ToPlanar16(pixels.data(), apart.data(), 9, 15, 0, 0, 60, 1);
  Dither32ToPlanar16(pixels.data(), pixels.data(), 9, 15, 0, 0, 60, 1);
  EXPECT_EQ(pixels, apart);
}

TEST(DisplayDither, DiffusionKeepsTheMean) {
  Bytes indexes(32 * 32);
  Diffuse32ToCube(Bytes(4, 128).data(), indexes.data(), 1, 1, 0, 0, 32, 32);
  // Equal levels of the three channels add 36 + 6 + 1 = 43 to the index. 128 / 51 is 2.5, so the
  // first pixel takes level 3, and the error it leaves brings the next down to 2.
  EXPECT_THAT((std::array{indexes[0], indexes[1]}), ElementsAre(3 * 43, 2 * 43));
  EXPECT_NEAR(std::accumulate(indexes.begin(), indexes.end(), 0.0) / 1024 / 43 * 51, 128, 1);
}

TEST(DisplayCopy, MakesPixelsOfPlanes) {
  const uint8_t plane[] = {1, 9, 2, 9};
  Bytes colors(768), pixels(8);
  // The three tables of 256 entries differ by 10, so index 1 gives 1, 11 and 21.
  for (size_t i = 0; i < colors.size(); ++i) colors[i] = uint8_t(i + i / 256 * 10);
  IndexedTo32Transparent(plane, pixels.data(), 1, 2, 0, 2, colors.data(), 2);
  EXPECT_THAT(pixels, ElementsAre(255, 1, 11, 21, 0, 255, 255, 255));
  InterleaveThreePlanes(plane, plane + 1, plane, pixels.data(), 1, 2, 0, 2);
  // Writes just the last byte of each pixel, through the second table: 1 becomes 11, 2 becomes 12.
  MapBytesToLane32(plane, &pixels[3], 2, 1, 2, 0, &colors[256]);
  EXPECT_THAT(pixels, ElementsAre(0, 1, 9, 11, 0, 2, 9, 12));

  const uint8_t bits = 0b10100000;
  uint8_t zoomed[] = {1, 1, 1, 1};
  ZoomBits(&bits, zoomed, 1, 3, 1, 1, 2);
  // Every second bit of 11001100 is 1010. It fills the upper half of the third byte, whose lower
  // half must stay.
  CopyBitsStepped(zoomed, zoomed + 2, 1, 1, 4, 0, 2, 0);
  EXPECT_THAT(zoomed, ElementsAre(0b11001100, 0b11001100, 0b10100001, 1));
}

TEST(DisplayComposite, ShowsTheBackgroundThrough) {
  uint8_t pixels[] = {0, 1, 2, 3, 255, 1, 2, 3, 51, 0, 255, 100};
  CompositeOverChecker<uint8_t>(pixels, 1, 3, 2, 1, 2, {9, 255, 0, 100}, {8, 7, 6, 5});
  // The first pixel is clear and takes the second colour whole; the opaque one keeps its samples
  // but loses its first byte. The third lies on the other square: 255 * 4 / 5 = 204 of the
  // background's red and 255 / 5 = 51 of its own green.
  EXPECT_THAT(pixels, ElementsAre(8, 7, 6, 5, 0, 1, 2, 3, 0, 204, 51, 100));

  // Opacity runs to 255 even in 16-bit pixels: 32768 * 51 / 255 is 6554.
  uint16_t deep[] = {51, 0, 32768, 7};
  CompositeOverColor<uint16_t>(deep, 1, {0, 32768, 0, 7});
  EXPECT_THAT(deep, ElementsAre(51, 26214, 6554, 7));
  InvertOpacity64(deep, 1);
  // The colour's share is (255 - 204) * 100 / 255 = 20 of 255, so 7 moves to 7 + 2550 * 20 / 255 =
  // 207. The first two samples already equal the colour.
  CompositeOverColorOpacity64(deep, 1, 26214, 6554, 2557, 100);
  EXPECT_THAT(deep, ElementsAre(204, 26214, 6554, 207));
}

TEST(DisplayComposite, FillsMapsInTheirOwnCoordinates) {
  const uint8_t pattern[] = {0xAA, 0xAA, 0xAA, 0xAA, 0xAA, 0xAA, 0xAA, 0x55};
  Bytes bytes(8, 7);
  uint8_t mask_bits = 0b01000000;
  // The top bit of the row bytes is a flag, so rows are 4 bytes apart. The rectangle is cut to
  // columns 6 and 7. Row -1 uses the last pattern row, 0x55, which is clear at column 6 and set at
  // 7.
  FillPattern({bytes.data(), 0x8004, {-1, 5, 1, 8}}, pattern, {-9, 6, 9, 99});
  EXPECT_THAT(bytes, ElementsAre(7, 0, 255, 7, 7, 255, 0, 7));

  const PixMap colors{.base = bytes.data(), .row_bytes = 8, .bounds = {0, 0, 1, 2}, .pixel_size = 32};
  const uint16_t color[] = {0x1200, 0x34FF, 0x5600};
  FillColor32(colors, color, colors.bounds);
  // The mask admits only the second pixel, where the pattern bit is clear and therefore paints
  // white.
  FillPatternUnderMask(colors, pattern, colors.bounds, {&mask_bits, 1, colors.bounds});
  EXPECT_THAT(bytes, ElementsAre(0, 0x12, 0x34, 0x56, 0, 255, 255, 255));
  AndBitsWithPattern(&bytes[4], bytes.data(), 1, 3, 0, 0, 7, 1, pattern);
  EXPECT_THAT(bytes, ElementsAre(0, 0xAA, 0xAA, 0xAA, 0, 255, 255, 255));
}

TEST(DisplayComposite, PassesOverAnEmptyMaskByteAndNoFurther) {
  const uint8_t black[] = {255, 255, 255, 255, 255, 255, 255, 255};
  uint8_t mask_bits[] = {0, 0b10100000};
  Bytes bytes(6, 7);
  const CRect row{0, 3, 1, 9};
  // The mask starts at column -2, so the row begins at bit 5 of its empty first byte. Skipping
  // that byte may pass over 3 pixels, not 8: the set bits 8 and 10 belong to columns 6 and 8.
  FillPatternUnderMask({bytes.data(), 6, row}, black, row, {mask_bits, 2, {0, -2, 1, 14}});
  EXPECT_THAT(bytes, ElementsAre(7, 7, 7, 255, 7, 255));
}

TEST(DisplayCurves, AgreeAtBothDepths) {
  std::vector<uint16_t> rising, falling, output;
  for (int i = 0; i < 256; ++i)
    rising.push_back(Sample8To16(uint8_t(i))), falling.push_back(Sample8To16(uint8_t(255 - i)));
  // This output curve halves: entry 4096 gives 16384.
  for (int i = 0; i <= 4096; ++i) output.push_back(uint16_t(4 * i));
  CurveSet curves{.opacity = rising.data(),
                  .channels = {falling.data(), rising.data(), rising.data()},
                  .mattes = {rising.data()},
                  .outputs = {output.data()}};

  uint8_t bytes[] = {255, 0, 51, 55, 55, 55, 8, 8, 8, 255, 255, 255};
  uint16_t deep[12];
  std::ranges::transform(bytes, deep, Sample8To16);
  deep[11] = 65535;
  ConvertCurves3(bytes, bytes + 3, bytes + 6, bytes + 9, 1, 3, 0, 0, &curves);
  ConvertCurves3(deep, deep + 3, deep + 6, deep + 9, 1, 3, 0, 0, &curves);
  // The first plane is opacity, and at 255 a pixel stays as it is. At 0 red goes through the
  // falling curve and is halved: 55, 200, 100. At 51 the curve's result is mixed with the sample
  // before halving: (200 * 4 + 55) / 5 = 171, then 86.
  EXPECT_THAT(bytes, ElementsAre(255, 0, 51, 55, 100, 86, 8, 4, 4, 255, 128, 128));
  // The 65535 set above counts as full and has to end at the same level as the byte 255.
  for (int i = 0; i < 12; ++i) EXPECT_NEAR(Sample16To8(deep[i]), bytes[i], 1) << i;

  uint16_t pixel[] = {0, 32768, 16384, 0};
  curves.matte_color = {16384, 16384, 16384};
  curves.matte_weight = 16384;
  CompositeCurves64(pixel, 1, &curves);
  curves.kind = 1;
  CompositeCurves64(pixel, 1, &curves);
  // These are the values of halving to 16384, 8192 and 0 and then averaging with the matte's
  // 16384, for example (8192 + 16384) / 2 = 12288.
  EXPECT_THAT(pixel, ElementsAre(0, 16384, 12288, 8192));
}

TEST(DisplaySuite, MakesPixelsOfSamplesThatLieApart) {
  const Bytes source{1, 2, 3, 4, 5, 6, 7, 8};
  Bytes colors(768), pixels(8), plane(2);
  for (size_t i = 0; i < colors.size(); ++i) colors[i] = uint8_t(10 * (i / 256 + 1) + i);
  // The four planes are one buffer read from different starts with a step of 4, which reverses the
  // bytes of each pixel.
  InterleaveFourPlanes(&source[3], &source[2], &source[1], &source[0], pixels.data(), 1, 2, 0, 4);
  EXPECT_THAT(pixels, ElementsAre(4, 3, 2, 1, 8, 7, 6, 5));
  IndexedTo32(source.data(), pixels.data(), 1, 2, 0, 4, colors.data());
  EXPECT_THAT(pixels, ElementsAre(0, 11, 21, 31, 0, 15, 25, 35));
  // Reads samples 1 and 4 at a step of 3. Their grey pixels must give back the same 11 and 14 when
  // they are weighed as grey.
  MapBytesToGray32(source.data(), pixels.data(), 2, 1, 3, 1, colors.data());
  Convert32ToGray(pixels.data(), plane.data(), 2, 1, 1);
  EXPECT_THAT(plane, ElementsAre(11, 14));
  MapBytes(source.data(), plane.data(), 1, 2, 0, 7, 0, colors.data());
  EXPECT_THAT(plane, ElementsAre(11, 18));
}

TEST(DisplaySuite, GivesEachOfFourChannelsItsOwnCurves) {
  const std::vector<uint16_t> none(4097), half(4097, 16384), full(4097, 32768);
  const CurveSet curves{.opacity = none.data(),
                        .channels = {none.data(), none.data(), none.data(), none.data()},
                        .outputs = {half.data(), full.data(), none.data(), half.data()}};
  Bytes pixel(5, 9);
  ConvertCurves4(&pixel[0], &pixel[1], &pixel[2], &pixel[3], &pixel[4], 1, 1, 0, 0, &curves);
  // The opacity curve is 0 throughout, so the 9 counts as clear and the pixel is converted fully,
  // while the opacity byte itself stays. The channel curves give 0 as well, and each result is the
  // first entry of its own output curve.
  EXPECT_THAT(pixel, ElementsAre(9, 128, 255, 0, 128));
}

}  // namespace
