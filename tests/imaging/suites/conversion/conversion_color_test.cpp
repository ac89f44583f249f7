/*
 * Calls pixel conversions on tiny or flat planes of 8-bit, 16-bit and float samples and compares
 * the results with worked values or means. A full 16-bit sample is 32768, and the tables for such
 * samples have 4097 entries, so a sample selects entry sample / 8. The dithers draw on one noise
 * table with a global cursor; the plain tests reset it and some measure how far a call moves it.
 * The typed tests run the same body for both integer depths, on a fixture that supplies identity
 * tables, turns hues and compares a grid of colours.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <vector>

#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/sample_depth.h"

namespace {

using namespace ConversionSuite;
using testing::Each;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

// Starts with the noise at its beginning, and leaves it there.
class Conversions : public testing::Test {
 protected:
  Conversions() { SetRandomTableCursor(nullptr); }
  ~Conversions() override { SetRandomTableCursor(nullptr); }

  // The difference counts elements of the noise table, so an offset of 8000 after 4000 samples
  // means two elements for each sample.
  static ptrdiff_t GetNoiseOffset() { return GetRandomTableCursor() - GetRandomTableStart(); }
  static double Mean(const Bytes& bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), 0.0) / double(bytes.size());
  }
};

TEST_F(Conversions, MakeColoursFromHues) {
  struct Case {
    void (*convert)(uint8_t*, int32_t);
    Bytes pixel, expected;
  };
  // The hue cases leave 0 in the first byte. In the third, the smallest sample is 200 * (255 -
  // 128) / 255 = 100, and hue 149 lies at 149 * 6 / 255 = 3.5 sixths, halfway from cyan to blue,
  // which puts green at 149. The last case takes its opacity from the end of the pixel: 10 * 128 /
  // 255 = 5.
  for (Case c : {Case{HSBToRGB, {9, 0, 255, 255}, {0, 255, 0, 0}},
                 {HSBToRGB, {9, 85, 255, 255}, {0, 0, 255, 0}},
                 {HSBToRGB, {9, 149, 128, 200}, {0, 100, 149, 200}},
                 {HSBToRGB, {9, 77, 0, 40}, {0, 40, 40, 40}},
                 {HSBToRGBTable, {9, 44, 255, 255}, {0, 244, 255, 0}},
                 {HSBToRGBTable, {9, 172, 255, 255}, {0, 7, 0, 255}},
                 {HSLToRGBTable, {9, 0, 255, 128}, {0, 255, 0, 0}},
                 {HSLToRGBTable, {9, 0, 255, 191}, {0, 255, 127, 127}},
                 {RGBAToPremultipliedXRGB, {10, 20, 255, 128}, {0, 5, 10, 128}}}) {
    c.convert(c.pixel.data(), 1);
    EXPECT_EQ(c.pixel, c.expected);
  }
  // The circle has 24576 steps here, so 2048 is a twelfth, between red and yellow, and 24576
  // itself has to wrap to red. The second pixel's samples lie an eighth of 32768 around its
  // lightness: 24576 + 4096 = 28672 and 24576 - 4096 = 20480.
  uint16_t deep[] = {9, 2048, 32768, 16384, 9, 24576, 16384, 24576};
  HSLToRGB16(deep, 2);
  EXPECT_THAT(deep, ElementsAre(0, 32768, 16384, 0, 0, 28672, 20480, 20480));
}

TEST_F(Conversions, MapByLightnessStaysOnItsCurve) {
  std::vector<uint16_t> curve(4097);
  std::iota(curve.begin(), curve.end(), uint16_t{0});
  // Two samples for each plane. The first pixel, 0, 1600 and 800, has a lightness of 800 and reads
  // entry 800 / 8 = 100. The second is above 32768 and must stop at entry 4096, the last, or it
  // would read past the curve.
  uint16_t p[] = {0, 65535, 1600, 65535, 800, 65535};
  MapByLightness(p, p + 2, p + 4, curve.data(), curve.data(), curve.data(), 1, 2, 0);
  EXPECT_THAT(p, ElementsAre(100, 4096, 100, 4096, 100, 4096));
}

TEST_F(Conversions, DitherKeepsTheMeanAndCutsWideRows) {
  // 12900 * 255 / 32768 is 100.39, a mean that rounded bytes without dither would miss. The source
  // step of 0 makes both rows read the same samples.
  const std::vector<uint16_t> flat(2000, 12900);
  Bytes whole(4000), halves(4000);
  Plane16To8(flat.data(), whole.data(), 2, 2000, 0, 2000, true);
  EXPECT_NEAR(Mean(whole), 12900 * 255 / 32768.0, 0.03);
  EXPECT_EQ(GetNoiseOffset(), 8000);
  SetRandomTableCursor(nullptr);
  // The left half takes its noise for both rows before the right half starts. Equal results
  // therefore show that the call on 2000 columns also works through strips of 1000, in the same
  // order.
  for (const size_t left : {0, 1000}) Plane16To8(flat.data(), &halves[left], 2, 1000, 0, 2000, true);
  EXPECT_EQ(whole, halves);

  const std::vector<float> floats(2000, 100.25f / 255);
  FloatToPlane8(floats.data(), whole.data(), 2, 2000, 0, 2000, true);
  EXPECT_NEAR(Mean(whole), 100.25, 0.03);
}

TEST_F(Conversions, BlackAndWhiteKeepTheGrey) {
  const Bytes gray(64, 64);
  Bytes whole(64 * 64), bits(64 * 8, 0xFF);
  std::vector<int16_t> errors(2 * 64 + 4);
  GrayToBitmapDiffusion(gray.data(), whole.data(), 64, 64, 0, 0, 64, errors.data());
  EXPECT_THAT(whole, Each(testing::AnyOf(0, 255)));
  EXPECT_NEAR(Mean(whole), 64, 3);
  // Diffusion spreads its rounding errors through the buffer it is given and takes no noise.
  EXPECT_EQ(GetNoiseOffset(), 0);

  uint8_t mean = 0;
  // Only 61 of the 64 bits in a row are asked for. The buffer starts as ones, so the last check
  // proves that the call clears the three spare bits.
  GrayToBitmapOrdered(gray.data(), bits.data(), 64, 61, -3, -5, 0, 8);
  BitmapToGrayReduced(bits.data(), &mean, 1, 1, 3, 8, 0, 56);
  EXPECT_EQ(mean, 64);
  EXPECT_EQ(bits[7] & 7, 0);
}

TEST_F(Conversions, ChangeTheRangeOf16Bits) {
  uint16_t samples[] = {0x8000, 0xFFFF, 0, 1, 32767};
  // Halves the range and rounds up: -1 and 0 both become 16384, and 32767 becomes 32768.
  SignedToUnsigned16(samples, 1, 5);
  EXPECT_THAT(samples, ElementsAre(0, 16384, 16384, 16385, 32768));
  // Takes three samples at a step of 2, so the second and fourth stay. 32768 would double to one
  // more than a signed sample holds and stops at 32767.
  Unsigned16ToSigned(samples, 2, 3);
  EXPECT_THAT(samples, ElementsAre(0x8000, 16384, 0, 16385, 32767));
  // A source maximum of 0 gives zeros instead of a division by zero. The step is 4 samples, so
  // only the first and last are touched.
  RescalePlane16Stepped(samples, 0, 9, 1, 2, 4, 0);
  EXPECT_THAT(samples, ElementsAre(0, 16384, 0, 16385, 0));
}

TEST_F(Conversions, GradientMapsReadTheirRampAndMoveTheNoise) {
  std::vector<uint16_t> ramp(4097, 0);
  ramp[4080] = 100 * 256;
  ramp[4096] = 65280;
  uint8_t white[] = {255, 255, 255}, results[3];
  // A grey byte of 255 reads entry 255 * 16 = 4080, which gives 100, whereas white from three
  // planes reaches entry 4096 and gives 255.
  GradientMapGray(white, results, 1, 1, 0, 0, false, ramp.data());
  GradientMapRGB(white, white, white, results + 1, results + 1, results + 2, 1, 1, 0, 0, false, ramp.data(),
                 ramp.data(), ramp.data());
  EXPECT_THAT(results, ElementsAre(100, 255, 255));
  // One element for each of the two single-pixel calls, even with the flag off.
  EXPECT_EQ(GetNoiseOffset(), 2);
  // Ramps that start 1 and 16 entries later turn entry 4080 into ramp[4081] = 0 and ramp[4096],
  // the last.
  GradientMapGrayToRGB(white, results, results + 1, results + 2, 1, 1, 0, 0, false, &ramp[0], &ramp[1], &ramp[16]);
  EXPECT_THAT(results, ElementsAre(100, 0, 255));

  std::vector<uint16_t> too_bright(20000, 65535);
  // The signature is written out by hand and the compiler can't compare it with the function in
  // this entry, so a change of its parameters has to be repeated here.
  const auto by_depth =
      reinterpret_cast<void (*)(void*, void*, int32_t, int32_t, ptrdiff_t, ptrdiff_t, int32_t, bool, const uint16_t*)>(
          Table()[43]);
  // Works in place. Samples of 65535 are held to the last entry, whose 65280 stands for 32768, and
  // noise must not lift the result above that.
  by_depth(too_bright.data(), too_bright.data(), 1, 20000, 0, 0, 16, true, ramp.data());
  EXPECT_THAT(too_bright, Each(32768));
}

template <class Sample>
class Adjustments : public testing::Test {
 protected:
  using Pixel = std::array<Sample, 4>;
  static constexpr bool kIsByte = sizeof(Sample) == 1;
  static constexpr Sample kFull = SampleDepth<Sample>::kFull;

  Adjustments() {
    // A 16-bit curve has one entry for 8 levels, so entry 4096 holds 32768.
    for (size_t i = 0; i < curve.size(); ++i) curve[i] = Sample(kIsByte ? i : 8 * i);
    TurnHues(0, 1530);
  }

  // By a share of the circle, which has `byte_circle` steps for bytes.
  void TurnHues(double share, int byte_circle) {
    const int circle = kIsByte ? byte_circle : 24576;
    // The 1530-step byte table gets one more entry, which wraps to the first; the 1024-step one
    // does not. The 16-bit table has an entry for every 16 steps, and its last, 16 * 1536 = 24576,
    // wraps too.
    hues.resize(kIsByte ? size_t(byte_circle) + (byte_circle == 1530) : 1537);
    for (size_t i = 0; i < hues.size(); ++i)
      hues[i] = uint16_t((int(kIsByte ? i : 16 * i) + int(share * circle + 0.5)) % circle);
  }

  void ChangeHue(Pixel& p, const uint8_t* mask = nullptr, const int16_t* lightnesses = nullptr) {
    HueSaturation(&p[0], &p[1], &p[2], mask, hues.data(), saturations.data(), curve.data(), lightnesses, 1, 1, 0, 0);
  }
  void ChangeLab(Pixel& p) {
    LabHueSaturation(&p[0], &p[1], &p[2], hues.data(), saturations.data(), curve.data(), nullptr, 1, 1, 0);
  }

  // For a grid of colours, within about an 8-bit level.
  static void ExpectOnGrid(const auto& change, const auto& expected, int levels = 1) {
    // The three colour samples run through the six levels 5, 54, 103, 152, 201 and 250 in every
    // combination. A tolerance of 0 asks for equality.
    for (int i = 0; i < 6 * 6 * 6; ++i) {
      const auto level = [](int step) { return SampleDepth<Sample>::From8(uint8_t(step % 6 * 49 + 5)); };
      const Pixel before{level(i), level(i / 6), level(i / 36), level(i / 5)}, wanted = expected(before);
      Pixel pixel = before;
      change(pixel);
      for (size_t k = 0; k < 4; ++k) ASSERT_NEAR(pixel[k], wanted[k], levels * (kIsByte ? 1 : 16)) << i << " " << k;
    }
  }

  std::vector<Sample> curve = std::vector<Sample>(kIsByte ? 256 : 4097);
  std::vector<uint16_t> hues;
  // 256 leaves the saturation unchanged, which the identity checks rely on.
  std::vector<int16_t> saturations = std::vector<int16_t>(1537, 256);
};
using Depths = testing::Types<uint8_t, uint16_t>;
TYPED_TEST_SUITE(Adjustments, Depths);

TYPED_TEST(Adjustments, HueAndSaturation) {
  using Pixel = typename TestFixture::Pixel;
  this->ExpectOnGrid([&](Pixel& p) { this->ChangeHue(p); }, std::identity{});
  this->TurnHues(1.0 / 3, 1530);
  // A third of the circle takes red to green: {250, 5, 5} becomes {5, 250, 5}.
  this->ExpectOnGrid([&](Pixel& p) { this->ChangeHue(p); }, [](Pixel p) { return Pixel{p[2], p[0], p[1], p[3]}; });

  // Full lightening brings each sample to the largest one, so the hue turn still in the table does
  // not show. The mask of 51 / 255 keeps a fifth of the change: {250, 5, 5} becomes {250, 54, 54}.
  const std::vector<int16_t> lightest(1537, 8192);
  const uint8_t fifth = 51;
  this->ExpectOnGrid([&](Pixel& p) { this->ChangeHue(p, &fifth, lightest.data()); },
                     [](Pixel p) {
                       const int largest = std::max({p[0], p[1], p[2]});
                       for (size_t k = 0; k < 3; ++k) p[k] = TypeParam(p[k] + (largest - p[k]) / 5);
                       return p;
                     });

  // Tables and samples out of range are harmless.
  std::ranges::fill(this->hues, 65535);
  Pixel wild{TypeParam(65535), 3, 99};
  this->ChangeHue(wild);
  this->ChangeLab(wild);
  EXPECT_THAT(wild, Each(testing::Le(TestFixture::kFull)));
}

TYPED_TEST(Adjustments, LabHueTurnsAndKeeps) {
  using Pixel = typename TestFixture::Pixel;
  // Both colour planes are centred on half, so a quarter turn makes b the new a, mirrored about
  // the centre, and a the new b.
  constexpr int kTwiceCenter = 2 * SampleDepth<TypeParam>::kHalf;
  this->TurnHues(0, 1024);
  this->ExpectOnGrid([&](Pixel& p) { this->ChangeLab(p); }, std::identity{}, 2);
  this->TurnHues(0.25, 1024);
  this->ExpectOnGrid([&](Pixel& p) { this->ChangeLab(p); },
                     [](Pixel p) {
                       return Pixel{p[0], TypeParam(kTwiceCenter - p[2]), p[1], p[3]};
                     },
                     2);
}

TYPED_TEST(Adjustments, SelectiveColourAndMixers) {
  using Pixel = typename TestFixture::Pixel;
  constexpr TypeParam kFull = TestFixture::kFull;
  // Four curves for each of nine colour ranges, found at 4 * range + channel.
  std::vector<const TypeParam*> curves(36, this->curve.data());
  const auto select = [&](Pixel& p) {
    SelectiveColor(&p[0], &p[1], &p[2], &p[3], &p[0], &p[1], &p[2], &p[3], curves.data(), 1, 1, 0, 0);
  };
  this->ExpectOnGrid(select, std::identity{}, 0);
  const std::vector<TypeParam> none(4097, 0);
  curves[4 * 3 + 1] = none.data();  // the green of cyans
  Pixel cyan{0, kFull, kFull, kFull}, yellow{kFull, kFull, 0, kFull};
  select(cyan);
  select(yellow);
  // Yellow must keep its full green, since its range still has the identity curve.
  EXPECT_EQ(cyan[1] + yellow[1], kFull);
  EXPECT_EQ(cyan[1], 0);

  // Four rows of four weights, where 1024 is one, and a constant, where 2048 is a full sample. The
  // first two rows swap two planes. The third ignores its inputs and gives full in RGB but 0 in
  // CMYK.
  const int16_t matrix[] = {0, 1024, 0, 0, 0, 1024, 0, 0, 0, 0, 0, 0, 0, 0, 2048, 0, 0, 0, 1024, 0};
  this->ExpectOnGrid([&](Pixel& p) { ChannelMixer(&p[0], &p[1], &p[2], &p[0], &p[1], &p[2], matrix, 1, 1, 0, 0); },
                     [](Pixel p) {
                       return Pixel{p[1], p[0], kFull, p[3]};
                     },
                     0);
  this->ExpectOnGrid(
      [&](Pixel& p) { ChannelMixerCMYK(&p[0], &p[1], &p[2], &p[3], &p[0], &p[1], &p[2], &p[3], matrix, 1, 1, 0, 0); },
      [](Pixel p) {
        return Pixel{p[1], p[0], 0, p[3]};
      },
      0);
  // Floats are not clipped: -2 and 3 pass through as they are.
  float p[] = {-2, 3, 9};
  ColorMatrixFloat(p, p + 1, p + 2, p, p + 1, p + 2, matrix, 1, 1, 0, 0);
  EXPECT_THAT(p, ElementsAre(3, -2, 1));
}

TEST_F(Conversions, WeighTheLightnessByAFourthPlane) {
  const Bytes white{255}, half{128};
  Bytes out(4);
  RGBAPlanesToGray(white.data(), white.data(), white.data(), half.data(), out.data(), 1, 1, 0, 0);
  EXPECT_EQ(out[0], 128);

  std::vector<uint16_t> ramp(4097);
  for (size_t i = 0; i < ramp.size(); ++i) ramp[i] = uint16_t(i * 65280 / 4096);
  const uint16_t full = 32768, quarter = 8192, *r = ramp.data();
  std::vector<uint16_t> deep(4);
  // A quarter of full reads entry 1024, whose 16320 is a quarter of 65280, hence 8192 in all four
  // planes.
  GradientMapRGBAlpha(&full, &full, &full, &quarter, &deep[0], &deep[1], &deep[2], &deep[3], 1, 1, 0, 0, false, r, r, r,
                      r);
  EXPECT_THAT(deep, Each(8192));

  Bytes same(256), inverse(256), pixel{200, 50, 0, 51};
  std::iota(same.begin(), same.end(), 0);
  std::iota(inverse.rbegin(), inverse.rend(), 0);
  // The mean of the largest and smallest sample is 100, and 51 / 255 of it is 20; the inverse
  // table turns this into 235.
  MapByLightnessAlpha(&pixel[0], &pixel[1], &pixel[2], &pixel[3], same.data(), inverse.data(), same.data(),
                      inverse.data(), 1, 1, 0);
  EXPECT_THAT(pixel, ElementsAre(20, 235, 20, 235));
}

template <class Sample>
Sample LightenLab(Sample l, int16_t amount) {
  const std::vector<uint16_t> hues(1537);
  const std::vector<Sample> curve(4097, l);
  Sample a = 1, b = 1;
  // The curve is flat at the given lightness, so only the amount, equal for all hues, can move the
  // result.
  LabHueSaturation(&l, &a, &b, hues.data(), nullptr, curve.data(), std::vector(1537, amount).data(), 1, 1, 0);
  return l;
}

TEST_F(Conversions, LightenLabByItsHue) {
  // A positive amount covers a share of the way to full, 100 + 155 * 51 / 255 = 131, and a
  // negative one a share of the way to 0. The whole way is 255 for bytes and 8192 for 16 bits.
  EXPECT_EQ(LightenLab<uint8_t>(100, 51), 131);
  EXPECT_EQ(LightenLab<uint8_t>(100, -51), 80);
  EXPECT_EQ(LightenLab<uint16_t>(10000, 4096), 21384);
  EXPECT_EQ(LightenLab<uint16_t>(10000, -4096), 5000);
}

TEST_F(Conversions, DitherGreyToGrey) {
  const std::vector<uint16_t> gray(1000, 64);  // half an 8-bit level
  Bytes red(1000), green(1000), blue(1000);
  RGB16ToRGB8(gray.data(), gray.data(), gray.data(), red.data(), green.data(), blue.data(), 1, 1000, 0, 0, true);
  EXPECT_NEAR(Mean(red), 0.5, 0.05);
  // The planes share the noise of a pixel, or grey would get coloured specks. That is why 1000
  // pixels use 2000 elements and not 6000.
  EXPECT_TRUE(green == red && blue == red);
  EXPECT_EQ(GetNoiseOffset(), 2000);
}

}  // namespace
