/*
 * Edits slices of a document through the slice options dialog and compares them with expected
 * copies. The fixture puts two slices into the document and keeps the same two as members; a test
 * applies the expected changes to those members and checks that the document agrees. Edit selects
 * slices before it opens the dialog, since the dialog works on the selection. Steps have to press
 * OK themselves.
 */
#include "ui/output/slices/slice_options.h"

#include <gmock/gmock.h>

#include "document/image_document.h"
#include "tests/document/fake_source.h"
#include "tests/framework/dialogs/layout_fixture.h"
#include "tests/window/driver/dialog_check.h"
#include "ui/output/slices/slice_options_dialog.h"

namespace {

using testing::IsEmpty;
using Vireo::Slice;

// Two slices of the user's that differ in every field, and automatic ones around them.
class SliceOptionsTest : public LayoutTest {
 protected:
  static void SetUpTestSuite() { RegisterImages(); }

  SliceOptionsTest() {
    first_.SetName(u"first");
    first_.SetURL(u"a.html");
    first_.SetTarget(u"_top");
    first_.SetMessage(u"Hello");
    first_.SetAltTag(u"First");
    second_.SetType(ESliceType::kNoImage);
    second_.SetCellText(u"two\rlines");
    // Plain text, so that ticking the HTML option later is a real change.
    second_.SetCellTextIsHTML(false);
    second_.SetHorzAlign(ESliceHorzAlign::kRight);
    second_.SetVertAlign(ESliceVertAlign::kBaseline);
    second_.SetBGColorType(ESliceBGColorType::kColor);
    second_.SetBGColor({1, 2, 3, 255});
    // The list is a copy, so the added slices reach the document only when it is set again.
    Vireo::SliceList slices = document_.GetSliceLists();
    for (const Slice& slice : {first_, second_}) slices.AddSlice(slice);
    document_.SetSliceLists(slices);
  }

  void Edit(const std::vector<SliceID>& selection, const std::function<void(Driver&)>& steps) {
    document_.SetSelectedSlices(selection);
    Drive([&] { EditSliceOptions(document_); }, steps);
  }
  Slice Find(SliceID id) const { return document_.GetSliceLists().FindSliceOrFail(id); }

  // Stands before document_ because members are built in this order and the document is made from
  // it.
  FakeSource source_;
  CImageDocument document_{source_};
  const SliceID kFirst{1}, kSecond{2};
  Slice first_ = MakeSlice(1, 1, {10, 10, 40, 40}), second_ = MakeSlice(2, 2, {50, 10, 90, 40});
};

TEST_F(SliceOptionsTest, OnlyWhatIsEditedChangesInSeveralSlices) {
  Edit({kFirst, kSecond}, [](Driver& user) {
    // An image and a slice without one share neither the link nor the alignment fields, so those
    // are not shown at all.
    EXPECT_FALSE(user.Find("URL") || user.Find("Horiz"));
    EXPECT_EQ(user.Read(22001).text, "");
    user.Click("OK");
  });
  // Blank fields stand for differing values, and OK must not write the blanks into the slices.
  EXPECT_TRUE(Find(kFirst) == first_ && Find(kSecond) == second_);

  Edit({kFirst, kSecond}, [](Driver& user) {
    // Once both are images the link fields appear, empty because only the first slice has such
    // values. Just the type and the alt text may change.
    user.Choose("Slice Type", "Image");
    EXPECT_THAT(CheckDialog(user), IsEmpty());
    for (const char* field : {"Name", "URL", "Target", "Message"}) EXPECT_EQ(user.Read(field).text, "") << field;
    user.Enter("Alt", "Both");
    user.Click("OK");
  });
  second_.SetType(ESliceType::kImage);
  for (Slice* slice : {&first_, &second_}) slice->SetAltTag(u"Both");
  EXPECT_TRUE(Find(kFirst) == first_ && Find(kSecond) == second_);
}

TEST_F(SliceOptionsTest, EditsTheCellOfASliceWithoutImage) {
  Edit({kSecond}, [](Driver& user) {
    EXPECT_THAT(CheckDialog(user), IsEmpty());
    EXPECT_EQ(user.Read(22202).text, "two\nlines");
    // Return goes into the text instead of pressing OK, and it replaces the whole selected text.
    // The field shows \n where the slice stores \r, hence the single \r expected below.
    user.Key("Return");
    user.Click(22208);
    user.Choose("Vert", "Middle");
    user.Choose(22005, "Matte");
    user.Click("OK");
  });
  second_.SetCellText(u"\r");
  second_.SetCellTextIsHTML(true);
  second_.SetVertAlign(ESliceVertAlign::kMiddle);
  second_.SetBGColorType(ESliceBGColorType::kMatte);
  EXPECT_TRUE(Find(kSecond) == second_);
}

TEST_F(SliceOptionsTest, ADefaultNameThatTellsTheTypeStaysADefault) {
  OutputSettings settings = document_.GetOutputSettings();
  // The default name now depends on the slice type, so it changes along with the type. The dialog
  // must not mistake this new default for a name the user gave.
  settings.html.file_saving.slice_names.SetComponent(0, EFileNameComponent::kSliceType);
  document_.SetOutputSettings(settings);
  Edit({kSecond}, [](Driver& user) {
    user.Choose("Slice Type", "Image");
    user.Click("OK");
  });
  EXPECT_FALSE(Find(kSecond).HasName());
}

TEST_F(SliceOptionsTest, AnAutomaticSliceStaysLinkedUntilItIsGivenSomething) {
  Edit({document_.GetAllSlices().front().GetSliceID()}, [](Driver& user) {
    EXPECT_EQ(user.Read("Linked").tip, "Indicates slice has linked optimization settings");  // that of its frame
    EXPECT_THAT(CheckDialog(user), IsEmpty());
    EXPECT_FALSE(user.Read("Target").enabled);
    user.Click("URL");
    user.Type("x");
    // An entered address is enough to end the link, and deleting it restores the link while the
    // dialog is still open.
    EXPECT_FALSE(user.Find("Linked"));
    user.Key("Backspace");
    EXPECT_TRUE(user.Find("Linked"));
    // Blanks around the address and the target are dropped. Tab can reach the target only because
    // an address is now there.
    user.Type("b.html ");
    user.Key("Tab");
    user.Type(" _blank ");
    user.Click("OK");
  });
  // The edited slice has become one of the user's, so it is looked up through the selection and
  // not by the automatic slice's id. Stopping here protects the index below.
  ASSERT_EQ(document_.GetSelectedSliceCount(), 1u);
  const Slice edited = Find(document_.GetSelectedSlices()[0]);
  EXPECT_FALSE(edited.IsAutomatic() || edited.HasName());
  EXPECT_EQ(edited.GetURL().UTF8() + edited.GetTarget().UTF8(), "b.html_blank");
}

}  // namespace
