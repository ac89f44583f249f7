#include "webdoc/image_doc_data.h"

#include <gmock/gmock.h>

#include <stdexcept>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/register_core.h"
#include "target_settings/optimization_settings.h"
#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/document_selection.h"
#include "webdoc/hot_spots/synthetic_states.h"
#include "webdoc/slices/reconcile.h"

using testing::ElementsAre;
using testing::IsEmpty;
using Vireo::Rollover;
using Vireo::Slice;
using Vireo::SliceList;

namespace {

class ImageDocData : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImagingCore(); }

  ImageDocData() { document_.SetImage(CImage(100, 100)); }

  CImageDocData document_;
};

class Recorder : public SListener {
 public:
  void ListenToMessage(MessageId message, void* parameter) override {
    messages.push_back(message);
    if (message == CImageDocData::kRolloverChangedMessage) hot_spot = *static_cast<HotSpotID*>(parameter);
  }
  std::vector<MessageId> Take() { return std::exchange(messages, {}); }

  std::vector<MessageId> messages;
  HotSpotID hot_spot;
};

class Thrower : public SListener {
 public:
  void ListenToMessage(MessageId, void*) override { throw std::runtime_error("listener"); }
};

Rollover MakeRollover(std::initializer_list<std::pair<EWhichState, FrameSetID>> states) {
  Rollover rollover;
  for (const auto& [kind, frame_set] : states)
    rollover.AddState({.frame_set = frame_set, .name = {}, .remote_slices = {}, .which = kind});
  return rollover;
}

TEST_F(ImageDocData, TellsOfChangesAndOfNothingElse) {
  Thrower thrower;
  Recorder recorder;
  document_.AddListener(&thrower);
  document_.AddListener(&recorder);
  SliceList two = MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)});

  document_.SetSliceLists(two, true);
  EXPECT_THAT(recorder.Take(), ElementsAre(CImageDocData::kSliceListChangedMessage));
  document_.SetSliceLists(two, true);
  document_.SetSliceLists(MakeList(kPage), false);
  document_.SetSliceLists(two, false);
  EXPECT_THAT(recorder.Take(), IsEmpty());

  document_.SetSelectedSlices({SliceID(1), SliceID(2)});
  document_.SetSelectedSlices({SliceID(1), SliceID(2)});
  document_.SetSelectedSlices({SliceID(2), SliceID(1)});
  EXPECT_THAT(recorder.Take(),
              ElementsAre(CImageDocData::kSliceSelectionChangedMessage, CImageDocData::kSliceSelectionChangedMessage));

  document_.SetSelectedImageMaps({ImageMapID(4)});
  document_.SetSelectedImageMaps({ImageMapID(4)});
  EXPECT_THAT(recorder.Take(), ElementsAre(CImageDocData::kImageMapSelectionChangedMessage));
  PruneSelectedImageMaps(document_);
  EXPECT_THAT(recorder.Take(), ElementsAre(CImageDocData::kImageMapSelectionChangedMessage));

  OutputSettings settings;
  document_.SetOutputSettings(settings);
  settings.html.use_css = true;
  document_.SetOutputSettings(settings);
  EXPECT_THAT(recorder.Take(), ElementsAre(CImageDocData::kOutputSettingsChangedMessage));

  CImageMap map;
  map.id = ImageMapID(1);
  CImageMapList maps, alike;
  for (CImageMapList* list : {&maps, &alike}) list->AppendStoredImageMaps({map});
  for (const CImageMapList& list : {maps, maps, alike}) document_.SetImageMaps(list, true);
  EXPECT_THAT(recorder.Take(),
              ElementsAre(CImageDocData::kImageMapListChangedMessage, CImageDocData::kImageMapListChangedMessage));

  Rollover rollover = MakeRollover({{EWhichState::kOver, FrameSetID(5)}});
  document_.SetRollover(SliceID(2), rollover);
  document_.SetRollover(SliceID(2), rollover);
  document_.RemoveRollover(SliceID(1));
  EXPECT_THAT(recorder.Take(), ElementsAre(CImageDocData::kRolloverChangedMessage));
  EXPECT_EQ(recorder.hot_spot, HotSpotID(SliceID(2)));
}

