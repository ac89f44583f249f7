/*
 * Works the tabs of a page controller by mouse, keys and calls, once with a theme and once
 * without. The listener collects the page numbers that the user chooses. It is added after the
 * first page is selected, so that selection isn't heard.
 */
#include "framework/widgets/page_controller.h"

#include "framework/widgets/visual_styles.h"
#include "tests/framework/dialogs/dialog_fixture.h"
#include "tests/window/driver/without_theme.h"

namespace {

class Tabs : public DialogTest, public testing::WithParamInterface<bool> {
 protected:
  Tabs() : DialogTest(GetParam() ? StartWindowModule() : WithoutTheme(StartWindowModule())) {
    for (const char* title : {"Original", "Optimized", "2-Up", "4-Up"}) tabs.AddPage(title);
    tabs.SelectPage(1);
    tabs.AddListener(&listener_);
  }

  KVXPageController tabs{window->CreateItem(1, kKVXUserType, {10, 10, 390, 38})};
  std::vector<int32_t> heard;

 private:
  Hearing listener_{[this](MessageId, void* number) { heard.push_back(*static_cast<int32_t*>(number)); }};
};

TEST_P(Tabs, AReleaseOnThePressedTabChoosesIt) {
  EXPECT_EQ(IsThemed(), GetParam());
  // Leaving the pressed tab doesn't cancel the press; only the place of the release counts. The
  // first round ends on another tab and chooses nothing.
  for (const char* end : {"Optimized", "2-Up"}) {
    user.Move("2-Up");
    user.Press();
    user.Move("4-Up");
    user.Move(end);
    user.Release();
  }
  // The tab is already current, yet the click is heard again.
  user.Click("2-Up");
  EXPECT_EQ(heard, (std::vector{3, 3}));
}

TEST_P(Tabs, LeftAndRightStepToTheEnds) {
  tabs.Activate();
  // Left on the first page does nothing and doesn't wrap round, so four keys give three changes.
  for (const char* key : {"Left", "Right", "Right", "Left"}) user.Key(key);
  EXPECT_EQ(heard, (std::vector{2, 3, 2}));
}

TEST_P(Tabs, APressedOrCurrentPageMayBeRemovedAndBadIndexesAreIgnored) {
  user.Move("Original");
  user.Press();
  // RemovePage and InsertPage count from 0, but SelectPage from 1. With three pages left, 3 is
  // therefore too large to remove, 4 too large to insert at or to select, and inserting at 3
  // appends. Removing the current page leaves page 0, none.
  tabs.RemovePage(0);
  user.Release();
  tabs.RemovePage(3);
  tabs.InsertPage("Far", 4);
  tabs.SelectPage(4);
  EXPECT_EQ(tabs.GetCurrentPageIndex(), 0);
  tabs.InsertPage("Last", 3);
  user.WaitForIdle();
  EXPECT_EQ(user.Read(1).text, "Optimized\n2-Up\n4-Up\nLast");
  EXPECT_TRUE(heard.empty());
}

TEST_P(Tabs, ThatDoNotFitArePushedTogether) {
  tabs.Size(150, 28);
  EXPECT_EQ(tabs.GetCurrentPageRect().left, 4);
  tabs.SelectPage(4);
  EXPECT_EQ(tabs.GetCurrentPageRect().right, 149);
}

INSTANTIATE_TEST_SUITE_P(WithAndWithoutTheme, Tabs, testing::Bool());

TEST(VisualStyles, LimitTheRectangle) {
  // The sides are held within 15000 either way, and a bottom above the top is moved to it, here
  // from 2 to 5.
  EXPECT_EQ(StThemeData::LimitRect({-20000, 5, 40000, 2}), (GRect{-15000, 5, 15000, 5}));
}

}  // namespace
