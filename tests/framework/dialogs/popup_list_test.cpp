/*
 * Fills one popup list and follows its entries through finding, choosing, replacing and clearing.
 * Entries have both a value and an ID, and only the value may be chosen freely.
 */
#include "framework/dialogs/popup_list.h"

#include "tests/framework/dialogs/dialog_fixture.h"

namespace {

using PopupList = DialogTest;

TEST_F(PopupList, FindsEntriesByValueAndNumbersThemAsTheyCome) {
  const KVXItemRef popup = Add(kKVXPopupListType, 1);
  AppendPopupSeparator(popup);
  AppendPopupEntry(popup, "$$$/Test/Zero=Zero", 0);
  AppendPopupEntry(popup, "Seven", 7);
  AppendPopupEntry(popup, "Seven again", 7);
  EXPECT_EQ(FindPopupEntry(popup, 0).GetText().ToNativeString(), "Zero");
  // The separator takes ID 1 and Zero 2; of two entries with value 7, the first is found.
  EXPECT_EQ(FindPopupEntry(popup, 7).GetID(), 3);

  SelectPopupEntry(popup, 99);
  EXPECT_FALSE(HasSelectedPopupEntry(popup));
  EXPECT_THROW(GetSelectedPopupValue(popup), NanoTrellis::NullPointerException);
  user.Choose(1, "Seven again");
  EXPECT_EQ(GetSelectedPopupID(popup), 4);

  // Index 1 counts from zero, so One takes the place of Zero. Its ID is the number of entries, 4,
  // which "Seven again" has too.
  InsertPopupEntry(popup, 1, "One", 1);
  EXPECT_EQ(user.Read(1).entries, (std::vector<std::string>{"One", "Seven", "Seven again"}));
  EXPECT_EQ(GetPopupEntryIDByText(popup, "One"), 4);

  ClearPopupEntries(popup);
  EXPECT_EQ(KVXItemList(popup).Count(), 0);
  EXPECT_THROW(ClearPopupEntries(Add(kKVXTextStaticType, 2)), NanoTrellis::NullPointerException);
}

}  // namespace
