/*
 * Checks the tent, relief and tone kernels on inputs small enough to work out by hand, often one
 * pixel or one row. A kernel writes into outputs owned by the test, which are compared with
 * literal numbers or, for the tent rows, with a plainly computed weighted sum. Several tests feed
 * one kernel's output into the next, so their steps cannot be reordered. The typed tests share a
 * fixture that speaks in 8-bit levels, so one set of expectations serves both sample depths.
 */
#include <gtest/gtest.h>

#include <deque>
#include <limits>
#include <numeric>

#include "imaging/filters/kernels/blurs/tent_passes.h"
#include "imaging/filters/kernels/neighbours/relief_shading.h"
#include "imaging/filters/kernels/tones/difference_planes.h"
#include "imaging/filters/kernels/tones/masked_tone.h"
#include "imaging/filters/kernels/tones/range_mapping.h"
#include "imaging/filters/kernels/tones/tone_curves.h"
#include "tests/imaging/filters/sample_planes.h"

namespace FilterSuite {
namespace {

using Floats = std::vector<float>;

// Source and destination are the same samples, so a kernel must read a value before overwriting
// it. Twelve floats at 4 per pixel make 3 columns.
KernelArea<float> InPlace(Floats& samples, int32_t per_pixel = 1) {
  return {{samples.data(), 0}, {samples.data(), 0}, 1, int32_t(samples.size()) / per_pixel};
}

TEST(ToneCurves, BringAnyBrightnessIntoRange) {
  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  Floats samples{1, 3, -2, kInfinity};
  // x / (1 + x) takes 3 to 0.75. Negative input goes to 0, and infinity must give 1 where the
  // plain quotient would be NaN.
  CompressKernel(InPlace(samples));
  EXPECT_EQ(samples, (Floats{0.5, 0.75, 0, 1}));

  samples = {4, 0, -1};
  PowerKernel(InPlace(samples), 1, 0.5);
  EXPECT_EQ(samples, (Floats{2, 0, 0}));
  float least = 5, greatest = -5;
  FloatLogKernel(InPlace(samples), least, greatest, 1);
  EXPECT_EQ(least, 0);
  EXPECT_FLOAT_EQ(greatest, std::log(3.0f));

  samples = {9, 3, 1, 2, 8, 0, 5, 5, 7, kInfinity, 1, 1};
  // The weights make the first colour the brightness, and one factor scales all three: 3 becomes
  // 0.75, so 1 and 2 become 0.25 and 0.5. The leading float of each pixel is left alone, and a
  // brightness of 0 gives black.
  CompressColourKernel(InPlace(samples, 4), {1, 0, 0});
  EXPECT_EQ(samples, (Floats{9, 0.75, 0.25, 0.5, 8, 0, 0, 0, 7, 1, 0, 0}));
  samples = {9, 4, 2, 1};
  PowerColourKernel(InPlace(samples, 4), {1, 0, 0}, 1, 0.5);
  EXPECT_EQ(samples, (Floats{9, 2, 1, 0.5}));

  // The planes are views into samples, now 2, 1, 0.5, with the second as brightness. Compressing
  // takes 1 to 0.5 and halves all three; then (4 * 0.5)^2 = 4 multiplies them by 8.
  const ColourPlanes planes{AsRow(&samples[1]), AsRow(&samples[2]), AsRow(&samples[3])};
  CompressColourPlanes(planes, 1, 1, {0, 1, 0});
  PowerColourPlanes(planes, 1, 1, {0, 1, 0}, 4, 2);
  EXPECT_EQ(samples, (Floats{9, 8, 4, 2}));
}

// For a destination that is the source grown by the radius less one, by walking the three positions along.
template <class Counts>
Counts CountSteps(int32_t length, int32_t radius, std::initializer_list<std::pair<int, size_t>> places) {
  Counts counts{};
  // The places must list the masks in the order they occur, because the search moves forward
  // without an end check. Masks that do not occur are passed over.
  auto place = places.begin();
  for (int32_t leading = 0; leading < length + 2 * radius - 2; ++leading) {
    int terms = 0;
    for (int i = 0; i < 3; ++i) terms |= (leading - i * radius >= 0 && leading - i * radius < length) << i;
    while (place->first != terms) ++place;
    ++counts[place->second];
  }
  return counts;
}

// Length 20 and radius 3 give 3, 3, 14, 3 and 1 steps. Mask 2 is not listed, so the length must be
// at least twice the radius.
TentCounts CountLong(int32_t length, int32_t radius) {
  return CountSteps<TentCounts>(length, radius, {{1, 2}, {3, 3}, {7, 4}, {6, 5}, {4, 6}});
}

TEST(TentPasses, EqualTheWeightedSum) {
  const auto check = [](int32_t length, int32_t radius, const auto& counts) {
    const Bench<uint8_t> line(1, length, 0, Speckle);
    std::vector<uint16_t> result(size_t(length + 2 * radius - 2));
    TentRowPass(line.area.source, AsRow(result.data()), 1, counts, radius * radius);
    for (int32_t i = 0; i < std::ssize(result); ++i) {
      int32_t sum = 0;
      for (int32_t x = 0; x < length; ++x) sum += line.In(0, x) * std::max(radius - std::abs(x - (i - radius + 1)), 0);
      ASSERT_EQ(result[size_t(i)], sum * 256 / (radius * radius)) << length << " " << i;
    }
  };
  check(20, 3, CountLong(20, 3));
  for (const int32_t length : {2, 7}) {
    // Mask 0 is listed twice because a source shorter than the radius leaves a gap before and
    // after the middle term. Length 2 gives 2, 3, 2 and 3 steps for masks 1, 0, 2 and 0.
    check(length, 5,
          CountSteps<ShortTentCounts>(length, 5, {{1, 5}, {3, 6}, {0, 7}, {2, 8}, {0, 9}, {6, 10}, {4, 11}}));
  }

  // Steps without output, some of them at once: the middle of a dot's tent.
  const uint8_t dot = 255;
  uint16_t middle = 0;
  // The tent of radius 3 is 1, 2, 3, 2, 1 over 9. Three steps go unwritten and the fourth has
  // weight 2: 65280 * 2 / 9 = 14506.
  TentRowPass(AsRow(&dot), AsRow(&middle), 1, ShortTentCounts{1, 2, 0, 0, 0, 0, 0, 0, 1}, 9);
  EXPECT_EQ(middle, 14506);
}

TEST(TentPasses, KeepWhiteAtTheLargestRadius) {
  constexpr int32_t kRadius = 250, kRows = 600, kColumns = 700, kMiddle = 550;
  const std::vector<uint16_t> white(kColumns, 65280);
  const TentCounts counts = CountLong(kRows, kRadius);
  ScratchPlane<uint16_t> deep(kRows + 2 * kRadius, kColumns);
  ScratchPlane<uint8_t> bytes(kRows + 2 * kRadius, kColumns);
  // One row stands for all 600 source rows. The weighted sum reaches 65280 * 62500 = 4080000000,
  // which fits 32 bits unsigned but not signed.
  TentColumnPass(AsRow(white.data()), deep.Rows(), kColumns, counts, kRadius * kRadius);
  EXPECT_EQ(deep.Rows().Row(kMiddle)[kColumns - 1], 65280);
  TentColumnPassTo8(AsRow(white.data()), bytes.Rows(), kColumns, counts, 17);
  EXPECT_EQ(bytes.Rows().Row(kMiddle)[0], 255);
  TentColumnPassInverted(AsRow(white.data()), bytes.Rows(), kColumns, counts, 17, 1 << 16);
  EXPECT_EQ(bytes.Rows().Row(kMiddle)[0], 0);
  EXPECT_EQ(bytes.Rows().Row(0)[0], 255);
}

TEST(ReliefShading, LightsASlope) {
  const uint16_t falling[] = {256, 0, 0}, level[] = {7, 7, 7};  // the first has a gradient of 3
  const struct {
    const uint16_t* heights;
    ReliefLight light;
    uint8_t highlight, shadow;
  } cases[] = {{level, {900, 9, 9, 1}, 0, 0},     {falling, {2, -1, 0, 16}, 0, 255}, {falling, {635, 0, 0, 16}, 0, 2},
               {falling, {40, 200, 0, 16}, 2, 0}, {falling, {5, 0, 0, -9}, 255, 0},  {falling, {5, 0, 0, -99}, 0, 255}};
  for (const auto& each : cases) {
    uint8_t highlight = 9, shadow = 9;
    ReliefShading(AsRow(each.heights), AsRow(&highlight), AsRow(&shadow), 1, 1, each.light);
    EXPECT_EQ(std::pair(highlight, shadow), std::pair(each.highlight, each.shadow)) << each.light.z;
    const uint8_t hidden = 0;
    MaskedReliefShading(AsRow(each.heights), AsRow(&hidden), AsRow(&highlight), AsRow(&shadow), 1, 1, each.light);
    EXPECT_EQ(highlight + shadow, 0);
  }
}

TEST(MaskedTone, PullsIntoTheGamut) {
  WideColour colour{300, 200, 100};
  PullIntoGamut(GetAnchor(colour, 255), colour, 255);
  EXPECT_EQ(colour, (WideColour{255, 212, 167}));
}

// One pixel, in levels of 8 bits on the way in and out.
template <class Sample>
class TonePixel : public testing::Test {
 protected:
  TonePixel() {
    std::iota(identity_.begin(), identity_.end(), 0);
    std::iota(weights_.begin(), weights_.end(), 0);
    for (size_t i = 0; i < halved_.size(); ++i) halved_[i] = Sample(i / 2);
  }

