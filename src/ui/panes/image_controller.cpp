#include "ui/panes/image_controller.h"

#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/input_state.h"
#include "framework/dialogs/kvx_suites.h"
#include "ui/context/dialog_context.h"
#include "ui/panes/color_swatch.h"
#include "ui/panes/tools/preview_tools.h"

namespace {

constexpr char kDisplayModeKey[] = "DisplayMode";  // the number of a tab

ViewMode ChooseFirstView() {
  if (IsAltKeyDown() && !IsControlKeyDown()) return ViewMode::kOriginal;
  const int32_t tab = GetGlobalProperties().GetInteger(kDisplayModeKey, 0);
  return tab == GetTabOf(ViewMode::kTwoUp) || tab == GetTabOf(ViewMode::kFourUp) ? GetViewOfTab(tab)
                                                                                 : ViewMode::kOptimized;
}

}  // namespace

ImageController::ImageController(DialogContext& context)
    : area_(context, tools_), tabs_(context.Item(ItemID::kViewTabs)) {
  tools_.AddTool(MakeHandTool(context.Item(ItemID::kHandTool), context));
  tools_.AddTool(MakeSliceSelectionTool(context.Item(ItemID::kSliceSelectTool)));
  tools_.AddTool(MakeZoomTool(context.Item(ItemID::kZoomTool), context));
  tools_.AddTool(MakeEyeDropperTool(context.Item(ItemID::kEyedropperTool)));
  AdoptCustomItem<ForegroundColorSwatch>(context.Item(ItemID::kEyedropperColor));

  area_.Init();
  area_.AddListener(this);
  area_.SetTabFinder([this] { return tabs_.RectToGlobal(tabs_.GetCurrentPageRect()); });
  const ViewMode first = ChooseFirstView();
  tabs_.SelectView(first);
  tabs_.AddListener(this);
  FollowTab(first);
}

void ImageController::ShowView(ViewMode mode) {
  tabs_.SelectView(mode);
  area_.SetViewMode(mode);
}

void ImageController::ListenToMessage(MessageId message, void* parameter) {
  if (message == ImageTabPane::kTabChosenMessage) FollowTab(GetViewOfTab(*static_cast<const int32_t*>(parameter)));
  if (message == ImagePane::kSettingsChangedMessage) area_.UpdateViewMenu();
}

void ImageController::FollowTab(ViewMode mode) {
  if (mode == area_.GetViewMode()) return;
  const uint32_t key = KVXBasic().GetInput().character;
  area_.SetViewMode(mode);
  if (key == kKVXKeyLeft || key == kKVXKeyRight) tabs_.Activate();  // the next arrow key is meant for them too
  GetGlobalProperties().SetInteger(kDisplayModeKey, GetTabOf(mode));
}
