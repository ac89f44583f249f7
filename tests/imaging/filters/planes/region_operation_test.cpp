/*
 * Tests the kernels that repair or smooth a masked region, first singly and then through the
 * operations that run them from a record. Planes are turned into 32-bit accumulators, relaxed
 * there over many passes and turned back into samples for comparison. The usual scene is a 24 by
 * 24 plane with a 4 by 4 hole, with surroundings chosen so that the right filling is known
 * beforehand. Requests that cannot be carried out must throw.
 */
#include "imaging/filters/planes/region_operation.h"

#include <gtest/gtest.h>

#include "imaging/filters/kernels/regions/float_diffusion.h"
#include "imaging/filters/kernels/regions/region_routines.h"
#include "imaging/filters/kernels/regions/relaxation.h"
#include "tests/imaging/filters/sample_planes.h"

namespace FilterSuite {
namespace {

bool IsInHole(int32_t y, int32_t x) { return y >= 10 && y < 14 && x >= 10 && x < 14; }
int Ramp(int32_t y, int32_t x) { return 20 + 2 * y + 4 * x; }
int Hole(int32_t y, int32_t x) { return IsInHole(y, x) ? 255 : 0; }
constexpr VRect kBounds{0, 0, 24, 24};

// 24 by 24 pixels as an accumulator.
struct Accumulated {
  explicit Accumulated(auto level) : bench(24, 24, 0, level) {
    AccumulatorFromPlaneKernel(bench.area.source, values.Rows(), 24, 24, false);
  }

  int Get(int32_t y, int32_t x) {
    // The whole accumulator is converted into the bench's output before one pixel is read, so each
    // call shows the current state.
    AccumulatorToPlaneKernel(values.Source(), bench.area.destination, 24, 24, {});
    return bench.Out(y, x);
  }