TEST_F(ImageDocData, CopyChangesOnItsOwn) {
  document_.SetText(DocText::kCaption, u"first");
  CImageDocData copy(document_);
  copy.SetText(DocText::kCaption, u"second");
  copy.SetSliceLists(MakeList(kPage, {MakeUserSlice(1, kPage)}), true);
  copy.SetImage(CImage(50, 50));
  EXPECT_EQ(document_.GetText(DocText::kCaption), u"first");
  EXPECT_FALSE(document_.GetSliceLists().ContainsSlice(SliceID(1)));
  EXPECT_EQ(document_.GetImage().GetWidth(), 100);
  EXPECT_EQ(copy.GetSliceLists().GetBounds(), (GRect{0, 0, 50, 50}));
}

TEST_F(ImageDocData, IsFoundByItsImageWhileItLives) {
  const CImage* image;
  {
    CImageDocData copy(document_);
    image = &copy.GetImage();
    EXPECT_EQ(CImageDocData::FindForImage(image), &copy);
  }
  EXPECT_EQ(CImageDocData::FindForImage(image), nullptr);
  EXPECT_EQ(CImageDocData::FindForImage(&document_.GetImage()), &document_);
}

TEST_F(ImageDocData, SelectionFollowsTheSlices) {
  SliceList list = MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, {50, 0, 70, 100})});
  document_.SetSliceLists(list, true);
  document_.SetSelectedSlices({SliceID(2), kNullSlice, SliceID(1)});
  list.RemoveSlice(SliceID(1));
  document_.SetSliceLists(list, true);
  EXPECT_THAT(document_.GetSelectedSlices(), ElementsAre(SliceID(2)));
  document_.SetSliceLists(MakeList(kPage, {MakeUserSlice(3, kPage)}), true);
  EXPECT_THAT(document_.GetSelectedSlices(), ElementsAre(SliceID(3)));
}

TEST_F(ImageDocData, EveryGroupHasSettings) {
  document_.SetSliceLists(MakeList(kPage, {MakeUserSlice(1, kLeftHalf)}), true);
  EXPECT_TRUE(document_.GetOptimizationSettings().HasTargetSettings(SliceGroupID(1)));
  document_.SetSliceLists(MakeList(kPage, {MakeUserSlice(2, kPage)}), true);
  EXPECT_FALSE(document_.GetOptimizationSettings().HasTargetSettings(SliceGroupID(1)));
  EXPECT_TRUE(document_.GetOptimizationSettings().HasTargetSettings(SliceGroupID(2)));
  EXPECT_TRUE(document_.GetOptimizationSettings().HasTargetSettings(kDefaultSliceGroup));
}

// The image holds merged pixels: that it lacks a slice's layer doesn't mean that the user deleted it.
TEST_F(ImageDocData, SlicesOfLayersStay) {
  Slice slice = MakeUserSlice(1, kLeftHalf);
  slice.SetAssociatedLayer(LayerID(12));
  document_.SetSliceLists(MakeList(kPage, {slice}), true);
  EXPECT_EQ(document_.GetSliceLists().FindSlice(SliceID(1))->GetAssociatedLayer(), LayerID(12));
}

TEST_F(ImageDocData, RolloversFollowTheSlices) {
  FrameSetID look = document_.GetAnimation().DuplicateFrameSet();
  Rollover vanishing = MakeRollover({{EWhichState::kSelected, look}});
  Rollover staying = MakeRollover({{EWhichState::kOver, FrameSetID(77)}});
  staying.AddRemoteSlice(FrameSetID(77), SliceID(1));
  SliceList list = MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)});
  document_.SetSliceLists(list, true);
  document_.SetRollover(SliceID(1), vanishing);
  document_.SetRollover(SliceID(2), staying);
  document_.SetDefaultSelectedHotSpot(SliceID(1));

  list.RemoveSlice(SliceID(1));
  document_.SetSliceLists(list, true);
  EXPECT_FALSE(document_.HasRollover(SliceID(1)));
  EXPECT_FALSE(document_.GetAnimation().HasFrameSet(look));
  EXPECT_EQ(document_.GetDefaultSelectedHotSpot(), HotSpotID());
  EXPECT_FALSE(document_.GetRollover(SliceID(2)).HasRemoteSlice(FrameSetID(77), SliceID(1)));
}

