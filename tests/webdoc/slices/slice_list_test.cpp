/*
 * Builds slice lists, some with sets and tables nested in them, and checks how they are walked,
 * edited, copied, stored and moved. A set or table is a slice that owns a nested list, so finding
 * or updating a slice by ID has to go down into those lists. Tests with nested lists first switch
 * them on through WithSliceLists, which puts the setting back at the end of the scope. Where exact
 * contents matter, the record is written directly, past the calls that also arrange automatic
 * slices.
 */
#include <gmock/gmock.h>

#include <new>

#include "foundation/exceptions.h"
#include "foundation/values/descriptor.h"
#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/slices/slice_iterator.h"

using testing::ElementsAre;
using testing::ElementsAreArray;
using Vireo::Slice;
using Vireo::SliceList;

namespace {

// A slice whose nested list holds the given ones and nothing else.
Slice MakeOwner(int32_t id, ESliceType type, const GRect& bounds, const std::vector<int32_t>& members) {
  SliceList nested = MakeList(bounds);
  // MakeList fills the bounds with a slice of its own, which would otherwise stand among the
  // members.
  nested.WriteRecord().slices.clear();
  for (int32_t member : members) nested.WriteRecord().slices.push_back(MakeUserSlice(member, bounds));
  Slice owner = MakeUserSlice(id, bounds);
  owner.SetType(type);
  owner.SetNestedSliceList(nested);
  return owner;
}

TEST(SliceIterator, GoesAsDeepAndYieldsWhatItIsTold) {
  WithSliceLists on(true);
  SliceList list = MakeList(kPage);
  Slice hidden = MakeUserSlice(3, kPage);
  hidden.SetVisible(false);
  list.WriteRecord().slices = {MakeOwner(1, ESliceType::kSet, kPage, {11, 12, 13}),
                               MakeOwner(2, ESliceType::kTable, kPage, {21, 22}), hidden,
                               Slice(kNullSlice, kDefaultSliceGroup, ESliceType::kImage, kPage)};
  const struct {
    SliceDepth depth;
    uint32_t mask;
    std::vector<int32_t> ids;
  } cases[] = {
      {SliceDepth::kOwn, SliceMask::kEvery, {1, 2, 3, 0}},
      {SliceDepth::kSets, SliceMask::kEvery, {1, 11, 12, 13, 2, 3, 0}},
      {SliceDepth::kAll, SliceMask::kEvery, {1, 11, 12, 13, 2, 21, 22, 3, 0}},
      {SliceDepth::kAll, SliceMask::kNotSets, {11, 12, 13, 2, 21, 22, 3, 0}},
      {SliceDepth::kAll, SliceMask::kEvery | SliceMask::kNotNull, {1, 11, 12, 13, 2, 21, 22, 3}},
      {SliceDepth::kAll, SliceMask::kTables | SliceMask::kSets, {1, 2}},
      {SliceDepth::kSets, SliceMask::kAutomatic, {0}},
  };
  // kSets goes into set 1 but not into table 2, kAll into both. kNotSets drops the set but still
  // yields its members.
  for (const auto& [depth, mask, ids] : cases) {
    std::vector<int32_t> met;
    for (const Slice& slice : SliceIterator(list, depth, mask)) met.push_back(slice.GetSliceID().value);
    EXPECT_THAT(met, ElementsAreArray(ids)) << int(depth) << ' ' << mask;
  }
  // An opened set counts through its members and not itself, so 7 slices met give 6, and 9 give 8;
  // at kOwn it stays closed and counts as one. A table counts in all three.
  EXPECT_EQ(list.CountSlices(SliceDepth::kOwn), 4u);
  EXPECT_EQ(list.CountSlices(SliceDepth::kSets), 6u);
  EXPECT_EQ(list.CountSlices(SliceDepth::kAll), 8u);
  EXPECT_EQ(list.GetParentListID(SliceID(22)), SliceID(2));
}

TEST(SliceIterator, SurvivesEditsOnTheWay) {
  SliceList list = MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)});
  std::vector<int32_t> met;
  for (const Slice& slice : SliceIterator(list, SliceDepth::kAll, SliceMask::kUser)) {
    met.push_back(slice.GetSliceID().value);
    // The walk must go on to slice 2 although slice 1 has just left the list.
    list.RemoveSlice(slice.GetSliceID());
  }
  EXPECT_THAT(met, ElementsAre(1, 2));
  EXPECT_THAT(BoundsOf(list.GetSlices()), ElementsAre(kPage));
}

TEST(SliceList, EditedAutomaticSliceBecomesTheUsers) {
  SliceList list = MakeList(kPage, {MakeUserSlice(1, kLeftHalf)});
  Slice automatic = list.GetSlices().back();
  ASSERT_FALSE(automatic.IsNull());
  automatic.SetURL(u"a.html");
  // The ID stays, so callers can go on using it, but the slice leaves the default group for one of
  // its own.
  Slice stored = list.UpdateSlice(automatic);
  EXPECT_EQ(stored.GetOrigin(), ESliceOrigin::kUser);
  EXPECT_EQ(stored.GetSliceID(), automatic.GetSliceID());
  EXPECT_NE(stored.GetGroupID(), kDefaultSliceGroup);
  EXPECT_EQ(list.GetSliceIDs().at(stored.GetGroupID()), std::vector{stored.GetSliceID()});
}

