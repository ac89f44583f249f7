#pragma once

#include "framework/widgets/page_controller.h"
#include "ui/panes/pane_layout.h"

// Tabs count from 1, in the order of the views.
constexpr int32_t GetTabOf(ViewMode mode) { return int32_t(mode) + 1; }
constexpr ViewMode GetViewOfTab(int32_t tab) { return ViewMode(tab - 1); }

// The tabs above the previews.
class ImageTabPane : public KVXPageController {
 public:
  static constexpr MessageId kTabChosenMessage{10000};  // by the user; parameter: the tab's number, an int32_t

  explicit ImageTabPane(KVXItemRef item);

  void SelectView(ViewMode mode) { SelectPage(GetTabOf(mode)); }
};