TEST_F(ImageDocData, CombinedLooksLiveAsLongAsSomebodyUsesThem) {
  document_.SetSliceLists(MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)}), true);
  auto new_look = [&] { return document_.GetAnimation().DuplicateFrameSet(); };
  Rollover selectable = MakeRollover({{EWhichState::kSelected, new_look()}});
  selectable.AddRemoteSlice(selectable.GetStates()[0].frame_set, SliceID(2));
  document_.SetRollover(SliceID(1), selectable);
  FrameSetID over = new_look();
  document_.SetRollover(SliceID(2), MakeRollover({{EWhichState::kOver, over}}));
  int32_t frame_sets = document_.GetAnimation().GetFrameSetCount();

  std::optional<Vireo::SyntheticStates> first(document_);
  std::optional<Vireo::SyntheticStates> second(document_);
  EXPECT_EQ(document_.GetAnimation().GetFrameSetCount(), frame_sets + 1);
  FrameSetID both = second->GetState(SliceID(1), SliceID(2), EWhichState::kOver).frame_set;
  EXPECT_NE(both, over);
  EXPECT_EQ(second->FindHotSpotOfFrameSet(both), HotSpotID(SliceID(2)));
  EXPECT_TRUE(second->HasSyntheticFrameSet(SliceID(2), both));
  EXPECT_FALSE(second->HasSyntheticFrameSet(SliceID(1), both));
  EXPECT_EQ(second->GetState({}, SliceID(2), EWhichState::kOver).frame_set, over);
  first.reset();
  EXPECT_TRUE(Vireo::SyntheticStates::Find(document_));
  second.reset();
  EXPECT_FALSE(Vireo::SyntheticStates::Find(document_));
  EXPECT_EQ(document_.GetAnimation().GetFrameSetCount(), frame_sets);

  first.emplace(document_);
  document_.SetImage(CImage(kPage.right, kPage.bottom));
  first.reset();
  EXPECT_EQ(document_.GetAnimation().GetFrameSetCount(), 1);
}

TEST_F(ImageDocData, DeletedSliceTakesOnlyItsOwnFrameSetsAlong) {
  document_.SetSliceLists(MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)}), true);
  document_.SetNamedSliceSet(u"menu", {SliceID(2)});
  document_.SetNamedSliceSet(u"menu", {SliceID(1), SliceID(2)});
  Tamarind::Animation& animation = document_.GetAnimation();
  const FrameSetID shared = animation.DuplicateFrameSet(), other = animation.DuplicateFrameSet();
  animation.SetCurrentFrameSet(other);
  document_.SetRollover(SliceID(1), MakeRollover({{EWhichState::kOver, shared},
                                                  {EWhichState::kDown, shared},
                                                  {EWhichState::kUp, kNoFrameSet},
                                                  {EWhichState::kOut, kDocumentFrameSet}}));
  document_.SetRollover(ImageMapID(8), MakeRollover({{EWhichState::kOver, other}}));
  EXPECT_EQ(FindFrameSetOwner(document_, shared), HotSpotID(SliceID(1)));
  EXPECT_EQ(FindFrameSetOwner(document_, kDocumentFrameSet), HotSpotID());

  document_.SetSliceLists(MakeList(kPage, {MakeUserSlice(2, kRightHalf)}), true);
  EXPECT_FALSE(animation.HasFrameSet(shared));
  EXPECT_TRUE(animation.HasFrameSet(other));
  ASSERT_EQ(document_.GetNamedSliceSets().size(), 1u);
  EXPECT_THAT(document_.GetNamedSliceSets()[0].slices, ElementsAre(SliceID(2)));
  RemoveOrphanImageMapRollovers(document_);
  EXPECT_FALSE(animation.HasFrameSet(other));
  EXPECT_THAT(document_.GetRollovers(), IsEmpty());

  document_.SetRollover(SliceID(2), MakeRollover({{EWhichState::kOver, animation.DuplicateFrameSet()}}));
  RemoveAllRollovers(document_);
  EXPECT_FALSE(document_.HasRollovers());
  EXPECT_EQ(animation.GetFrameSetCount(), 1);
  document_.RemoveNamedSliceSet(0);
  EXPECT_THAT(document_.GetNamedSliceSets(), IsEmpty());
}

TEST_F(ImageDocData, CountsSelectedSlicesOfAKind) {
  document_.SetSliceLists(MakeList(kPage, {MakeUserSlice(1, {40, 0, 60, 100})}), true);
  std::vector<SliceID> selection{SliceID(99)};
  for (const Slice& cell : document_.GetSliceLists().GetCells()) selection.push_back(cell.GetSliceID());
  document_.SetSelectedSlices(selection);
  EXPECT_EQ(CountSelectedAutoSlices(document_), 2u);
  EXPECT_EQ(CountSelectedAutoSlices(document_, 1), 1u);
  EXPECT_EQ(CountSelectedLayerSlices(document_), 0u);
}

}  // namespace