TEST(SliceList, EditedNullSliceLeavesANewOneBehind) {
  SliceList list = MakeList(kPage);
  Slice null_slice = list.GetSlices()[0];
  null_slice.SetURL(u"a.html");
  // The edited slice cannot stay the null slice: it gets another ID, and a null slice remains in
  // the list though it fills no cell.
  Slice stored = list.UpdateSlice(null_slice);
  EXPECT_FALSE(stored.IsNull());
  EXPECT_TRUE(list.ContainsSlice(kNullSlice));
  EXPECT_EQ(list.GetFirstUserSliceID(), stored.GetSliceID());
  EXPECT_EQ(list.GetCells().size(), 1u);
}

// Who edits several selected slices knows the next one by its ID.
TEST(SliceList, EditedMemberLeavesAutomaticSlicesTheirIDs) {
  WithSliceLists on(true);
  for (const ESliceType type : {ESliceType::kTable, ESliceType::kSet}) {
    SliceList list = MakeList(kPage, {MakeOwner(1, type, kLeftHalf, {11})});
    const SliceID automatic = list.GetCells().back().GetSliceID();
    Slice member = list.FindSliceOrFail(SliceID(11));
    member.SetURL(u"a.html");
    list.UpdateSlice(member);
    EXPECT_TRUE(list.ContainsSlice(automatic));
    EXPECT_EQ(list.GetAllCells().front().GetURL(), u"a.html");
  }
}

TEST(SliceList, SliceThatBecomesASetLeavesNoHole) {
  WithSliceLists on(true);
  SliceList list = MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)});
  // The new set comes with an empty nested list, which has to be filled, or the left half would
  // have no cell.
  list.UpdateSlice(MakeOwner(1, ESliceType::kSet, kLeftHalf, {}));
  EXPECT_THAT(BoundsOf(list.GetAllCells()), ElementsAre(kLeftHalf, kRightHalf));
}

TEST(SliceList, SoleSliceIsTheOneThatMakesUpThePage) {
  // An untouched page answers with the null slice; a slice that leaves part of the page free gives
  // kNoSlice, as do two that share it.
  EXPECT_EQ(MakeList(kPage).GetFirstUserSliceID(), kNullSlice);
  EXPECT_EQ(MakeList(kPage, {MakeUserSlice(1, kPage)}).GetFirstUserSliceID(), SliceID(1));
  EXPECT_EQ(MakeList(kPage, {MakeUserSlice(1, kLeftHalf)}).GetFirstUserSliceID(), kNoSlice);
  EXPECT_EQ(MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)}).GetFirstUserSliceID(),
            kNoSlice);
}

TEST(SliceList, FullListStaysAsItIs) {
  SliceList list = MakeList(kPage);
  // Filling the record directly reaches the limit without adding slices one by one. The failed
  // AddSlice must leave the size alone.
  list.WriteRecord().slices.resize(SliceList::kMaxSlices, MakeUserSlice(1, kPage));
  EXPECT_THROW(list.AddSlice(MakeUserSlice(2, kLeftHalf)), std::bad_alloc);
  EXPECT_EQ(list.GetSlices().size(), SliceList::kMaxSlices);
}

TEST(SliceList, CopiesChangeOnTheirOwn) {
  WithSliceLists on(true);
  SliceList list = MakeList(kPage, {MakeOwner(1, ESliceType::kSet, kPage, {11})});
  SliceList copy = list;
  // The edit is one level down, so it must not show through in the nested list of the original.
  Slice member = copy.FindSliceOrFail(SliceID(11));
  member.SetURL(u"a.html");
  copy.UpdateSlice(member);
  EXPECT_TRUE(list.FindSlice(SliceID(11))->GetURL().IsEmpty());
  EXPECT_EQ(copy.FindSlice(SliceID(11))->GetURL(), u"a.html");
}

// The next save writes the list back: what was lost on reading would be lost for good.
TEST(SliceList, DamagedSliceCostsNoOther) {
  SliceList list = MakeList(kPage, {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)});
  ValueDictionary descriptor = list.ToDescriptor(6);
  ValueList slices = GetDescriptorList(descriptor, "slices");
  ValueDictionary damaged = slices.Get(0).GetDictionary();
  // A number where text belongs makes slice 1 unreadable; it alone is dropped, and slice 2 comes
  // back equal in full.
  SetDescriptorInteger(damaged, "url", 7);
  slices.At(0) = damaged;
  SetDescriptorList(descriptor, "slices", slices);

  SliceList read;
  read.ReadDescriptor(descriptor);
  EXPECT_FALSE(read.ContainsSlice(SliceID(1)));
  EXPECT_EQ(*read.FindSlice(SliceID(2)), *list.FindSlice(SliceID(2)));
}

