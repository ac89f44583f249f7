#include "webdoc/image_back_door.h"

#include "imaging/core/animation/animation.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/imaging/persistence/layered/sample_files.h"
#include "tests/imaging/sample_paths.h"
#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/image_doc_data.h"

namespace {

using BackDoor = LayeredFileTest;

TEST_F(BackDoor, GivesLayersTheirIDsFromTheTop) {
  CImage image(4, 4);
  AddStack(image, "abcde");
  const auto ids_after = [&](const Bytes& bytes) {
    SReadStream stream(bytes, std::endian::big);
    CImageBackDoor(image).ReadLayerIDs(stream);
    std::vector<int32_t> ids;
    for (const CLayer* layer : image.GetLayerStack()) ids.push_back(layer->GetLayerID().value);
    return ids;
  };
  EXPECT_EQ(ids_after(Longs({99, 5, 4, 3, 2, 1})), (std::vector{1, 2, 3, 4, 5}));
  EXPECT_EQ(ids_after(Longs({4, 0, -1, 5, 9})), (std::vector{9, 2, 3, 4, 5}));
}

TEST_F(BackDoor, CarriesTheRolloversOfHotSpotsThatExist) {
  CImageDocData document, read;
  document.SetImage(CImage(100, 100));
  document.SetSliceLists(MakeList(kPage, {MakeUserSlice(1, kLeftHalf)}), true);
  CImageMapList maps;
  const ImageMapID map = maps.AddImageMap(CImageMap::FromShape(kLeftHalf));
  document.SetImageMaps(maps, true);
  for (const HotSpotID hot_spot : std::initializer_list<HotSpotID>{SliceID(1), kNullSlice, map, SliceID(77)}) {
    Vireo::Rollover rollover;
    rollover.AddState({document.GetAnimation().DuplicateFrameSet(), u"", {}, EWhichState::kOver});
    document.SetRollover(hot_spot, rollover);
  }
  const Bytes bytes =
      WrittenBy([&](SWriteStream& stream) { CImageBackDoor(document.GetImage()).WriteFrameInfo(stream, &document); });
  SReadStream stream(bytes, std::endian::big);
  CImageBackDoor(read.GetImage()).ReadFrameInfo(stream, &read, FrameInfoLayout::kSections, true);
  document.RemoveRollover(SliceID(77));
  EXPECT_TRUE(read.RolloversEqual(document));
  EXPECT_EQ(read.GetAnimation().GetFrameSets(), document.GetAnimation().GetFrameSets());
}

TEST_F(BackDoor, FindsTheLayerUnderThePointer) {
  CImage image(4, 4);
  AddStack(image, "a(b)");
  CLayer &bottom = image.GetLayer(0), &member = image.GetLayer(2);
  CLayer& faint = image.AddLayer(MakeLayer(image.GetBounds(), {0, 0, 0, 100}));
  faint.SetVectorMask(MakeRectPath({0, 0, 2, 4}));
  const CImageBackDoor door(image);
  EXPECT_EQ(door.GetLayerCoverage(&faint, image.GetBounds()), 50);
  EXPECT_EQ(door.FindLayerAt({1, 1}, 39), &faint);
  EXPECT_EQ(door.FindLayerAt({1, 1}, 40), &member);
  EXPECT_EQ(door.FindLayerAt({2, 1}, 1), &member);
  EXPECT_EQ(door.FindLayerAt({4, 1}, 0), nullptr);
  EXPECT_EQ(door.FindLayerAt({1, 1}, 1, LayerType::kFill), nullptr);
  image.GetLayer(3).SetLocks({.all = true});
  EXPECT_EQ(door.FindLayerAt({2, 1}, 1, {}, LayerLocks::Kind::kPosition), &bottom);
  image.GetLayer(3).SetVisible(false);
  EXPECT_EQ(door.FindLayerAt({2, 1}, 1), &bottom);
}

}  // namespace
