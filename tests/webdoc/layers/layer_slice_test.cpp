/*
 * Ties slices to layers by layer ID and checks that the two stay in step: which slice a layer
 * finds, which slices are noted after a change, when a slice is removed and how its bounds are
 * fitted. SetSliceLists makes the links; later edits of the layers are noted in the pending layer
 * changes, and fitting is a separate call. The last test turns to rollover states, which tie a
 * slice or an image map to a frame set.
 */
#include "webdoc/layers/layer_slice.h"

#include <gmock/gmock.h>

#include "imaging/editing/image_geometry.h"
#include "tests/webdoc/layered_document.h"
#include "webdoc/hot_spots/hot_spot_states.h"
#include "webdoc/layers/layer_fitting.h"

using testing::ElementsAre;
using testing::IsEmpty;
using Vireo::Slice;
using Vireo::SliceList;

namespace {

constexpr GRect kButton{10, 10, 30, 20};

Slice MakeLayerSlice(int32_t id, LayerID layer, const GRect& bounds = kButton) {
  Slice slice = MakeUserSlice(id, bounds);
  slice.SetAssociatedLayer(layer);
  return slice;
}

class LayerSlices : public LayeredDocument {
 protected:
  bool HasSlice(int32_t id) const { return document_.GetSliceLists().ContainsSlice(SliceID(id)); }
};

TEST_F(LayerSlices, ALayerIsLinkedToTheFirstSliceThatFollowsIt) {
  const CLayer& layer = AddLayer(kButton);
  const LayerID id = layer.GetLayerID();
  // Slices 7 and 8 follow the same layer and 9 follows an ID that no layer has, so just 7 is kept.
  document_.SetSliceLists(
      MakeList(kPage, {MakeLayerSlice(7, id), MakeLayerSlice(8, id), MakeLayerSlice(9, image_.NewLayerID())}), true);
  EXPECT_EQ(CLayerSlice::Find(layer)->GetSliceID(), SliceID(7));
  EXPECT_TRUE(HasSlice(7));
  EXPECT_FALSE(HasSlice(8) || HasSlice(9));

  // The same slice ID comes back without a layer, which must undo the link.
  document_.SetSliceLists(MakeList(kPage, {MakeUserSlice(7, kButton)}), true);
  EXPECT_FALSE(CLayerSlice::Find(layer)->HasSlice());
}

TEST_F(LayerSlices, ChangesAreNotedForTheLayerAndAllGroupsAroundIt) {
  // The five characters take places 1 to 5 above the page layer at 0, so 3 is the inner layer and
  // 5 belongs to the outermost group.
  AddStack(image_, "((a))");
  CLayer& layer = image_.GetLayer(3);
  document_.SetSliceLists(
      MakeList(kPage, {MakeLayerSlice(7, layer.GetLayerID()), MakeLayerSlice(9, image_.GetLayerIDAt(5))}), true);
  layer.SetName({NanoTrellis::UnicodeString("b")});
  image_.GetLayer(0).SetOpacity(1);
  // This edits a temporary copy of the image, which must not reach the document.
  CImage(image_).GetLayer(3).SetOpacity(1);
  EXPECT_THAT(document_.GetPendingLayerChanges().slices, IsEmpty());

  layer.SetOpacity(1);
  EXPECT_THAT(document_.GetPendingLayerChanges().slices, ElementsAre(SliceID(7), SliceID(9)));
  // Changes are only collected here: the slice still has the bounds it was made with.
  EXPECT_EQ(document_.GetSliceLists().FindSlice(SliceID(7))->GetBounds(), kButton);

  document_.GetPendingLayerChanges() = {};
  FlipImageHorizontal(image_);
  EXPECT_THAT(document_.GetPendingLayerChanges().slices, ElementsAre(SliceID(7), SliceID(9)));
}

TEST_F(LayerSlices, ASliceGoesWithItsLayerAndWithNoOther) {
  AddStack(image_, "(ab)");
  CLayer& layer = image_.GetLayer(2);
  document_.SetSliceLists(
      MakeList(kPage, {MakeLayerSlice(7, layer.GetLayerID()), MakeLayerSlice(9, image_.GetLayerIDAt(4))}), true);
  std::unique_ptr<CLayer> duplicate = layer.Clone();
  // The clone carries the link too, so removing it checks that the slice goes with the original
  // alone.
  EXPECT_EQ(CLayerSlice::Find(*duplicate)->GetSliceID(), SliceID(7));
  image_.RemoveLayer(image_.AddLayer(std::move(duplicate)));
  image_.RemoveLayer(image_.GetLayer(3));
  EXPECT_TRUE(HasSlice(7));

  ImageRecorder recorder;
  document_.AddListener(&recorder);
  image_.RemoveLayer(layer);
  EXPECT_FALSE(HasSlice(7));
  EXPECT_TRUE(HasSlice(9));
  EXPECT_THAT(recorder.messages, testing::Contains(CImageDocData::kSliceListChangedMessage));
}

TEST_F(LayerSlices, ASliceCoversItsLayerInAllFramesOfAllItsLooks) {
  CLayer& layer = AddLayer(kButton);
  const auto place = [&](GPoint origin, int32_t frame, FrameSetID set) {
    CLayerSettings settings = layer.GetSettings();
    settings.SetOrigin(origin);
    Frames().SetLayerSettingsInFrame(settings, layer.GetLayerID(), frame, set);
  };
  const FrameSetID over = Frames().DuplicateFrameSet(), foreign = Frames().DuplicateFrameSet();
  Frames().DuplicateFrame(0, -1, over);
  place({0, 5}, 0, over);
  place({80, 0}, 1, over);
  place({0, 50}, 0, foreign);
  Vireo::Rollover rollover;
  rollover.AddState({.frame_set = over, .name = {}, .remote_slices = {}, .which = EWhichState::kOver});
  document_.SetRollover(SliceID(7), rollover);

  Slice slice = MakeLayerSlice(7, layer.GetLayerID());
  slice.SetOutsets({1, 2, 3, 4});
  EXPECT_TRUE(FitSliceToLayer(document_, slice, layer));
  // The document set gives 10 10 30 20, the rollover's set 10 15 30 25 and, cut at the page, 90 10
  // 100 20; together 10 10 100 25. Outsets of 1, 2, 3 and 4 would make 9 8 103 29, and the right
  // edge is held at 100. The foreign set belongs to no rollover state of the slice, so its place
  // down to 70 does not count.
  EXPECT_EQ(slice.GetBounds(), (GRect{9, 8, 100, 29}));
  EXPECT_FALSE(FitSliceToLayer(document_, slice, layer));
  // An empty layer and one right of the page leave an empty slice, with no outsets around it.
  for (const GRect& unseen : {GRect{}, GRect{200, 0, 210, 10}}) {
    FitSliceToLayer(document_, slice, AddLayer(unseen));
    EXPECT_EQ(slice.GetBounds(), GRect{});
  }
}

TEST_F(LayerSlices, ATableGrowsWithTheSliceInIt) {
  const WithSliceLists tables(true);
  const GRect wide{10, 10, 70, 20};
  Slice table = MakeUserSlice(5, kLeftHalf, ESliceType::kTable);
  table.SetNestedSliceList(MakeList(kLeftHalf, {MakeLayerSlice(7, AddLayer(wide).GetLayerID())}));
  SliceList slices = MakeList(kPage, {table, MakeLayerSlice(8, image_.NewLayerID())});
  // The table must reach to 70 to hold slice 7. Slice 8 has no layer to fit and 99 is no slice, so
  // neither changes the list.
  for (const int32_t id : {7, 8, 99}) UpdateLayerSlice(document_, slices, SliceID(id));
  EXPECT_EQ(slices.FindSlice(SliceID(7))->GetBounds(), wide);
  EXPECT_EQ(slices.FindSlice(SliceID(5))->GetBounds(), (GRect{0, 0, 70, 100}));
  EXPECT_EQ(slices.FindSlice(SliceID(8))->GetBounds(), kButton);
}

TEST_F(LayerSlices, StatesAreFoundAndShown) {
  const FrameSetID down = Frames().DuplicateFrameSet(), custom = Frames().DuplicateFrameSet();
  Vireo::Rollover rollover;
  rollover.AddState({.frame_set = down, .name = {}, .remote_slices = {}, .which = EWhichState::kDown});
  rollover.AddState({.frame_set = custom, .name = {}, .remote_slices = {}, .which = EWhichState::kCustom});
  // Entry 0 is the normal look, which the rollover does not store; entry n is its state n - 1.
  EXPECT_EQ(WhichStateOfEntry(rollover, 0), EWhichState::kNormal);
  EXPECT_EQ(WhichStateOfEntry(rollover, 1), EWhichState::kDown);
  EXPECT_EQ(WhichStateOfEntry(rollover, 2), EWhichState::kCustom);

  const Slice slice = MakeUserSlice(7, kButton);
  ActivateSliceRolloverState(document_, slice, 1);
  EXPECT_EQ(Frames().GetCurrentFrameSet(), kDocumentFrameSet);
  document_.SetRollover(SliceID(7), rollover);
  ActivateSliceRolloverState(document_, slice, 1);
  EXPECT_EQ(document_.GetRollover(SliceID(7)).GetActiveFrameSet(), down);
  EXPECT_EQ(FindSliceOfFrameSet(document_, kCurrentFrameSet), SliceID(7));
  EXPECT_EQ(FindImageMapOfFrameSet(document_, down), kNoImageMap);

  CImageMap map;
  map.id = ImageMapID(3);
  document_.SetRollover(map.id, rollover);
  EXPECT_EQ(FindImageMapOfFrameSet(document_, down), map.id);
  // Both rollovers use the same sets. Entry 0 leads away from them, so slice 7 no longer owns the
  // current set.
  ActivateImageMapRolloverState(document_, map, 0);
  EXPECT_EQ(FindSliceOfFrameSet(document_, kCurrentFrameSet), kNoSlice);
}

}  // namespace
