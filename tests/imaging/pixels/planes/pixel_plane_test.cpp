#include "imaging/pixels/planes/pixel_plane.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "imaging/pixels/planes/combine_under_mask.h"
#include "imaging/pixels/planes/lookup_table.h"
#include "imaging/pixels/planes/plane_array.h"
#include "imaging/pixels/planes/tile_iterator.h"
#include "imaging/pixels/planes/unit_mapping.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/plane_descriptor.h"

namespace {

using Tamarind::Channel;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

CountedBlockRef MakeRow(const Bytes& samples) {
  const CountedBlockRef plane = MakeZeroPlane({0, 0, 1, int32_t(samples.size())});
  WritePlanePixels(*plane, GetPlaneBounds(*plane), samples.data(), 0);
  return plane;
}

Bytes ReadRow(const CountedBlockRef& plane, Tamarind::EdgeMode edge = Tamarind::EdgeMode::kDefault) {
  Bytes samples(4);
  ReadPlanePixels(*plane, {0, 0, 1, 4}, samples.data(), 0, 1, edge, 99);
  return samples;
}

TEST(PixelPlane, WritesThroughUnlessItIsACopy) {
  Channel channel(GRect{0, 0, 4, 1}, 7);
  FillPlane(*MakePlaneSharingChannel(channel), 1);
  FillPlane(*MakeViewPlane(MakePlaneOnChannel(&channel), {0, 1, 1, 3}), 2);
  const CountedBlockRef plane = MakePlaneOnChannel(&channel);
  EXPECT_THAT(ReadRow(plane), ElementsAre(7, 2, 2, 7));
  CopyTranslatedPlane(*plane, plane, {0, 2}, {0, 0, 9, 9});
  EXPECT_THAT(ReadRow(plane), ElementsAre(7, 2, 7, 2));
  EXPECT_TRUE(PlaneToChannel(*MakeViewPlane(plane, {0, 0, 1, 4})).SharesBodyWith(channel));
}

TEST(PixelPlane, AViewOutlivesItsSourceAndEndsAtItsBounds) {
  const CountedBlockRef view = MakeViewPlane(MakeRow({1, 2, 3, 4}), {0, 1, 1, 3});
  EXPECT_THAT(ReadRow(view), ElementsAre(99, 2, 3, 99));
  EXPECT_THAT(ReadRow(view, Tamarind::EdgeMode::kRepeat), ElementsAre(2, 2, 3, 3));
  EXPECT_EQ(FindPlaneConstant(*view, {0, 2, 1, 4}), 3);
  EXPECT_THAT(ReadRow(MakeViewPlane(MakeRow({1, 2}), {0, 1, 1, 3})), ElementsAre(99, 2, 0, 99));
}

TEST(PixelPlane, FindsContentAndMapsLevels) {
  const CountedBlockRef plane = MakeConstantPlane(0, {10, 10, 1000, 500});
  FillPlaneRect(*plane, {400, 390, 402, 400}, 9);
  EXPECT_EQ(GetPlaneContentBounds(*plane), (VRect{400, 390, 402, 400}));
  EXPECT_EQ(GetContentBoundsInChunks(*plane, {0, 0, 999, 999}), (VRect{394, 10, 778, 500}));

  LookupTable table(true);
  const uint32_t serial = table.GetSerial();
  table.MakeThreshold(1);
  table.Invert();
  table.FillRange(250, 999, 128);
  EXPECT_NE(table.GetSerial(), serial);
  EXPECT_THAT((std::array{table.GetWideTable()[8], table.GetWideTable()[9], table.GetWideTable()[4096]}),
              ElementsAre(32768, 0, 16448));
  ApplyPlaneLUT(*plane, table.GetTable());
  EXPECT_EQ(GetPlaneContentBoundsIn(*plane, {0, 0, 999, 999}, 255), (VRect{400, 390, 402, 400}));
  EXPECT_EQ(GetPlanePixel(*plane, {400, 390}), 0);
}

TEST(TileIterator, WalksThePlanesGridInStepsOfProgress) {
  const CountedBlockRef plane = MakeZeroPlane({10, 10, 300, 300});
  plane->chunk_width = plane->chunk_height = 64;
  VDProgressScope scope(nullptr);
  std::vector<VRect> walked;
  int64_t area = 0;
  TileIterator tiles({0, 0, 200, 200}, plane);
  for (VRect tile; tiles.Next(tile); area += tile.Area()) {
    EXPECT_NEAR(scope.GetProgress(), double(area) / (190 * 190), 1e-9);
    walked.push_back(tile);
  }
  ASSERT_EQ(walked.size(), 9);
  EXPECT_EQ(walked[1], (VRect{10, 74, 74, 138}));
  EXPECT_EQ(walked[8], (VRect{138, 138, 200, 200}));
  EXPECT_EQ(scope.GetProgress(), 1);

  VRect tile;
  EXPECT_FALSE(TileIterator({0, 0, 5, 5}, plane).Next(tile));
  EXPECT_TRUE(TileIterator({0, 0, 999, 5}, PlaneArray()).Next(tile) && tile.bottom == 999);
}

TEST(CombineUnderMask, FadesOrCuts) {
  using enum MaskCombination;
  const std::pair<MaskCombination, Bytes> cases[] = {{kCut, {5, 0, 255, 255}},
                                                     {kTowardZero, {0, 0, 128, 255}},
                                                     {kTowardCentre, {128, 64, 192, 255}},
                                                     {kTowardFull, {255, 127, 255, 255}}};
  for (const auto& [combination, expected] : cases) {
    const CountedBlockRef source = MakeRow({0, 0, 255, 255}), result = MakeZeroPlaneOf(source);
    CombineUnderMask(source, result, MakeZeroPlaneOf(source), combination, 5);
    EXPECT_THAT(ReadRow(result), testing::Each(expected[0]));
    CombineUnderMask(source, result, nullptr, combination, 5);
    EXPECT_EQ(ReadRow(result), ReadRow(source));
    CombineUnderMask(source, source, MakeRow({0, 128, 128, 255}), combination, 5);
    EXPECT_EQ(ReadRow(source), expected);
  }
}

TEST(PlaneArray, TradesPlanesBySlot) {
  PlaneArray ours, theirs;
  int first = 0;
  EXPECT_FALSE(ours.FirstPlane(&first));
  EXPECT_EQ(first, -1);
  theirs.SetConstant(3, 9, {1, 2, 3, 4});
  theirs.SetConstant(PlaneArray::kTransparencySlot, 9, {});
  ours.Set(0, MakeRow({1}));
  ours.SwapPresent(theirs);
  EXPECT_TRUE(theirs.GetChannelSet().IsEmpty());
  EXPECT_EQ(GetPlaneBounds(*ours[PlaneArray::kTransparencySlot]), (VRect{1, 2, 3, 4}));
  ours.MakeZeroPlanes(ours.GetChannelSet(), ours);
  EXPECT_EQ(GetPlaneBounds(*ours[3]), (VRect{0, 0, 1, 1}));
}

TEST(UnitMapping, TakesMeasuresToPixels) {
  const UnitGeometry geometry{{0, 0, 50, 400}, 144 << 16, {1, 2}};
  EXPECT_EQ(UnitMapping("pixelsUnit", geometry, true, false).ToPixels(10), 8);
  EXPECT_EQ(UnitMapping("percentUnit", geometry, false, false).ToPixels(10), 4);
  EXPECT_EQ(UnitMapping("pointsUnit", geometry, true, true).ToPixels(10), 20);
}

TEST(PlaneDescriptor, WritesAConstantOutFirst) {
  Tamarind::StScratchChannelBuffer buffer({0, 0, 2, 2});
  buffer.SetConstant(9);
  Tamarind::PlaneDescriptor plane;
  FillPlaneFromBuffer(plane, buffer);
  EXPECT_TRUE(plane.is_present && plane.base[plane.row_bytes + 1] == 9 && buffer.IsConstant());
  FillSecondPlaneFromBuffer(plane, buffer, true);
  EXPECT_FALSE(buffer.IsConstant());
}

}  // namespace
