/*
 * Checks that slices share settings by sharing a group, and that the first slice of the selection
 * decides which settings these are. Linking gives the others its group; unlinking gives slices
 * groups of their own with the settings they had. The qualities 11 and 22 show whose settings won.
 */
#include "document/slice_linking.h"

#include <gmock/gmock.h>

#include "document/image_document.h"
#include "tests/document/fake_source.h"

using testing::ElementsAre;

namespace {

// A user's slice of quality 11 on the left; the automatic one beside it has 22.
class SliceLinking : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImages(); }

  SliceLinking() {
    Vireo::SliceList slices = document_.GetSliceLists();
    slices.AddSlice(MakeSlice(user_.value, 500, kLeftHalf));
    document_.SetSliceLists(slices);
    // The automatic slice fills what the user's slice leaves free, and comes last in the list.
    automatic_ = document_.GetAllSlices().back().GetSliceID();
    TargetSettings settings = MakeDefaultSettings(FileFormat::kJPEG);
    settings.quality = 11;
    // The user's slice was made with group 500, while the automatic one belongs to the default
    // group, so the two start with separate settings.
    document_.SetTargetSettings(settings, SliceGroupID{500});
    settings.quality = 22;
    document_.SetTargetSettings(settings, kDefaultSliceGroup);
  }

  Vireo::Slice Find(SliceID id) const { return document_.GetSliceLists().FindSliceOrFail(id); }
  int32_t GetQuality(SliceID id) const { return document_.GetTargetSettings(Find(id).GetGroupID()).quality; }

  FakeSource source_;
  CImageDocument document_{source_};
  const SliceID user_{1};
  SliceID automatic_;
};

TEST_F(SliceLinking, UserSliceFirstGivesItsSettings) {
  document_.SetSelectedSlices({user_, automatic_});
  ASSERT_TRUE(CanLinkSelectedSlices(document_));
  EXPECT_FALSE(CanUnlinkAllSlices(document_));
  LinkSelectedSlices(document_);
  // Linking moves both to a new group, 1, in place of 500.
  EXPECT_EQ(document_.GetCurrentTargetKey(), SliceGroupID{1});
  EXPECT_EQ(GetQuality(automatic_), 11);
  EXPECT_FALSE(Find(automatic_).IsAutomatic());
  EXPECT_FALSE(CanLinkSelectedSlices(document_));
  ASSERT_TRUE(CanUnlinkAllSlices(document_));

  UnlinkAllSlices(document_);
  EXPECT_FALSE(CanUnlinkSelectedSlice(document_));
  // Each keeps the shared quality after the split; the automatic slice doesn't go back to 22.
  EXPECT_EQ(GetQuality(user_), 11);
  EXPECT_EQ(GetQuality(automatic_), 11);
}

TEST_F(SliceLinking, AutomaticSliceFirstStaysAutomatic) {
  document_.SetSelectedSlices({automatic_, user_});
  LinkSelectedSlices(document_);
  EXPECT_THAT(document_.GetSelectedSlices(), ElementsAre(automatic_, user_));
  EXPECT_TRUE(Find(automatic_).IsAutomatic());
  EXPECT_EQ(GetQuality(user_), 22);

  // Selecting one of the two is enough to take it out of the group.
  document_.SetSelectedSlices({automatic_});
  ASSERT_TRUE(CanUnlinkSelectedSlice(document_));
  UnlinkSelectedSlice(document_);
  EXPECT_NE(Find(automatic_).GetGroupID(), Find(user_).GetGroupID());
  EXPECT_EQ(GetQuality(automatic_), 22);
}

TEST_F(SliceLinking, SelectionFollowsANewID) {
  // Without user slices an automatic one is left, and unlinking turns it into a user's slice. The
  // selection has to name it by its present ID, or Find would fail.
  document_.SetSliceLists({});
  UnlinkSelectedSlice(document_);
  ASSERT_EQ(document_.GetSelectedSliceCount(), 1u);
  EXPECT_FALSE(Find(document_.GetSelectedSlices()[0]).IsAutomatic());
  EXPECT_EQ(document_.GetCurrentTargetSettings().quality, 22);
}

}  // namespace