  // The row points at the new element. A deque leaves earlier elements in place as it grows, where
  // a vector could move them and leave rows already handed out dangling.
  PlaneRows<const Sample> In(uint8_t level) { return {&inputs_.emplace_back(ConvertSample<Sample>(level)), 0}; }
  ThreePlanes<const Sample> In(uint8_t a, uint8_t b, uint8_t c) { return {In(a), In(b), In(c)}; }
  PlaneRows<Sample> Out(size_t i) { return AsRow(&outputs_[i]); }
  ThreePlanes<Sample> Outs() { return {Out(0), Out(1), Out(2)}; }
  KernelArea<Sample> Area(uint8_t level) { return {In(level), Out(0), 1, 1}; }
  MaskedTones<Sample> Halving(double amount) {
    return {{{In(255), amount, weights_.data(), halved_.data()}, {In(0), 1, weights_.data(), halved_.data()}}};
  }

  // Outputs are scaled back to 8-bit levels, with about one level allowed for rounding. The
  // default argument reports the caller's line.
  void Expect(std::vector<double> levels, int line = __builtin_LINE()) {
    for (size_t i = 0; i < levels.size(); ++i) {
      EXPECT_NEAR(outputs_[i] * 255.0 / kFullScale<Sample>, levels[i], 1.01) << "line " << line;
    }
  }

