#include "ui/panes/view_menu.h"

#include <gtest/gtest.h>

TEST(ViewMenu, MarksWhatHoldsForThePane) {
  using Pane = ViewMenuState::Pane;
  using IDs = std::vector<int32_t>;
  const struct {
    ViewMenuState state;
    size_t count;
    IDs checked, disabled;
  } cases[] = {
      {{Pane{false, true, ColorCompMethod::kNone, 0.33}, {true}, true, 33600}, 28, {}, {1}},
      {{Pane{true, true, ColorCompMethod::kWindows, 0.12505}, {true, true, false, true}, false, 9600},
       33,
       {1, 7, 3, 9600, 12},
       {4}},
      {{std::nullopt, {true, true, true, true}, true, 28800}, 33, {28800}, {1, 2, 3, 4, 5}},
  };
  for (const auto& expected : cases) {
    const std::vector<ViewMenuEntry> entries = ListViewMenu(expected.state, true);
    IDs checked, disabled;
    for (const ViewMenuEntry& entry : entries) {
      if (entry.checked) checked.push_back(entry.id);
      if (!entry.enabled) disabled.push_back(entry.id);
    }
    EXPECT_EQ(std::tuple(entries.size(), checked, disabled),
              std::tuple(expected.count, expected.checked, expected.disabled));
  }
}