  Bench<uint8_t> bench;
  ScratchPlane<int32_t> values{24, 24};
};

TEST(Relaxation, RestoresAHoleInARamp) {
  const Bench<uint8_t> mask(24, 24, 0, Hole), none(24, 24, 0, Flat(0));
  for (const auto fill : {HarmonicFillKernel, BiharmonicFillKernel, QuadharmonicFillKernel}) {
    // The hole starts as a checkerboard of 0 and 255. A ramp has no second differences, so all
    // three kernels must settle on it: 20 + 22 + 48 = 90 at the pixel checked.
    Accumulated plane([](int y, int x) { return IsInHole(y, x) ? 255 * ((y + x) & 1) : Ramp(y, x); });
    // With an empty mask there is nothing to fill, which the kernel reports as false.
    EXPECT_FALSE(fill({plane.values.Rows(), 24, 24, {none.area.source}}, 9));
    EXPECT_TRUE(fill({plane.values.Rows(), 24, 24, {mask.area.source}}, 2000));
    EXPECT_NEAR(plane.Get(11, 12), Ramp(11, 12), 1);
  }
}

TEST(Relaxation, TakesNothingFromBeyondTheSecondMask) {
  // The second mask holds 1 and 0, so a value of 1 already counts as usable. Column 13 of the hole
  // touches the 255 at column 14, and any share taken from there would lift it above 50.
  const Bench<uint8_t> mask(24, 24, 0, Hole), usable(24, 24, 0, [](int, int x) { return x < 14; });
  Accumulated plane([](int y, int x) { return IsInHole(y, x) ? 0 : x < 14 ? 50 : 255; });
  const RelaxedArea area{plane.values.Rows(), 24, 24, {mask.area.source, usable.area.source}};
  HarmonicFillKernel(area, 500);
  BiharmonicFillKernel(area, 500);
  EXPECT_EQ(plane.Get(12, 13), 50);
}

TEST(Accumulators, BlendAndCopyUnderTwoMasks) {
  const uint8_t first[] = {0, 255, 255, 128}, second[] = {255, 0, 255, 255};
  const RegionMasks masks{AsRow(first), AsRow(second)};
  const auto check = [&]<class Sample>(Sample) {
    const Bench<Sample> bench(1, 4, 1, Flat(100)), other(1, 4, 1, Flat(50)), corrected(1, 4, 0, Flat(150));
    const auto levels = [&] {
      std::vector<int> all;
      for (const Sample sample : bench.Results()) all.push_back(ConvertSample<uint8_t>(sample));
      return all;
    };
    // Copying is all or nothing: it needs both masks above 0, and 128 copies as fully as 255.
    MaskedCopyKernel(bench.area, masks);
    EXPECT_EQ(levels(), (std::vector{0, 0, 100, 100}));
    int32_t correction[4];
    AccumulatorFromDifferenceKernel(bench.area.source, corrected.area.source, AsRow(correction), 1, 4, false);
    // Where the first mask is 0 the output keeps its 0. Under two full masks the correction of 50
    // gives 150, and a first mask of 128 lands halfway between the other plane's 50 and that 150.
    TexturePreservingBlendKernel(bench.area, other.area.source, {correction, 0}, masks, {});
    EXPECT_EQ(levels(), (std::vector{0, 100, 150, 100}));
  };
  check(uint8_t{});
  check(uint16_t{});
}

TEST(FloatKernels, ConvertAndMap) {
  int32_t values[] = {-1, 65535};
  std::vector<float> levels(2);
  // The accumulator has 16 fraction bits and is rounded down, so -1 gives level -1 and 65535 still
  // gives 0.
  FixedToFloatKernel<uint8_t>({values, 0}, AsRow(levels.data()), 1, 2);
  EXPECT_EQ(levels, (std::vector<float>{-1, 0}));
  levels = {2.5, -0.4f};
  FloatToFixedKernel<uint8_t>({levels.data(), 0}, AsRow(values), 1, 2);
  EXPECT_EQ(std::pair(values[0], values[1]), std::pair(3 << 16, 0));

  levels = {-3, 2};
  const PlaneRows<const float> source{levels.data(), 0};
  // The power keeps the sign: -3 squared becomes -9.
  FloatLinearPowerMap({source, AsRow(levels.data()), 1, 2}, 1, 0, 2);
  EXPECT_EQ(levels, (std::vector<float>{-9, 4}));
  // The source is a view of levels, so it now reads -9 and 4. The weights add up to 2, giving -18,
  // which is cut off at 0, and 8.
  FloatWeightedSumKernel({source, source, source}, AsRow(levels.data()), 1, 2, {1, 2, -1});
  EXPECT_EQ(levels, (std::vector<float>{0, 8}));

  Bench<float> flat(1, 1, 2, Flat(9));
  const auto out = flat.area.destination;
  EXPECT_ANY_THROW(DiffusionTensorKernel(flat.area.source, {out, out, out}, 1, 1, 0, 0.5));
  EXPECT_ANY_THROW(FloatBlockSmoothing(flat.input.Rows(), 1, 1, 1, 50, true, -1));

  std::vector<int32_t> tiled(5);
  // A pattern of 1 row and 2 columns repeats across 5 columns and is cut off in the third copy.
  // The stride of 20 is in bytes, for 5 values of 4 bytes.
  TilePlane({{values, 0}, {tiled.data(), 20}, 1, 5}, 1, 2);
  EXPECT_EQ(tiled, (std::vector{3 << 16, 0, 3 << 16, 0, 3 << 16}));
  EXPECT_ANY_THROW(TilePlane({{values, 0}, {tiled.data(), 20}, 1, 1}, 1, 2));
}

// Later tests pick records by index, so the order must stay. The first record is left at its
// defaults.
std::vector<RegionOperationRecord> MakeRecords() {
  std::vector<RegionOperationRecord> records(8);
  InitFillRecord(records[1], 0, false, false);
  InitFillRecord(records[2], 1, false, false);
  InitFillRecord(records[3], 0, false, true);
  InitGuidedFillRecord(records[4], 0, false);
  InitCoherenceRecord(records[5]);
  InitFloatDiffusionRecord(records[6], 5, 0, 20, 256, 4, 1);
  InitPassThroughRecord(records[7]);
  return records;
}

TEST(RegionOperation, ChangesOnlyWhatIsMasked) {
  const CountedBlockRef mask = MakePlane(kBounds, Hole);
  const auto board = [](int y, int x) { return 255 * ((y / 2 + x / 2) & 1); };
  for (const RegionOperationRecord& record : MakeRecords()) {
    for (const CountedBlockRef& source : {CountedBlockRef(), MakeConstantPlane(30, kBounds)}) {
      const CountedBlockRef flat = MakeConstantPlane(90, kBounds), hard = MakePlane(kBounds, board);
      // A flat surround fills the hole with its own 90, and a constant source has no texture to
      // add to it.
      RunRegionOperation({flat, mask, nullptr, source}, kBounds, record, 0, 2);
      EXPECT_EQ(FindPlaneConstant(*flat, kBounds), 90) << int(record.type);
      RunRegionOperation({hard, mask, mask, source}, ExpandRegionRect(kBounds), record, 0, 1);
      // The hole is blanked before comparing, so the check covers just the pixels outside the
      // mask, even though the area handed in was expanded beyond the bounds.
      FillPlaneRect(*hard, {10, 10, 14, 14}, 0);
      EXPECT_EQ(LevelsOf(hard),
                LevelsOf(MakePlane(kBounds, [&](int y, int x) { return IsInHole(y, x) ? 0 : board(y, x); })));
    }
  }
}

TEST(RegionOperation, FillsAHoleWithAnotherPlanesTexture) {
  const auto spotted = [](int y, int x) { return y == 12 && x == 12 ? 40 : 30; };
  const auto filled = [&](const RegionOperationRecord& record, const CountedBlockRef& source) {
    // The 255 lies inside the hole, so a good filling has to remove it.
    const CountedBlockRef target = MakePlane(kBounds, [](int y, int x) { return y == 11 && x == 11 ? 255 : 90; });
    RunRegionOperation({target, MakePlane(kBounds, Hole), nullptr, source}, kBounds, record, 0, 1);
    return std::pair<int, int>(GetPlanePixel(*target, {11, 11}), GetPlanePixel(*target, {12, 12}));
  };
  const auto records = MakeRecords();
  EXPECT_NEAR(filled(records[0], nullptr).first, 90, 5);
  const auto [repaired, spot] = filled(records[0], MakePlane(kBounds, spotted));
  EXPECT_NEAR(repaired, 90, 2);
  // The spot stands out by 40 - 30 = 10 in the source, and that difference is carried over, not
  // the level.
  EXPECT_EQ(spot - repaired, 10);
  EXPECT_EQ(filled(records[3], MakePlane(kBounds, spotted)), std::pair(90, 130));
  EXPECT_LT(filled(records[6], nullptr).first, 255);

  RegionOperationRecord narrow;
  narrow.margin = 1;
  EXPECT_ANY_THROW(filled(narrow, nullptr));
  // Assigning {} first restores the default margin, so the margin of 1 cannot be what makes the
  // second call throw.
  InitFillRecord(narrow = {}, 0, true, false);
  EXPECT_ANY_THROW(filled(narrow, MakePlane(kBounds, spotted)));
}

TEST(RegionOperation, SmoothsOverTheSeamsOfBlocks) {
  const CountedBlockRef plane = MakePlane(kBounds, [](int, int x) { return x < 8 ? 50 : 150; });
  RegionOperationRecord record;
  InitFloatSmoothingRecord(record, 4, 10, true, 2);
  RunFloatSmoothingOperation(plane, kBounds, record, KernelKind::kFloatSmoothing, 0);
  // The step between columns 7 and 8 was 100 and must at least halve, while column 20, far from
  // it, keeps its level.
  EXPECT_LT(GetPlanePixel(*plane, {4, 8}) - GetPlanePixel(*plane, {4, 7}), 50);
  EXPECT_EQ(GetPlanePixel(*plane, {4, 20}), 150);
  EXPECT_ANY_THROW(RunFloatSmoothingOperation(plane, kBounds, record, KernelKind::kBlur, 0));
}

TEST(RegionOperation, DiffusesWithoutSeams) {
  constexpr VRect kWide{0, 0, 12, 500};
  const CountedBlockRef source = MakePlane(kWide, Speckle), diffused = MakeZeroPlane(kWide);
  ApplyAnisotropicDiffuse(source, diffused, kWide, KernelKind::kAnisotropicDiffuse, nullptr);

  constexpr int32_t kBorder = 10, kRows = 12 + 2 * kBorder, kColumns = 500 + 2 * kBorder;
  // The reference does the whole plane in one go, with a border of 10 around it. The mask is 0 in
  // that border, so only the plane's own pixels are relaxed, and the result must match the filter
  // exactly.
  const PlanePiece whole(source, kWide + ReachOf(kBorder)), mask({MakeConstantPlane(255, kWide), 0}, whole.GetRect());
  ScratchPlane<int32_t> values(kRows, kColumns);
  AccumulatorFromPlaneKernel(ReadOnly(whole.Rows()), values.Rows(), kRows, kColumns, true);
  CoherenceFillKernel({values.Rows(), kRows, kColumns, {ReadOnly(mask.Rows())}}, 40);
  AccumulatorToPlaneKernel(values.Source(), whole.Rows(), kRows, kColumns, {});
  const CountedBlockRef expected = MakeZeroPlane(kWide);
  whole.WriteTo(*expected);
  EXPECT_EQ(LevelsOf(diffused), LevelsOf(expected));
  EXPECT_NE(LevelsOf(diffused), LevelsOf(source));
}

}  // namespace
}  // namespace FilterSuite
