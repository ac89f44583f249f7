#include <gtest/gtest.h>

#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "imaging/persistence/image_resource_writers.h"
#include "tests/imaging/record_bytes.h"
#include "webdoc/document_guides.h"
#include "webdoc/hot_spots/image_map_storage.h"
#include "webdoc/hot_spots/rollover_storage.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes Longs(std::initializer_list<int32_t> numbers) {
  return WrittenBy([&](SWriteStream& stream) {
    for (int32_t number : numbers) stream.WriteLong(number);
  });
}

template <class Read>
auto ReadFrom(const Bytes& bytes, const Read& read) {
  SReadStream stream(bytes, std::endian::big);
  return read(stream);
}

TEST(ImageMapStorage, BothFormsKeepEveryKind) {
  CImageMap circle = CImageMap::FromShape(GEllipse({1, 2, 30, 40}));
  circle.url = u"a.html", circle.name = u"Öl", circle.alt_tag = u"alt", circle.target = u"_top";
  CImageMapList maps;
  for (const CImageMap& map :
       {circle, CImageMap::FromShape(GRect{5, 6, 7, 8}), CImageMap::FromShape(GPolygon({{0, 0}, {9, 1}, {4, 7}})),
        MakeLayerBasedImageMap(EImageMapShape::kPolygon, LayerID(3)),
        MakeLayerBasedImageMap(EImageMapShape::kCircle, kNoLayer)})
    maps.AddImageMap(map);
  ImageResources resources;
  WriteImageMapsResource(resources, maps);
  const CImageMapList named = ReadImageMapsResource(resources);
  const CImageMapList records = ReadFrom(WrittenBy([&](SWriteStream& stream) {
                                           stream.WriteCount(maps.GetCount());
                                           for (const auto& map : maps) WriteImageMap(stream, *map);
                                         }),
                                         ReadImageMaps);
  for (size_t i = 0; i < maps.GetCount(); ++i) {
    EXPECT_TRUE(*named.GetMaps().at(i) == *maps.GetMaps()[i]) << i;
    EXPECT_TRUE(*records.GetMaps().at(i) == *maps.GetMaps()[i]) << i;
  }
}

TEST(ImageMapStorage, DamagedRecords) {
  for (const Bytes& bytes :
       {Longs({1000}), Longs({1, 7, 1, -1, 9, 0, 0, 0, 0, 0, 0, 0, 0}), Longs({1, 7, 1, -1, 2, 1 << 30, 0, 0, 0, 0})})
    EXPECT_THROW(ReadFrom(bytes, ReadImageMaps), NanoTrellis::BaseException);
  const CImageMapList twins = ReadFrom(Longs({2, 7, 0, 1, 0, 0, 0, 0, 0, 0, 7, 0, 2, 0, 0, 0, 0, 0, 0}), ReadImageMaps);
  EXPECT_EQ(twins.GetMaps()[0]->id, ImageMapID(7));
  EXPECT_NE(twins.GetMaps()[1]->id, ImageMapID(7));
}

TEST(ImageMapStorage, OlderResource) {
  constexpr int32_t kFifty = 0x42480000;
  ImageResources resources;  // a polygon, an unknown shape, a circle with its quality, another version
  resources.AppendPlugin(FourCC("mimm"),
                         VMBuffer(Longs({0, 5, 1, 3, 2, 0, 0, 2, 3, 9, 0, 0, 3, 3, 1, 0, 12, 1, kFifty, 0, 4, 2})));
  const CImageMapList maps = ReadImageMapsResource(resources);
  ASSERT_EQ(maps.GetCount(), 2u);
  EXPECT_EQ(maps.GetMaps()[0]->quality, 20);
  EXPECT_EQ(maps.GetMaps()[1]->quality, 50);
  EXPECT_EQ(maps.GetMaps()[1]->associated_layer, LayerID(3));
  EXPECT_THROW(ReadFrom(Longs({0, 1, 1, 3, 0, 0, 8, 2, 0}), ReadOldImageMaps), NanoTrellis::OperationFailedException);
}

TEST(RolloverStorage, NamedValuesAndTheOlderRecord) {
  Vireo::Rollover rollover;
  rollover.AddState({FrameSetID(4), {}, {SliceID(9)}, EWhichState::kSelectedOver, false});
  rollover.AddState({FrameSetID(5), u"Big", {}, EWhichState::kCustom});
  EXPECT_TRUE(ReadFrom(WrittenBy([&](SWriteStream& stream) { WriteRollover(stream, rollover); }), ReadRollover) ==
              rollover);

  const Vireo::Rollover older = ReadFrom(Longs({-1, 6, -1, -1, -1, 2, 5, 6, 0, 4, 5}), ReadRollover);
  EXPECT_EQ(older.GetActiveFrameSet(), FrameSetID(5));
  EXPECT_EQ(older.GetStateFrameSet(EWhichState::kOver), FrameSetID(6));
  EXPECT_EQ(older.GetStateFrameSet(EWhichState::kUp), FrameSetID(5));
  EXPECT_THROW(ReadFrom(Longs({-1, -1, -1, -1, -1, 0, 0, -4}), ReadRollover), NanoTrellis::BaseException);

  for (HotSpotID hot_spot : {HotSpotID(), HotSpotID(SliceID(3)), HotSpotID(ImageMapID(3))})
    EXPECT_TRUE(ReadHotSpotID(WriteHotSpotID(hot_spot)) == hot_spot);
}

TEST(DocumentGuides, CutTheCanvasAndAreStored) {
  DocumentGuides guides;
  for (int32_t x : {150, 30, 0, 100, INT32_MIN}) guides.AddGuide({GuideOrientation::kVertical, x});
  guides.AddGuide({GuideOrientation::kHorizontal, 5});
  DocumentGuides read;
  ReadFrom(WrittenBy([&](SWriteStream& stream) { guides.WriteGuides(stream); }),
           [&](SReadStream& stream) { read.ReadGuides(stream); });
  EXPECT_EQ(read.GetGuides().size(), 6u);
  EXPECT_EQ(read.GetGuideSpans({0, 0, 100, 20}).widths, (std::vector{30, 70}));
  EXPECT_EQ(read.GetGuideCellRect({0, 0, 100, 20}, 1, 1), (GRect{30, 5, 100, 20}));
  EXPECT_THROW(ReadFrom(Longs({1, 0, 0, 99}), [&](SReadStream& stream) { read.ReadGuides(stream); }),
               NanoTrellis::BaseException);
  EXPECT_EQ(read.FindGuide({GuideOrientation::kHorizontal, 5}), 0u);

  read.SetGuide(0, {GuideOrientation::kVertical, 50});
  read.RemoveGuide(*read.FindGuide({GuideOrientation::kVertical, 30}));
  EXPECT_EQ(read.GetGuideSpans({0, 0, 100, 20}).widths, (std::vector{50, 50}));
}

}  // namespace
