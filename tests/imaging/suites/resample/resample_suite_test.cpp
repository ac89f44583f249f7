/*
 * Checks the resampling kernels, box reductions, coordinate maps and polygon scans on sources
 * small enough to trace. The kernel tests run at three sample depths with linear weights, so that
 * kernels with more taps must give the same values as the one with two. Other tests fill the
 * destination with a marker such as 7 or 9 beforehand, which tells a skipped pixel from one
 * written as 0. Places in the source that are far outside, infinite or not a number must not cause
 * a read beyond it.
 */
#include "imaging/suites/resample/resample_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <vector>

#include "imaging/suites/resample/resample_lines.h"
#include "imaging/suites/resample/resample_maps.h"

namespace {

using namespace ResampleSuite;
using testing::Each;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

// A straight line between the two middle taps.
std::vector<int16_t> LinearWeights(size_t taps) {
  std::vector<int16_t> weights(taps * Kernel::kPhases);
  for (size_t phase = 0; phase < Kernel::kPhases; ++phase) {
    // The two weights add up to 16384 at each phase, so a flat source passes unchanged. Phase 32
    // gives 12288 and 4096, a quarter of the way to the next sample.
    weights[phase * taps + taps / 2 - 1] = int16_t(16384 - 128 * phase);
    weights[phase * taps + taps / 2] = int16_t(128 * phase);
  }
  return weights;
}

template <class Sample>
class ResampleAtDepth : public testing::Test {};
using Depths = testing::Types<uint8_t, uint16_t, float>;
TYPED_TEST_SUITE(ResampleAtDepth, Depths);

TYPED_TEST(ResampleAtDepth, EveryKernelFormFollowsARamp) {
  using Sample = TypeParam;
  std::vector<Sample> ramp;
  for (int i = 0; i < 24; ++i) ramp.push_back(Sample(8 * i));
  // Starting eight samples into the ramp leaves room for the outer taps and for places before the
  // start. Sample i is 64 + 8 * i.
  const Sample* source = &ramp[8];
  const int32_t positions[] = {0, 0, 3}, offsets[] = {0, 1024}, scales[] = {2048, 256, 0};
  const uint8_t phases[] = {0, 64, 32};
  for (const int32_t taps : {2, 4, 6}) {
    const std::vector<int16_t> weights = LinearWeights(size_t(taps));
    const Kernel kernel{taps, weights};
    Sample across[3], down[3], row[3];
    KernelPassH(kernel, source, across, 1, 3, positions, phases, 0, 0);
    KernelPassV(kernel, source, down, 3, 1, positions, phases, sizeof(Sample), sizeof(Sample));
    // The last place is sample 3 at phase 32: 64 + 24 + 2 = 90.
    EXPECT_THAT(across, ElementsAre(64, 68, 90));
    EXPECT_THAT(down, ElementsAre(64, 68, 90));
    // Scale 2048 moves half a sample per pixel. With the last argument true the nearest sample is
    // taken instead, and the half at pixel 1 goes up to 72.
    ResampleRows(kernel, source, row, 1, 4, 3, offsets, scales, 0, 0, false);
    EXPECT_THAT(row, ElementsAre(64, 68, 72));
    ResampleRows(kernel, source, row, 1, 4, 3, offsets, scales, 0, 0, true);
    EXPECT_THAT(row, ElementsAre(64, 72, 72));
    // Scale 256 moves four samples per pixel, so pixel 2 would land on 8. It is held at 6, which
    // is 112. The two calls below end at -3, which is 40, even for a scale of 0, where no place
    // can be computed by dividing.
    ResampleRows(kernel, source, row, 1, 4, 3, offsets, scales + 1, 0, 0, false);
    EXPECT_THAT(row, ElementsAre(64, 96, 112));
    ResampleRows(kernel, source, row, 1, 4, 3, offsets + 1, scales + 1, 0, 0, false);
    EXPECT_THAT(row, Each(40));
    ResampleRows(kernel, source, row, 1, 4, 3, offsets, scales + 2, 0, 0, false);
    EXPECT_THAT(row, Each(40));
  }
}

TYPED_TEST(ResampleAtDepth, BoxesAndTablesTakeTheirSamples) {
  using Sample = TypeParam;
  const Sample source[] = {10, 20, 30, 40, 60};
  const int32_t counts[] = {1, 0, 4}, rows[] = {5, 5, 6}, columns[] = {9};
  Sample across[] = {7, 7, 7}, down[] = {7, 7, 7};
  // A count of 0 takes no samples and leaves its destination alone. The last box is 150 / 4 =
  // 37.5, which the integer depths round up to 38.
  BoxReduceH(source, across, 1, 3, counts, 0, 0);
  BoxReduceV(source, down, 3, 1, counts, sizeof(Sample), sizeof(Sample));
  EXPECT_THAT(across, ElementsAre(10, 7, Sample(sizeof(Sample) == 4 ? 37.5 : 38)));
  EXPECT_THAT(down, testing::ElementsAreArray(across));
  // The tables hold places in a larger picture whose source starts at row 5, column 8. Row 6 and
  // column 9 thus pick source[2 + 1], which is 40.
  NearestByTables(source, down, 3, 1, 5, 8, rows, columns, 2 * sizeof(Sample), sizeof(Sample));
  EXPECT_THAT(down, ElementsAre(20, 20, 40));
}

TEST(ResampleSuite, BytesHaveTheirOwnRounding) {
  const uint8_t source[] = {1, 1, 0, 1, 1, 1, 0, 0, 0};
  const int32_t three = 3, nine = 9, position = 0;
  uint8_t results[4];
  BoxReduceH(source, results, 1, 1, &three, 0, 0);
  BoxReduceV(source, results + 1, 1, 1, &three, 1, 0);
  BoxReduceH(source, results + 2, 1, 1, &nine, 0, 0);
  BlockAverage8(source, results + 3, 1, 1, 3, 1, 0, 0, 3, 3);
  // The reductions round differently. Two thirds becomes 1 across but 0 down, and five ninths
  // becomes 0 across but 1 in the block average, so none of them can stand in for another.
  EXPECT_THAT(results, ElementsAre(1, 0, 0, 1));

  // Through the table, with the installed kernel.
  const std::vector<int16_t> overshooting = {-16384, 32767};
  const uint8_t edges[] = {0, 200, 0}, phase = 0;
  const auto pass = reinterpret_cast<void (*)(const uint8_t*, uint8_t*, int32_t, int32_t, const int32_t*,
                                              const uint8_t*, ptrdiff_t, ptrdiff_t)>(Table()[5]);
  EXPECT_EQ(SetResampleKernel(2, overshooting.data()), 2);
  // Weights of about -1 and 2 overshoot both ways: 400 is cut to 255 and -200 to 0.
  pass(edges, results, 2, 1, &position, &phase, 1, 1);
  SetResampleKernel(0, nullptr);
  pass(edges, results + 2, 1, 1, &position, &phase, 0, 0);
  EXPECT_THAT(results, ElementsAre(255, 0, 200, 1));
}

TEST(ResampleSuite, ProjectsRows) {
  const uint8_t samples[] = {1, 2, 10, 20, 30, 3, 4};
  const std::vector<int16_t> weights = LinearWeights(2);
  const ProjectedRow rows[] = {{48, 0, 0, 2048 * 32}, {0, 32, 1024 * 32, 0}};
  uint8_t result[8];
  ProjectRows8({2, weights}, samples + 2, result, 2, 3, 4, rows, 0, 4, false);
  // The first row steps by 48 / 32 = 1.5 samples: 0, 1.5, 3 and 4.5, the last held at 4. In the
  // second the place is 2 / x, which gives 30, 20 and 17 for x from 1 to 3. At x = 0 it falls back
  // to the lowest place, two samples before the row.
  EXPECT_THAT(result, ElementsAre(10, 25, 3, 4, 1, 30, 20, 17));
}

TEST(ResampleMaps, SkipOrClampOutside) {
  const Bytes source = {0, 255, 90};
  // Makes 16.16 fixed point. A negative place goes through int32_t because converting a negative
  // double straight to an unsigned type is undefined.
  const auto at = [](double position) { return uint32_t(int32_t(position * 65536)); };
  const uint32_t nearest[] = {at(-1.5), at(-0.5) - 1, at(-0.5), at(-9)},
                 linear[] = {at(-1.5) + 128, at(0) + 128, at(9), at(-9)};
  Bytes row(4, 7);
  MapAxis8<Outside::kSkipped>(nearest, source.data(), row.data(), 1, 4, 0, 1, 0, 1, -2, 1, false);
  // The place at -9 is skipped and keeps its 7. When clamped, 9 takes the last sample, 90, and -9
  // the first, 0.
  EXPECT_THAT(row, ElementsAre(0, 0, 255, 7));
  MapAxis8<Outside::kClamped>(linear, source.data(), row.data(), 1, 4, 0, 1, 0, 1, -2, 1, true);
  EXPECT_THAT(row, ElementsAre(128, 90, 90, 0));

  const std::vector<uint16_t> pixels = {0, 9, 255, 9, 510, 9, 1020, 9};
  // Pairs of row and column. The first lies 0.2 down and 0.4 across: 0.8 * 102 + 0.2 * 714 is
  // about 224. The second is exactly the last pixel, and the third, one unit further down, is
  // already outside.
  const int64_t map[] = {0x3380, 0x6680, 0x10080, 0x10080, 0x10081, 0};
  std::vector<uint16_t> result(6, 7);
  MapPlanePixels(map, pixels.data(), result.data(), 1, 3, 2, 8, 4, 0, 4, 0, 2, 0, 2, true);
  EXPECT_THAT(result, ElementsAre(224, 9, 1020, 9, 7, 7));
}

TEST(ResampleLines, StayInsideTheSource) {
  const Bytes source = {1, 128, 255};
  std::vector<uint16_t> row(5, 7);
  SampleLine<uint8_t, uint16_t, true>(-0.5f, 0.5f, 1, 0, source.data(), row.data(), {1, 3}, 5, 3);
  // The places run from -0.5 to 3.5 in steps of 1. The first and last miss the three samples and
  // keep their 7, while the others are widened from bytes, where 255 becomes 32768.
  EXPECT_THAT(row, ElementsAre(7, 129, 16448, 32768, 7));

  // The step is rounded up, so that the last pixel falls off the source although its exact place is inside.
  const auto scan = [&](PolygonEdge left, PolygonEdge right) {
    Bytes span(201, 7);
    ScanPolygonClipped(SampleLine<uint8_t, uint8_t, false>, SampleLine<uint8_t, uint8_t, true>, source.data(),
                       span.data(), {1, 3}, right, left, 200, 1, 3, 0, 0);
    return span;
  };
  const Bytes span = scan({.x = 0.5f, .source_x = 0.001f}, {.x = 200.5f, .source_x = 2.99966f});
  EXPECT_THAT((std::array{span[0], span[100], span[199], span[200]}), ElementsAre(1, 128, 255, 7));
  // An edge that isn't a number draws nothing. Huge edges may draw, but just with the first
  // sample.
  EXPECT_THAT(scan({.x = NAN}, {.x = 9}), Each(7));
  EXPECT_THAT(scan({.x = -1e30f, .source_x = 1e30f}, {.x = 1e30f, .source_y = -INFINITY}), Each(testing::AnyOf(1, 7)));
}

TEST(ResampleLines, SpansTakeThePixelsWhoseCentresTheyCover) {
  Bytes rows(3 * 6, 0);
  FillPolygon<uint8_t>(7.2, -1.7, 3.1, -0.6, rows.data(), {10, 1, 13, 6}, 1, 2, 6, 11);
  // Rows 11 and 12 span 3.1 to 7.2 and 2.5 to 5.5. They cover columns 3 to 6 and 2 to 5, whose
  // centres lie within; the buffer starts at column 1. Row 10 is above the polygon.
  EXPECT_THAT(rows, ElementsAre(0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 0, 1, 1, 1, 1, 0));

  const float source[] = {1, 2};
  std::vector<float> mapped(6);
  ScanPolygon(SampleLine<float, float, false>, source, mapped.data(), {2, 1}, {0, 1, 0, 0, 0, 1}, {9, 0, 0, 0, 0, 1}, 2,
              2, 4, 12, 2);
  EXPECT_THAT(mapped, ElementsAre(1, 1, 1, 0, 2, 2));
}

TEST(ResampleSuite, StartsEachPieceOfALongLineAnew) {
  // The step rounds to 0 in fixed point, so only the four starts, 150 steps apart, move on.
  const Bytes source{1, 2};
  Bytes line(600);
  SampleLine<uint8_t, uint8_t, false>(0.998f, 0, 7e-6f, 0, source.data(), line.data(), {1, 2}, 600, 2);
  // The third piece starts at 0.998 + 300 * 7e-6 = 1.0001, the first start to reach the second
  // sample. The one before it is at 0.99905.
  EXPECT_THAT(Bytes(&line[0], &line[300]), Each(1));
  EXPECT_THAT(Bytes(line.begin() + 300, line.end()), Each(2));
}

TEST(ResampleSuite, PicksBitsByTables) {
  const uint8_t source[] = {0xFF, 0b0010'1000};
  const int32_t rows[] = {8}, columns[] = {10, 11, 12, 12};
  uint8_t bits = 0b1000'0001;
  NearestByTables1(source, &bits, 1, 4, 7, 10, 2, 1, rows, columns, 1, 1);
  // Row 8 of a source starting at row 7 is the second byte, and column 10 is its bit 2. The
  // columns pick 1, 0, 1 and 1, written from bit 1 on, with the bits around them kept.
  EXPECT_EQ(bits, 0b1101'1001);
}

TEST(ResampleSuite, MapsChannelsAlongAnAxisAndClampsInAPlane) {
  const std::vector<uint16_t> source{0, 1000, 2550, 3550};
  // The place is 5.2 in a source that starts at 5, so both channels go a fifth of the way: 510 and
  // 1510. The second place, 0, is outside and leaves its pixel.
  const int64_t along[] = {(5 << 16) + 128 + (51 << 8), 0};
  std::vector<uint16_t> pixels(4, 9);
  MapAxisPixels(along, source.data(), pixels.data(), 1, 2, 2, 0, 4, 0, 4, 5, 7, true);
  EXPECT_THAT(pixels, ElementsAre(510, 1510, 9, 9));

  // Row 0 is above the source and column 99 to the right of it, so clamping ends in the top right
  // corner, 2.
  const uint32_t outside[] = {0, 99 << 16};
  uint8_t sample = 0;
  MapPlane8<Outside::kClamped>(outside, Bytes{1, 2, 3, 4}.data(), &sample, 1, 1, 2, 1, 0, 1, 3, 5, 3, 5, true);
  EXPECT_EQ(sample, 2);
}

}  // namespace