  std::deque<Sample> inputs_;
  std::array<Sample, 3> outputs_{};
  std::array<Sample, kFullScale<Sample> + 1> identity_, halved_;
  std::array<uint8_t, 256> weights_;
};

using Depths = testing::Types<uint8_t, uint16_t>;
TYPED_TEST_SUITE(TonePixel, Depths);

TYPED_TEST(TonePixel, BlendsTones) {
  const auto *identity = this->identity_.data(), *halved = this->halved_.data();
  MaskedToneBlendRGB(this->In(200, 100, 50), this->Outs(), 1, 1, this->Halving(0), identity, 0);
  this->Expect({200, 100, 50});
  MaskedToneBlendRGB(this->In(200, 100, 80), this->Outs(), 1, 1, this->Halving(1), identity, 0);
  this->Expect({136, 36, 16});
  // The same fall by 64 as above, then distances from 64 shrink to two thirds: 136 - 64 = 72
  // becomes 48, hence 112.
  MaskedToneBlendRGB(this->In(200, 100, 80), this->Outs(), 1, 1, this->Halving(1), identity, -0.5);
  this->Expect({112, 45, 32});
  MaskedToneBlendGray(this->Area(254), this->Halving(1), halved, 2);
  this->Expect({15.5});

  // This kernel also reads its destination: the difference 100 - 60 = 40 is halved, which ends at
  // 80.
  this->outputs_[0] = ConvertSample<TypeParam>(uint8_t{60});
  MaskedDifferenceTone(this->Area(100), this->Halving(1));
  this->Expect({80});
  PullTowardNeutral(this->In(100, 227, 27), this->In(50), this->Out(0), this->Out(1), 1, 1, -0.5);
  this->Expect({194, 60.5});
}

TYPED_TEST(TonePixel, WeighsAndCounts) {
  for (const uint8_t sample : {100, 105, 110}) {
    // The samples lie 0, 5 and 10 from the centre with a reach of 10, so 127.5, 63.75 and 0 add up
    // in the zeroed output.
    RangeWeightAccumulate(100, 10, this->In(sample), this->In(50), this->In(100), this->Out(0), 1, 1);
  }
  this->Expect({191.5});
  TableWeightPlanes(this->Area(128), this->Out(1), this->weights_.data());
  this->Expect({64, 128});
  LuminanceMaximumMix(this->In(200, 0, 0), this->Out(0), 1, 1, 0.5);
  this->Expect({130});
  uint64_t counters[256]{};
  PlaneHistogram(this->In(255), 3, 1, counters);
  EXPECT_EQ(counters[255], 3u);

  int16_t difference = 0;
  // The difference is the second minus the first, here -140. Added to the 130 still in the output
  // it would go below zero, so it stops at 0.
  SignedDifference(this->In(170), this->In(30), AsRow(&difference), 1, 1);
  AddSignedDifference({&difference, 0}, this->Out(0), 1, 1);
  this->Expect({0});
  SignedDifference(this->In(0), this->In(255), AsRow(&difference), 1, 1);
  EXPECT_EQ(difference, sizeof(TypeParam) == 1 ? 255 : 32767);
}

TYPED_TEST(TonePixel, MapsRanges) {
  constexpr double kFull = kFullScale<TypeParam>;
  constexpr LevelRange kUpper{kFull / 2, kFull}, kAll{0, kFull};
  LinearRangeMap(this->Area(192), kUpper, kAll);
  this->Expect({128.5});
  LinearRangeMap(this->Area(192), {9, 9}, kUpper);
  this->Expect({192});
  // Darker than the range, and so black.
  LinearRangeMapRGB(this->In(10, 20, 30), this->Outs(), 1, 1, {kUpper, kUpper, kUpper}, kAll);
  this->Expect({0, 0, 0});
}

}  // namespace
}  // namespace FilterSuite