// A set of 11 and 12, a hidden table of 21, and 3, which follows a layer and shares the group of 11.
SliceList MakeTree() {
  SliceList list = MakeList(kPage);
  Slice table = MakeOwner(2, ESliceType::kTable, kRightHalf, {21});
  table.SetVisible(false);
  Slice of_layer = MakeUserSlice(3, {50, 0, 100, 50});
  of_layer.SetAssociatedLayer(LayerID(9));
  of_layer.SetGroupID(MakeUserSlice(11, kPage).GetGroupID());
  // AddSlice puts each one in front, so the set ends up first, then the table, then 3. The group
  // of 11 is 11, because MakeUserSlice uses the ID for the group as well.
  for (const Slice& slice : {of_layer, table, MakeOwner(1, ESliceType::kSet, kLeftHalf, {11, 12})})
    list.AddSlice(slice);
  return list;
}

TEST(SliceTree, AnswersForEverySlice) {
  WithSliceLists on(true);
  const SliceList list = MakeTree();
  const struct {
    // Slice 21 is visible itself but counts as not shown, since its table is hidden; 11 comes
    // before the table because its set does. The unknown 99 is reported as shown.
    int32_t id;
    bool is_table, has_list, is_shown, is_linked, is_before_table;
  } cases[] = {{1, false, true, true, false, true},  {11, false, false, true, true, true},
               {2, true, true, false, false, true},  {21, false, false, false, false, false},
               {3, false, false, true, true, false}, {99, false, false, true, false, false}};
  for (const auto& [number, is_table, has_list, is_shown, is_linked, is_before_table] : cases) {
    SCOPED_TRACE(number);
    const SliceID id(number);
    EXPECT_EQ(list.IsTable(id), is_table);
    EXPECT_EQ(list.IsTableOrSet(id), has_list);
    EXPECT_EQ(list.IsSliceShown(id), is_shown);
    EXPECT_EQ(list.IsSliceInGroup(id), is_linked);
    EXPECT_EQ(list.IsSliceBefore(id, SliceID(2)), is_before_table);
  }
  std::vector<SliceID> lists;
  for (NestedListIterator walk(list); walk.Next();) lists.push_back(walk.Current().GetListID());
  EXPECT_THAT(lists, ElementsAre(SliceID(1), SliceID(2)));
}

TEST(SliceTree, MovesAllButSlicesOfLayers) {
  WithSliceLists on(true);
  SliceList list = MakeTree();
  list.Offset({5, 7});
  for (int32_t id : {1, 12}) EXPECT_EQ(list.FindSliceOrFail(SliceID(id)).GetBounds(), kLeftHalf.MovedBy({5, 7}));
  EXPECT_EQ(list.FindSliceOrFail(SliceID(21)).GetBounds(), kRightHalf.MovedBy({5, 7}));
  EXPECT_EQ(list.FindSliceOrFail(SliceID(3)).GetBounds(), (GRect{50, 0, 100, 50}));

  Slice slice = MakeUserSlice(4, kRightHalf);
  // The right edge would be 100 + INT32_MAX - 60, which is over the limit, so it stops at
  // INT32_MAX.
  slice.Offset({INT32_MAX - 60, 0});
  EXPECT_EQ(slice.GetBounds().right, INT32_MAX);
  // Left is 50 less INT32_MIN, again too large, and is held at INT32_MAX; top is 0 - 2 and right
  // 100 + 3.
  slice.SetOutsets({INT32_MIN, 2, 3, INT32_MAX});
  EXPECT_EQ(slice.AddOutsets(kRightHalf), (GRect{INT32_MAX, -2, 103, INT32_MAX}));
}

TEST(SliceTree, PromotesInNestedListsToo) {
  WithSliceLists on(true);
  SliceList list = MakeTree();
  list.SetNestedList(SliceID(2), MakeList(kRightHalf, {MakeUserSlice(22, {50, 0, 100, 10})}));
  // Slice 22 leaves the table free below 10; after Update an automatic slice stands there, at
  // place 1 behind it.
  list.Update();
  const SliceID automatic = list.FindSliceOrFail(SliceID(2)).GetNestedSliceList().GetSlices().at(1).GetSliceID();
  std::vector<SliceID> ids{SliceID(3), automatic, kNullSlice};
  // The vector is changed in place: the null slice's entry gets the ID of the promoted slice. The
  // slice of a layer is passed over, and a second call finds nothing left to do.
  ASSERT_TRUE(list.PromoteAutoSlices(ids));
  EXPECT_EQ(list.FindSliceOrFail(automatic).GetOrigin(), ESliceOrigin::kUser);
  EXPECT_EQ(list.FindSliceOrFail(SliceID(3)).GetOrigin(), ESliceOrigin::kLayer);
  EXPECT_NE(ids[2], kNullSlice);
  EXPECT_FALSE(list.PromoteAutoSlices(ids));
  EXPECT_THROW(list.SetNestedList(SliceID(99), {}), NanoTrellis::NullPointerException);
}

}  // namespace
