/*
 * Feeds the filter kernels small planes and compares their output with worked numbers, plain
 * reference loops or each other. A `Bench` holds a source with a margin and a destination; a
 * kernel found by `FindKernel` or called directly runs on its `area`, with parameters from a
 * `FilterContext`. The byte kernels are pinned to exact results first, and the 16-bit and float
 * kernels are then held close to them. Kernels overwrite the destination, so a result has to be
 * checked before the next kernel runs on the same bench.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "imaging/filters/kernels/blurs/box_passes.h"
#include "imaging/filters/kernels/blurs/gaussian_weights.h"
#include "imaging/filters/kernels/blurs/intensity_blur.h"
#include "imaging/filters/kernels/blurs/mosaic.h"
#include "imaging/filters/kernels/blurs/smooth_kernels.h"
#include "imaging/filters/kernels/kernel_kinds.h"
#include "imaging/filters/kernels/neighbours/convolution_kernel.h"
#include "imaging/filters/kernels/neighbours/edge_kernels.h"
#include "imaging/filters/kernels/neighbours/neighbour_codes.h"
#include "imaging/filters/kernels/neighbours/rank_kernels.h"
#include "imaging/filters/kernels/neighbours/shaped_convolution.h"
#include "imaging/filters/kernels/noise_pattern.h"
#include "imaging/filters/kernels/tones/contrast_kernels.h"
#include "imaging/suites/noise/random_seed.h"
#include "tests/imaging/filters/sample_planes.h"

namespace FilterSuite {
namespace {

using enum KernelKind;
using Bytes = std::vector<uint8_t>;

// A context with which every kind has something to do, within a reach of 10.
struct FullContext : FilterContext {
  FullContext() {
    std::iota(identity.begin(), identity.end(), 0);
    // A straight line: entry i holds 8i, up to 4096 × 8 = 32768.
    for (size_t i = 0; i < curve.size(); ++i) curve[i] = uint16_t(i * 8);
    // The weights 8, 9, 10, 11 and 12 add up to 50, the divisor given to `kernel`, so flat areas
    // keep their level.
    for (int16_t i = -2; i <= 2; ++i) kernel.AddTap(i, int16_t(-i), int16_t(10 + i));
    mapping = identity.data();
    mapping16 = curve.data();
    taps = &kernel;
    shape = &disc;
    intensity = &weights8;
    radius = 2;
    // Radii are passed in 16.16 fixed point, so `1 << 16` is 1 and `3 << 16` below is 3.
    weights = MakeGaussianWeights(1 << 16);
    MakeBoxPasses(*this, 3 << 16, false);
    unsharp = {50, 2};
    motion = {3, -4};
    pattern = silence.data();
    row_offsets = starts.data();
  }

  static constexpr uint8_t kDisc[] = {0, 9, 0, 9, 30, 9, 0, 9, 9};
  std::array<uint8_t, 256> identity;
  std::array<uint16_t, 4097> curve;
  TConvolutionKernel kernel{50, 0};
  ShapedKernel disc{{kDisc, 3}, 3, 3};
  IntensityWeights weights8{40}, weights16{40, true};
  std::array<float, 16> silence{};
  std::array<uint16_t, 16> starts{};
};

TEST(NeighbourhoodKernels, AnswerOneWhitePixel) {
  // Blur gives the centre 4/8 and a side 1/8 of 255, rounded to 128 and 32. Weighted blur works in
  // two passes with weights 96 and 60 of 256: the centre goes 255 to 96 to 36, a side 96 to 23,
  // and a corner 60 to 14.
  const struct {
    KernelKind kind;
    Bytes centre_side_corner;
  } cases[] = {{kBlur, {128, 32, 0}},       {kBlurMore, {36, 36, 18}},   {kSharpen, {255, 0, 0}},
               {kFindEdges, {0, 255, 255}}, {kMedian3x3, {0, 0, 0}},     {kWeightedBlur, {36, 23, 14}},
               {kDespeckle, {36, 0, 0}},    {kSharpenEdges, {255, 0, 0}}};
  for (const auto& [kind, expected] : cases) {
    const Bench<uint8_t> bench(2, 2, 10, WhiteDot);
    FindKernel<uint8_t>(kind)(bench.area, FullContext());
    EXPECT_EQ((Bytes{bench.Out(0, 0), bench.Out(0, 1), bench.Out(1, 1)}), expected) << int(kind);
  }
}

TEST(NeighbourhoodKernels, GiveTheirExactNumbers) {
  const auto centre_after = [](auto level, auto kernel) {
    const Bench<uint8_t> bench(1, 1, 2, level);
    kernel(bench.area);
    return bench.Out(0, 0);
  };
  const auto find_edges = [](auto area) { EdgeMagnitudeKernel(area, FullContext()); };
  // 5 / 9 is 0.56, so this mean cuts off and doesn't round.
  EXPECT_EQ(centre_after([](int y, int x) { return WhiteDot(y, x) ? 5 : 0; }, Mean3x3Kernel), 0);
  EXPECT_EQ(centre_after(Flat(255), Mean3x3Kernel), 255);
  EXPECT_EQ(centre_after([](int y, int x) { return (y + x) & 1 ? 255 : 0; }, LocalDeviationKernel), 248);
  // A lone corner of 100 adds 100 to both gradients, and √(100² + 100²) is 141.4.
  EXPECT_EQ(centre_after([](int y, int x) { return y == 1 && x == 1 ? 100 : 0; }, find_edges), 141);
  // Codes number the 3 × 3 window row by row from 0, so 4 is the centre, which wins when all are
  // equal.
  EXPECT_EQ(centre_after(Flat(9), MinNeighbourCodeKernel), 4);
  // Two neighbours tie at 0: the right side, code 5, and the top left corner, code 0. The side is
  // preferred.
  EXPECT_EQ(centre_after([](int y, int x) { return (y == 0 && x == 1) || (y == -1 && x == -1) ? 0 : 9; },
                         MinNeighbourCodeKernel),
            5);
  // A facet takes its level from the calm side of an edge.
  EXPECT_EQ(centre_after([](int, int x) { return x > 0 ? 200 : 10; }, FacetKernel), 10);
  const uint8_t column[] = {7, 9, 3};
  // The pointer is to the middle sample. The sorted levels are packed with the smallest in the
  // highest byte.
  EXPECT_EQ(SortThreeColumn(column + 1, 1), 0x030709u);
  EXPECT_EQ(FindWeightShift(5), 20);
}

TEST(NeighbourhoodKernels, TakeTheirParametersAsWordsToo) {
  const std::array<int16_t, 16> noise{9, -9, 50, 0, 7, -60};
  // Code 4, the centre itself, is left out, so each listed code moves a sample.
  const std::array<uint8_t, 16> codes{0, 1, 2, 3, 5, 6, 7, 8};
  FullContext full;
  full.area = {0, 0, 6, 6};
  full.cell = {3, 2};
  const auto at = [](const auto& object) { return intptr_t(&object); };
  // The same parameters as in `full`, but as plain integers, with pointers cast to `intptr_t`. A
  // value changed in `FullContext` must be changed here too.
  const struct {
    KernelKind kind;
    intptr_t first, second = 0, third = 0;
  } cases[] = {{kFindEdges, at(full.identity), at(full.curve)},
               {kDespeckle, at(full.identity), at(full.curve)},
               {kSharpenEdges, at(full.identity), at(full.curve)},
               {kConvolution, at(full.kernel)},
               {kShapedConvolution, 0, 0, at(full.disc)},
               {kAddNoise, at(noise), at(full.starts), at(full.area)},
               {kDiffuse, at(codes), at(full.starts), at(full.area)},
               {kHorizontalRun, 3, -4},
               {kVerticalRun, 3, -4},
               {kMosaic, 3, 2, at(full.area)},
               {kMedian, 2}};
  for (const auto& [kind, first, second, third] : cases) {
    const Bench<uint8_t> by_fields(6, 6, 10, Speckle), by_words(6, 6, 10, Speckle);
    // The pattern is untyped: noise reads it as 16-bit amounts and diffuse as byte codes, so it
    // must be switched with the kind.
    full.pattern = kind == kAddNoise ? static_cast<const void*>(&noise) : &codes;
    FindKernel<uint8_t>(kind)(by_fields.area, full);
    FilterContext context;
    // `context` starts from its defaults, so a parameter that isn't carried over by the words
    // shows as a difference.
    SetKernelParameters(context, kind, first, second, third);
    FindKernel<uint8_t>(kind)(by_words.area, context);
    EXPECT_EQ(by_words.Results(), by_fields.Results()) << int(kind);
  }
}

TEST(NeighbourhoodKernels, TraceOneSideOfAStep) {
  // The step lies between columns 1 and 2. The first setting marks column 2, on its bright side,
  // and the second marks column 1, on its dark side.
  const Bench<uint8_t> bench(1, 4, 1, [](int, int x) { return x < 2 ? 0 : 255; });
  FullContext context;
  SetKernelParameters(context, kTraceContour, 128, -1, intptr_t(context.mapping));
  TraceContourKernel(bench.area, context);
  EXPECT_EQ(bench.Results(), (Bytes{0, 0, 255, 0}));
  SetKernelParameters(context, kTraceContour, 0, 128, intptr_t(context.mapping));
  TraceContourKernel(bench.area, context);
  EXPECT_EQ(bench.Results(), (Bytes{0, 255, 0, 0}));
}

template <class Sample>
void ExpectRanksOfSortedWindow(int32_t radius) {
  const Bench<Sample> bench(2, 9, radius, Speckle);
  FilterContext context;
  context.radius = radius;
  std::vector<std::vector<Sample>> results;
  // Runs minimum, median and maximum in turn: `takes_maximum` is set after the first run, so the
  // same kind gives the other extreme when it comes round again.
  for (const KernelKind kind : {kMinOrMax, radius == 1 ? kMedian3x3 : kMedian, kMinOrMax}) {
    FindKernel<Sample>(kind)(bench.area, context);
    results.push_back(bench.Results());
    context.takes_maximum = true;
  }
  for (int32_t i = 0; i < 18; ++i) {
    std::vector<Sample> window;
    ForSamples(
        2 * radius + 1, 2 * radius + 1, [&](Sample sample) { window.push_back(sample); },
        Moved(bench.area.source, i / 9 - radius, i % 9 - radius));
    // The window has an odd number of samples, (2 × radius + 1)², so its middle element is the
    // exact median.
    std::nth_element(window.begin(), window.begin() + std::ssize(window) / 2, window.end());
    EXPECT_EQ((std::array{results[0][i], results[1][i], results[2][i]}),
              (std::array{std::ranges::min(window), window[window.size() / 2], std::ranges::max(window)}))
        << radius;
  }
}

TEST(RankKernels, EqualASortOfTheWindow) {
  // Radius 0 is a window of one sample. Radius 130 has 261 × 261 = 68,121, more than a 16-bit
  // count can hold.
  for (const int32_t radius : {0, 1, 3, 130}) {
    ExpectRanksOfSortedWindow<uint8_t>(radius);
    ExpectRanksOfSortedWindow<uint16_t>(radius);
  }
}

TEST(RankKernels, AlternateToAnOctagon) {
  const Bench<uint8_t> bench(4, 4, 3, WhiteDot);
  FilterContext context;
  SetKernelParameters(context, kMinOrMax, true, true, 3);
  RepeatedMinMaxKernel(bench.area, context);
  // Three steps from the dot at (0, 0) that alternate squares and crosses reach the whole 4 × 4
  // quarter except its corner: two squares get to (2, 2), and a cross adds one along a single
  // axis, so (3, 2) is reached but not (3, 3).
  EXPECT_EQ(std::ranges::count(bench.Results(), 255), 15);
  EXPECT_EQ(bench.Out(3, 3), 0);
  EXPECT_EQ(GetKernelNeeds(context, kMinOrMax), (KernelNeeds{false, true, true, 2}));
}

TEST(BlurPlans, HaveTheirWeightsAndBoxes) {
  using Weights = std::vector<uint16_t>;
  // The weights add up to 256 in each list, for example 55 + 146 + 55, so a blur neither brightens
  // nor darkens.
  EXPECT_EQ(MakeGaussianWeights(0), Weights{256});
  EXPECT_EQ(MakeGaussianWeights(1 << 15), (Weights{55, 146, 55}));
  EXPECT_EQ(MakeGaussianWeights(1 << 16), (Weights{2, 18, 60, 96, 60, 18, 2}));
  EXPECT_EQ(MakeGaussianWeights(2 << 16), (Weights{2, 7, 17, 30, 43, 58, 43, 30, 17, 7, 2}));
  EXPECT_EQ(MakeGaussianWeights(10 << 16).size(), 43u);

  // A box of radius r has variance r(r + 1) / 3, and variances of successive passes add up. For
  // radius 10 that is 24 + 4 × 18.67 + 2 × 0.67 = 100, the square of 10; for radius 3 both lists
  // give 8.67, close to 9.
  const struct {
    int32_t radius;
    bool three_passes;
    std::vector<int32_t> radii;
  } cases[] = {
      {1, false, {1}}, {3, false, {2, 2, 2, 2, 1}}, {3, true, {3, 2, 2, 1}}, {10, false, {8, 7, 7, 7, 7, 1, 1}}};
  FilterContext context;
  for (const auto& [radius, three_passes, radii] : cases) {
    MakeBoxPasses(context, radius << 16, three_passes);
    EXPECT_EQ(context.box_radii, radii);
  }
  EXPECT_EQ(MakeBoxPasses(context, 250 << 16, false), 1490);
}

TEST(BoxKernels, EqualThePlainMean) {
  const Bench<uint16_t> bench(5, 6, 4, Speckle);
  const auto expect_mean_of = [&](const VRect& window) {
    for (int32_t i = 0; i < 30; ++i) {
      // Starting from half the area makes the division round to nearest.
      int64_t sum = window.Area() / 2;
      ForSamples(
          window.Height(), window.Width(), [&](uint16_t sample) { sum += sample; },
          Moved(bench.area.source, i / 6 + window.top, i % 6 + window.left));
      EXPECT_EQ(bench.Out(i / 6, i % 6), sum / window.Area()) << window.ToString();
    }
  };
  FilterContext context;
  SetSingleBoxPass(context, 2);
  context.motion = {3, -4};
  // Each line checks its kernel before the next one overwrites the output. Windows are top, left,
  // bottom, right with the ends excluded, so this one is 7 × 7.
  BoxBlurKernel(bench.area, 3), expect_mean_of({-3, -3, 4, 4});
  BoxSequenceKernel(bench.area, context), expect_mean_of({-2, -2, 3, 3});
  HorizontalBoxSequence(bench.area, context), expect_mean_of({0, -2, 1, 3});
  VerticalBoxSequence(bench.area, context), expect_mean_of({-2, 0, 3, 1});
  HorizontalRunKernel(bench.area, context), expect_mean_of({0, -2, 1, 3});
  VerticalRunKernel(bench.area, context), expect_mean_of({-1, 0, 3, 1});
}

TEST(BoxKernels, FollowEachOther) {
  FilterContext context;
  // The 0 must act as no pass at all. The others add up to 6, the margin of the bench.
  context.box_radii = {3, 2, 0, 1};
  const Bench<uint8_t> bench(20, 6, 6, Speckle);
  BoxSequenceKernel(bench.area, context);

  // Each intermediate plane has a margin for the passes still to come: 2 + 1 = 3 after the first,
  // 1 after the second. The passes are grown by as much, so that the next one reads only blurred
  // samples.
  ScratchPlane<uint8_t> first(20, 6, 3), second(20, 6, 1);
  BoxBlurKernel(Grown<uint8_t>({bench.area.source, first.Rows(), 20, 6}, 3), 3);
  BoxBlurKernel(Grown<uint8_t>({first.Source(), second.Rows(), 20, 6}, 1), 2);
  Bytes expected(20 * 6);
  BoxBlurKernel<uint8_t>({second.Source(), {expected.data(), 6}, 20, 6}, 1);
  EXPECT_EQ(bench.Results(), expected);
}

TEST(MosaicKernels, AverageCutCellsByThemselves) {
  // The samples are 0, 1, 4, 9, 16. Cells of 3 give 5 / 3, rounded to 2, and the cut cell averages
  // just its two samples: 25 / 2 rounds to 13.
  const Bench<uint8_t> bench(1, 5, 0, [](int, int x) { return x * x; });
  SquareCellsKernel(bench.area, 3);
  EXPECT_EQ(bench.Results(), (Bytes{2, 2, 2, 13, 13}));
  // Two cells of two columns cover only four samples: 0.5 rounds to 1 and 6.5 to 7. The fifth
  // keeps 13 from the run before.
  BlockAverageKernel(bench.area.source, bench.area.destination, {1, 2}, {1, 2});
  EXPECT_EQ(bench.Results(), (Bytes{1, 1, 7, 7, 13}));
}

TEST(ContrastKernels, PushAwayFromTheBlur) {
  FilterContext context;
  // Source and blur differ by 10. The threshold is taken off that difference, so 5 leaves 5 and 10
  // leaves nothing, and the rest is scaled by the amount in percent and added to 100.
  for (const auto& [amount, threshold, expected] :
       {std::array{100, 0, 110}, {100, 5, 105}, {100, 10, 100}, {0, 0, 100}, {65535, 0, 255}}) {
    SetKernelParameters(context, kUnsharpParameters, 0, amount, threshold);
    // The kernel writes its result over the blur, so both samples are set afresh for each case.
    uint8_t source = 100, blur = 90;
    UnsharpKernel<uint8_t>({{&source, 0}, {&blur, 0}, 1, 1}, context);
    EXPECT_EQ(blur, expected);
  }
  const uint16_t white = kFull16, black = 0;
  uint16_t target = 5;
  // `context` still holds the amount 65535 from the last case, so the sum lies far above white and
  // must be limited.
  UnsharpApplyKernel(AsRow(&white), AsRow(&black), AsRow(&target), 1, 1, context);
  EXPECT_EQ(target, kFull16);

  const uint8_t ramp[] = {0, 10, 30, 70};
  Bytes result(4);
  EnvelopeContrastKernel(AsRow(ramp), AsRow(ramp), AsRow(result.data()), 1, 4, 2);
  EXPECT_EQ(result, (Bytes{0, 10, 20, 0}));
  // Takes the difference between the ramp and the previous result, adds −5 and stops at 0: 30 − 20
  // − 5 = 5 and 70 − 0 − 5 = 65.
  OffsetDifferenceKernel({AsRow(ramp), AsRow(result.data()), 1, 4}, -5);
  EXPECT_EQ(result, (Bytes{0, 0, 5, 65}));
}

TEST(ConvolutionKernel, KeepsWhiteAtLargeScales) {
  // 25 equal taps with their sum as divisor must return 255 exactly. With 399 the divisor is 9975,
  // which still fits `int16_t`.
  for (const int16_t weight : {12, 399}) {
    TConvolutionKernel kernel(int16_t(25 * weight), 0);
    for (int i = 0; i < 25; ++i) kernel.AddTap(int16_t(i / 5 - 2), int16_t(i % 5 - 2), weight);
    FilterContext context;
    context.taps = &kernel;
    const Bench<uint8_t> bench(1, 1, 2, Flat(255));
    TapListConvolution(bench.area, context);
    EXPECT_EQ(bench.Out(0, 0), 255);
  }
}

TEST(ShapedKernel, EqualsThePlainSum) {
  // Weights are 0, 100 or 200, and the matrix has an even height to fix which row counts as its
  // middle.
  const Bench<uint8_t> matrix(4, 5, 0, [](int y, int x) { return Speckle(y + 9, x) % 3 * 100; }),
      bench(2, 600, 2, Speckle);
  const ShapedKernel shape(matrix.area.source, 4, 5), empty(matrix.area.source, 0, 0);
  FilterContext context;
  context.shape = &shape;
  ShapedKernelConvolution(bench.area, context);
  for (int32_t x = 0; x < 600; ++x) {
    int64_t sum = shape.total / 2;
    // The window starts two rows up and two columns left, so the four rows run from −2 to 1 around
    // the sample.
    for (int i = 0; i < 20; ++i) sum += matrix.In(i / 5, i % 5) * bench.In(1 + i / 5 - 2, x + i % 5 - 2);
    ASSERT_EQ(bench.Out(1, x), sum / shape.total) << x;
  }
  // A shape without rows or columns has no total to divide by, and the source must come through
  // unchanged.
  context.shape = &empty;
  ShapedKernelConvolution(bench.area, context);
  EXPECT_EQ(bench.Out(1, 7), bench.In(1, 7));
}

TEST(IntensityBlur, SmoothsBesideAHighStep) {
  // The left side alternates between 20 and 30, which lie within the threshold of 40 and are
  // smoothed towards each other. The step to 220 is far beyond it, so neither side leaks into the
  // other.
  const Bench<uint8_t> bench(1, 4, 2, [](int, int x) { return x < 2 ? 20 + (x & 1) * 10 : 220; });
  IntensityWeightedBlur(bench.area, FullContext());
  EXPECT_EQ(bench.Results(), (Bytes{24, 26, 220, 220}));

  // The histogram of large windows.
  const Bench<uint16_t> deep(1, 2, 50, [](int, int x) { return x < 1 ? 0 : 255; });
  FullContext context;
  SetKernelParameters(context, kIntensityBlur, 50, 40, intptr_t(&context.weights16));
  IntensityWeightedBlur(deep.area, context);
  EXPECT_EQ(deep.Results(), (std::vector<uint16_t>{0, kFull16}));
}

template <class Sample>
void ExpectNearBytes(KernelKind kind, const std::vector<uint8_t>& bytes, auto level) {
  const auto kernel = FindKernel<Sample>(kind);
  // Not every kind exists for every sample type; those without a kernel are skipped.
  if (!kernel) return;
  FullContext context;
  if (kind == kMedian3x3) context.radius = 1;
  context.intensity = &context.weights16;
  const Bench<Sample> bench(6, 6, 10, level);
  kernel(bench.area, context);
  for (size_t i = 0; i < bytes.size(); ++i) {
    // Scales back to byte levels before comparing. The tolerance of 1.6 levels allows for the
    // bytes' own rounding.
    ASSERT_NEAR(bench.Results()[i] * 255.0 / kFullScale<Sample>, bytes[i], 1.6) << int(kind) << " " << sizeof(Sample);
  }
}

TEST(DeepKernels, AgreeWithTheirTwins) {
  const auto level = [](int y, int x) { return 100 + Speckle(y, x) / 8; };
  // Walks the enumeration by number, so a kind added after `kIntensityBlur` isn't covered. A kind
  // with a 16-bit kernel must also have a byte kernel, which is called unchecked.
  for (int number = 1; number <= int(kIntensityBlur); ++number) {
    const auto kind = KernelKind(number);
    if (!FindKernel<uint16_t>(kind)) continue;
    const Bench<uint8_t> bench(6, 6, 10, level);
    FindKernel<uint8_t>(kind)(bench.area, FullContext());
    ExpectNearBytes<uint16_t>(kind, bench.Results(), level);
    ExpectNearBytes<float>(kind, bench.Results(), level);
  }
}

TEST(DeepKernels, TakeSamplesBeyondFullScale) {
  for (const KernelKind kind : {kFindEdges, kMedian, kIntensityBlur}) {
    Bench<uint16_t> bench(1, 2, 2, Flat(0));
    // Fills columns 1 to 3, margin rows included, with 65535, so the output at column 1 must be
    // limited to full scale.
    ForSamples(
        5, 3, [](uint16_t& sample) { sample = 65535; }, Moved(bench.input.Rows(), -2, 1));
    FindKernel<uint16_t>(kind)(bench.area, FullContext());
    EXPECT_EQ(bench.Out(0, 1), kFull16) << int(kind);
  }
}

TEST(NoiseKernels, DrawWhatTheyPromise) {
  SetRandomSeed(0);
  EXPECT_EQ(NextNoiseRandom(), 11193462u);

  std::vector<int16_t> values(20000);
  std::vector<float> floats(values.size());
  const auto count = int32_t(values.size());
  // The root of the mean square about 0, not about the mean, so noise that drifts to one side
  // fails as well.
  const auto deviation = [=](const auto& all) {
    return std::sqrt(std::inner_product(all.begin(), all.end(), all.begin(), 0.0) / count);
  };
  // Uniform noise between −100 and 100 deviates by 100 / √3, about 57.7.
  const double uniform = 100 / std::sqrt(3.0), gaussian = 100;
  UniformNoiseKernel(values.data(), count, 100);
  EXPECT_NEAR(deviation(values), uniform, 2);
  GaussianNoiseKernel(values.data(), count, 100);
  EXPECT_NEAR(deviation(values), gaussian, 3);
  NoiseValuesKernel(values.data(), count, 100, NoiseDistribution::kUniform);
  EXPECT_EQ(std::ranges::minmax(values).min, -100);
  FloatNoiseValuesKernel(floats.data(), count, 100, NoiseDistribution::kUniform);
  EXPECT_NEAR(deviation(floats), uniform, 2);
  FloatNoiseValuesKernel(floats.data(), count, 100, NoiseDistribution::kGaussian);
  // The float kernel's Gaussian noise is twice as wide as the 16-bit kernel's for the same amount.
  EXPECT_NEAR(deviation(floats), 2 * gaussian, 6);

  // Starts out full of code 4, the centre. None may remain, which shows that every entry is
  // written and that the centre is never drawn.
  Bytes codes(70001, 4);
  RandomCodeKernel(codes.data(), int32_t(codes.size()));
  EXPECT_EQ(std::ranges::count(codes, 4), 0);

  uint16_t offsets[50];
  RandomRowOffsetsKernel(offsets, 50, 127, 32);
  for (int i = 1; i < 50; ++i) EXPECT_GE(std::abs(offsets[i] - offsets[i - 1]), 32);
  // Offsets limited to 31 can't lie 32 apart, so the request is refused, even for a single row.
  EXPECT_ANY_THROW(RandomRowOffsetsKernel(offsets, 1, 31, 32));
}

}  // namespace
}  // namespace FilterSuite
