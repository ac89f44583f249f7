#pragma once

#include "framework/core/listener.h"
#include "ui/panes/image_tabs.h"
#include "ui/panes/multi_image_pane.h"
#include "ui/panes/tools/tool_manager.h"

// The previews of the main dialog, with their tabs and tools. It keeps the tabs, the view and the preference
// "DisplayMode" in step. The dialog opens with the view that was used last, but never with the original alone unless
// Alt is held.
class ImageController : private SListener {
 public:
  explicit ImageController(DialogContext& context);  // when the dialog has its items

  MultiImagePane& GetMultiImagePane() { return area_; }
  ImageTabPane& GetImageTabPane() { return tabs_; }
  ToolManager& GetToolManager() { return tools_; }

  // These change no preference.
  void ShowView(ViewMode mode);
  void ShowOriginalView() { ShowView(ViewMode::kOriginal); }
  bool IsOptimizedViewShown() const { return area_.GetViewMode() != ViewMode::kOriginal; }

 private:
  void ListenToMessage(MessageId message, void* parameter) override;
  void FollowTab(ViewMode mode);

  ToolManager tools_;
  MultiImagePane area_;
  ImageTabPane tabs_;
};
