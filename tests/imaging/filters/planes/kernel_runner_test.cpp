/*
 * Runs whole filters over planes and compares the pixels with plain loops, constants or another
 * route to the same filter. The first tests cover the runner itself, with its edges, masks and
 * cancelling; the later ones cover blurs, scaling and the suite functions that are looked up by
 * code and slot number. Many calls pass one plane as both source and destination, so results carry
 * over and the order of calls within a test matters. Rectangles are given as top, left, bottom,
 * right.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <numeric>
#include <thread>

#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "foundation/text/four_char_code.h"
#include "imaging/filters/commands/motion_blur.h"
#include "imaging/filters/filter_support.h"
#include "imaging/filters/high_level_suite.h"
#include "imaging/filters/kernels/blurs/gaussian_weights.h"
#include "imaging/filters/planes/mask_merge.h"
#include "imaging/filters/planes/scale_for_filter.h"
#include "imaging/filters/register_filters.h"
#include "imaging/pixels/scaling/plane_rotation.h"
#include "imaging/suites/progress_steps.h"
#include "imaging/suites/suite_directory.h"
#include "tests/imaging/filters/sample_planes.h"

namespace {

using FilterSuite::KernelArea;
using Bytes = std::vector<uint8_t>;

// Each result needs the eight pixels around it, so callers must give the runner a reach of 1.
void AddNeighbours(KernelArea<uint8_t> piece, VPoint) {
  MapPatches(piece, [](const FilterSuite::Patch& patch) { return patch.Sum(); });
}

TEST(KernelRunner, EqualsAPlainLoop) {
  for (const VRect bounds : {VRect{-3, 2, 697, 7}, VRect{0, -9, 5, 2100}}) {
    for (const AreaEdge edge : {kRepeatEdge, AreaEdge{7}}) {
      const CountedBlockRef expected = MakePlane(bounds, [&](int32_t y, int32_t x) {
        int sum = 0;
        for (int i = 0; i < 9; ++i) {
          const VPoint place{y + i / 3 - 1, x + i % 3 - 1};
          VPoint inside = place;
          // Bottom and right are exclusive, so the last pixel that can be pinned to lies one less
          // in both directions.
          inside.Pin(bounds - VRect{0, 0, 1, 1});
          // A negative edge means repeating the nearest inside pixel; otherwise the edge is itself
          // the level found outside.
          sum += inside == place || edge < 0 ? Speckle(inside.v, inside.h) : edge;
        }
        return sum;
      });
      const CountedBlockRef plane = MakePlane(bounds, Speckle);
      // The plane is filtered in place, so a piece must still see its neighbours' old pixels even
      // if those have already been worked on.
      RunKernel({plane, edge}, plane, bounds, ReachOf(1), AddNeighbours);
      EXPECT_EQ(LevelsOf(plane), LevelsOf(expected));
    }
  }
}

TEST(KernelRunner, KeepsTheSourceAsFarAsTheMaskSays) {
  constexpr VRect kRow{0, 0, 1, 4};
  const CountedBlockRef source = MakeConstantPlane(10, kRow);
  // The mask reads 0, 128, 255 and stops one pixel short of the row. With 10 in the source and 90
  // as the result, 128 gives 10 + 80 * 128 / 255 = 50, and the pixel beyond the mask counts as
  // masked out.
  const CountedBlockRef mask = MakePlane({0, 0, 1, 3}, [](int, int x) { return std::min(x * 128, 255); });
  const Bytes expected{10, 50, 90, 10};

  const CountedBlockRef result = MakeZeroPlane(kRow);
  RunKernel(source, result, kRow, ReachOf(1), AddNeighbours, mask);
  EXPECT_EQ(LevelsOf(result), expected);

  FillPlane(*result, 0);
  FillThroughMask(source, result, kRow, mask, 90);
  EXPECT_EQ(LevelsOf(result), expected);

  PlaneArray sources, results;
  sources.Set(3, source);
  results.SetConstant(3, 90, kRow);
  // Channel 4 has no source to merge with, so it must keep its 90 in full.
  results.SetConstant(4, 90, kRow);
  MergeThroughMask(sources, results, mask, ToGRect(kRow));
  EXPECT_EQ(LevelsOf(results[3]), expected);
  EXPECT_EQ(FindPlaneConstant(*results[4], kRow), 90);
}

TEST(KernelRunner, HearsACancelDuringOneLongPiece) {
  struct Canceller : SListener {
    void ListenToMessage(MessageId message, void*) override {
      // Throwing waits until the kernel has begun, so the cancel falls inside the piece and not
      // before it. The flag is atomic, so the kernel may set it from another thread.
      if (message == LProgressScope::kProgressMessage && is_running) throw CancelException();
    }
    std::atomic<bool> is_running = false;
  } canceller;
  LProgressScope progress;
  progress.AddListener(&canceller);
  const VDProgressScope scope(&progress);
  const auto dawdle = [&](KernelArea<uint8_t>, VPoint) {
    canceller.is_running = true;
    for (int i = 0; i < 1000; ++i) {
      // This call has to leave the kernel once the cancel is known. Otherwise the loop sleeps for
      // about 5 seconds and reports a failure.
      EndPieceIfGivenUp();
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    ADD_FAILURE() << "ran to its end";
  };
  const CountedBlockRef plane = MakeZeroPlane({0, 0, 1, 1});
  EXPECT_THROW(RunKernel(plane, plane, {0, 0, 1, 1}, ReachOf(600), dawdle), CancelException);
}

TEST(BlurFilters, KeepWhiteWhite) {
  constexpr VRect kBounds{0, 0, 3, 3};
  const CountedBlockRef plane = MakeConstantPlane(255, kBounds);
  for (const double radius : {0.1, 2.0, 2.1, 87.5, 147.7, 250.0}) {
    // The radius is fixed point with 16 fraction bits, so 2.0 is passed as 131072. The plane is
    // reused for every radius, so a single lost level would remain and show up in the check. At
    // radius 0.1 the motion vectors below truncate to zero.
    GaussianBlurPlane(plane, plane, kBounds, {int32_t(radius * 65536)}, nullptr);
    for (const VPoint direction : {VPoint{0, 1}, {1, 0}, {-1, 2}, {2, 1}}) {
      RunMotionBlurPass(plane, plane, kBounds, {int32_t(direction.v * radius), int32_t(direction.h * radius)}, nullptr,
                        Interpolation::kLinear);
    }
    EXPECT_EQ(FindPlaneConstant(*plane, kBounds), 255) << radius;
  }
  // With radius 0 the blurred plane equals the source, and a difference of nothing is stored as
  // the middle level 128.
  HighPassPlane(plane, plane, kBounds, {0}, nullptr);
  EXPECT_EQ(FindPlaneConstant(*plane, kBounds), 128);
}

TEST(MotionBlur, FillsTheAreaAlsoBesideASmallerSource) {
  const CountedBlockRef source = MakeConstantPlane(255, {4, 4, 8, 8});
  // The source covers columns 4 to 7, so the second area, from column 9, does not touch it at all.
  // Both must still fill with white, which has to come from the source's edge pixels.
  for (const VRect area : {VRect{0, 0, 12, 12}, VRect{0, 9, 12, 12}}) {
    for (const VPoint vector : {VPoint{0, 6}, {6, 0}, {4, 6}, {6, -4}}) {
      const CountedBlockRef blurred = MakeZeroPlane(area);
      RunMotionBlurPass(source, blurred, area, vector, nullptr, Interpolation::kLinear);
      EXPECT_EQ(FindPlaneConstant(*blurred, area), 255) << vector.ToString();
    }
  }
}

TEST(MotionBlur, DrawsADotOutAlongItsVector) {
  constexpr VRect kBounds{-20, -20, 20, 20};
  for (const VPoint vector : {VPoint{0, 10}, {-10, 0}, {-8, 8}, {4, 10}, {10, 4}, {-10, 4}}) {
    const CountedBlockRef blurred = MakeZeroPlane(kBounds);
    RunMotionBlurPass(MakePlane(kBounds, WhiteDot), blurred, kBounds, vector, nullptr, Interpolation::kLinear);
    const Bytes levels = LevelsOf(blurred);
    EXPECT_NEAR(std::accumulate(levels.begin(), levels.end(), 0), 255, 12) << vector.ToString();
    // The streak is centred on the dot and reaches half the vector either way. So both halves are
    // lit, while the full vector and the point turned a quarter from the half are black.
    const VPoint half{vector.v / 2, vector.h / 2};
    EXPECT_GT(GetPlanePixel(*blurred, half), 10) << vector.ToString();
    EXPECT_GT(GetPlanePixel(*blurred, VPoint{} - half), 10) << vector.ToString();
    EXPECT_EQ(GetPlanePixel(*blurred, vector), 0) << vector.ToString();
    EXPECT_EQ(GetPlanePixel(*blurred, {half.h, -half.v}), 0) << vector.ToString();
  }
}

TEST(ScaleForFilter, SharpensOnlyAStrongReduction) {
  const CountedBlockRef source = MakePlane({0, 0, 4, 100}, Speckle);
  const auto scaled = [&](int32_t from, int32_t to, bool sharpens) {
    const CountedBlockRef result = MakeZeroPlane({0, 0, 4, to});
    ScalePlaneForFilter(*source, result, {{0, 0, 4, from}, {0, 0, 4, to}}, Interpolation::kLinear, sharpens,
                        std::nullopt);
    return LevelsOf(result);
  };
  // Going from 100 to 60 columns is strong enough for the flag to matter; 70 is not.
  EXPECT_NE(scaled(100, 60, true), scaled(100, 60, false));
  EXPECT_EQ(scaled(100, 70, true), scaled(100, 70, false));
  // A source rectangle one column wider than the plane ends in an exception.
  EXPECT_THROW(scaled(101, 60, true), CancelException);
}

TEST(FilterSupport, AlignsRowsAndPicksMattes) {
  int32_t alignment = 16;
  EXPECT_EQ(AlignRowBytes(100, 8, alignment), 112);
  // Three 16-bit samples take 6 bytes and round up to 8, not to the 16 used for the longer row.
  EXPECT_EQ(AlignRowBytes(3, 16, alignment), 8);
  EXPECT_EQ(GetLastByteIndex(2, 8, alignment), 19);
  for (const auto matte : {MaskCombination::kTowardZero, MaskCombination::kTowardFull, MaskCombination::kCut}) {
    const MatteProcs procs = PickMatteProcs(matte);
    uint16_t sample = 999;
    const uint16_t clear = 0;
    // Under a mask of 0 nothing of the 999 may remain, so scaling must give the matte's own fill
    // value.
    procs.scale16(&sample, &sample, &clear, 1, 1, 2, 2, 2);
    EXPECT_EQ(sample, procs.fill16);
  }
}

TEST(FilterSuites, AreFoundByTheirCodes) {
  // Registering comes first, since the lookups below dereference what they find.
  RegisterFilters();
  EXPECT_EQ(std::ranges::count(FindSuite(FourCC("filt"))->procedures, nullptr), 0);
  const SuiteTable table = FindSuite(FourCC("hilv"))->procedures;
  EXPECT_EQ(std::ranges::count(table, nullptr), 2);

  constexpr VRect kBounds{0, 0, 9, 9};
  const CountedBlockRef direct = MakePlane(kBounds, Speckle), indirect = MakePlane(kBounds, Speckle);
  UnsharpMaskPlane(direct, direct, kBounds, {3 << 16}, nullptr, 80, 4);
  // Table entries carry no type, so the cast must name the exact signature of the function in that
  // slot. Both planes go through the same filters in the same order, which makes them comparable
  // after each stage.
  EXPECT_EQ(reinterpret_cast<decltype(&HighLevelSuite::UnsharpMaskBuffer)>(table[8])(indirect, indirect, nullptr,
                                                                                     kBounds, {3 << 16}, 80, 4),
            0);
  EXPECT_EQ(LevelsOf(indirect), LevelsOf(direct));
  GaussianBlurPlane(direct, direct, kBounds, {1 << 16}, nullptr);
  HighPassPlane(direct, direct, kBounds, {2 << 16}, nullptr);
  using Blur = decltype(&HighLevelSuite::GaussianBlurBuffer);
  EXPECT_EQ(reinterpret_cast<Blur>(table[6])(indirect, indirect, nullptr, kBounds, {1 << 16}), 0);
  EXPECT_EQ(reinterpret_cast<Blur>(table[7])(indirect, indirect, nullptr, kBounds, {2 << 16}), 0);
  EXPECT_EQ(LevelsOf(indirect), LevelsOf(direct));
}

TEST(FilterSuites, DescribeAPlaneOrItsAbsence) {
  const CountedBlockRef plane = MakeZeroPlane({2, 3, 9, 9});
  for (const CountedBlockRef* buffer : {&plane, static_cast<const CountedBlockRef*>(nullptr)}) {
    VRect bounds;
    VPoint origin;
    // Both start at -1, whose product is 1, so leaving them unset would fail for the absent
    // buffer.
    int32_t width = -1, rows = -1;
    HighLevelSuite::GetBufferBounds(buffer, bounds);
    HighLevelSuite::GetBufferGeometry(buffer, origin, width, rows);
    EXPECT_EQ(bounds, (buffer ? VRect{2, 3, 9, 9} : VRect{}));
    EXPECT_EQ(origin, bounds.TopLeft());
    EXPECT_EQ(width * rows > 0, buffer != nullptr);
  }
}

TEST(FilterSuites, WeighWithAClientsWeights) {
  FilterSuite::FilterContext context;
  const uint32_t weights[] = {0, 128, 128};
  SetSeparableWeights(context, weights, 1);
  const Bench<uint8_t> bench(1, 2, 1, WhiteDot);
  // The dot is at column 0. Its own weight, 128 of 256, gives 128; column 1 sees it through the
  // left weight, which is 0.
  HorizontalWeightedPass(bench.area, context);
  EXPECT_EQ(bench.Results(), (Bytes{128, 0}));
  EXPECT_ANY_THROW(SetSeparableWeights(context, weights, 51));
}

TEST(FilterSuites, MovePixelsAndAnswerInCodes) {
  using namespace HighLevelSuite;
  constexpr VRect kRow{0, 0, 1, 2};
  const CountedBlockRef plane = MakeZeroPlane(kRow), turned = MakeZeroPlane({0, 0, 2, 1}),
                        wide = MakeZeroPlane({0, 0, 1, 4});
  Bytes bytes{3, 4, 5};
  const ClientPixels pixels{bytes.data(), {0, 0, 1, 3}, 3, 1};
  EXPECT_EQ(WritePixelsToBuffer(pixels, &plane, false, false), 0);
  const auto brighten_first = [](const VRect*, uint8_t* tile, ptrdiff_t, void* code) {
    tile[0] += 10;
    return *static_cast<int16_t*>(code);
  };
  // The callback's code is passed on for 0, -128 and -108, while 5 turns into -1. Only the first
  // call has its last argument true, and only its change reaches the plane: the first pixel ends
  // at 13, not 43.
  for (auto [code, answer] : {std::pair<int16_t, int16_t>{0, 0}, {-128, -128}, {-108, -108}, {5, -1}}) {
    EXPECT_EQ(ForEachBufferTile(&plane, kRow, brighten_first, &code, code == 0), answer);
  }
  // The client's row is one pixel wider than the plane, and that pixel takes the fill level 9.
  // Without a plane the whole row is filled.
  EXPECT_EQ(ReadPixelsFromBuffer(pixels, &plane, 9, false, false), 0);
  EXPECT_EQ(bytes, (Bytes{13, 4, 9}));
  EXPECT_EQ(ReadPixelsFromBuffer(pixels, nullptr, 1, false, false), 0);
  EXPECT_EQ(bytes, (Bytes{1, 1, 1}));

  EXPECT_EQ(
      ResampleBuffer(plane, wide, kRow, {0, 0, 1, 4}, FloatRect::From(VRect{0, 0, 1, 4}), Interpolation::kNearest), 0);
  EXPECT_EQ(LevelsOf(wide), (Bytes{13, 13, 4, 4}));
  EXPECT_EQ(TransformBuffer(plane, turned, kQuarterTurn, Interpolation::kLinear, 0), 0);
  EXPECT_EQ(LevelsOf(turned), (Bytes{13, 4}));
}

}  // namespace
