// How the main dialog builds its items and panels, and keeps its own items true to the preferences.
#include "document/image_document.h"
#include "framework/dialogs/desktop.h"
#include "ui/context/animation_panel_base.h"
#include "ui/main_dialog/idle_work.h"
#include "ui/main_dialog/main_dialog.h"
#include "ui/main_dialog/window_place.h"
#include "ui/main_dialog/zoom_field.h"
#include "ui/output/preview/device_emulation_link.h"
#include "ui/output/preview/preview_button.h"
#include "ui/panels/info_panel.h"
#include "ui/panels/optimize/optimize_panel.h"
#include "ui/panels/tabbed_panels.h"
#include "ui/panes/image_controller.h"
#include "ui/panes/slices/slice_display_settings.h"

using namespace ItemID;

namespace {

constexpr char kPreviewIsTrueKey[] = "SlicePreviewIndicator";

// A button that does only what it is told: the dialog manager's own would end the run at once.
class CommandButton : public Trellis::BaseKVXItem {
 public:
  using BaseKVXItem::BaseKVXItem;

 private:
  void Notify(const KVXNotifier&) override {}
};

constexpr struct {
  int32_t id;
  ToolID tool;
  const char* picture;
  const char* tip;
} kToolButtons[] = {
    {kHandTool, ToolID::kHand, "ToolHand", "$$$/ToolPalette/Tips/HandTool=Hand Tool (H)"},
    {kSliceSelectTool, ToolID::kSliceSelect, "ToolSliceSelect",
     "$$$/ToolPalette/Tips/SliceModifyTool=Slice Select Tool (K)"},
    {kZoomTool, ToolID::kZoom, "ToolZoom", "$$$/ToolPalette/Tips/ZoomTool=Zoom Tool (Z)"},
    {kEyedropperTool, ToolID::kEyedropper, "ToolEyedropper", "$$$/ToolPalette/Tips/EyedropperTool=Eyedropper Tool (I)"},
};

void SetUpToolButton(KVXItemRef button, const std::string& picture, const char* tip) {
  button.SetPictureByName(picture + ".png");
  button.SetSelectedPictureByName(picture + ".png");
  button.SetRolloverPictureByName(picture + "_C.png");
  button.SetRollover(true);
  button.SetTipString(tip);
}

}  // namespace

void MainDialog::Initialize() {
  TemplateDialog::Initialize();
  const GRect place = ChooseWindowPlace(GetGlobalProperties(), GetMainScreenWorkArea());
  idle_work_ = &AddPart<IdleWork>(context_);
  SetUpButtons();
  SetUpStatusLine();
  SetUpPreviews();
  AddPart<TabbedPanelsController>(context_);
  SetUpAnimationPanel();
  AddPart<OptimizePanel>(context_);
  AddPart<InfoPanel>(context_);
  AddPart<PreviewButton>(context_);
  AddPart<DeviceEmulationLink>(context_);
  AddPart<ZoomField>(context_).Init();
  document_.GetSlicePreviewIndicator();
  FollowPreference(kPreviewIsTrueKey);
  tools_->SetCurrentToolByID(document_.HasSeveralSlices() ? ToolID::kSliceSelect : ToolID::kHand);

  SetBoundsRect(place);
  LayoutAfterResize();
  StartTimer();
  context_.RequestImageReload();
}

void MainDialog::SetUpButtons() {
  for (int32_t id : {kSave, kCancel, kDone})
    OnUserChange(AdoptCustomItem<CommandButton>(Item(id)), [this, id] { PressButton(id); });
  Item(kSave).SetText("$$$/Trimwell/MainDialog/SaveButton=Save");
  ShowButtonTexts();
  Item(kDeviceEmulator).SetTipString("$$$/Trimwell/MainDialog/ToolTips/Pocketlab=Test in Pocketlab");
  Item(kPreviewMenu).SetItemStyle(kKVXRoundPopupMenuStyle);
  Item(kPreviewMenu).SetTipString("$$$/Trimwell/MainDialog/ToolTips/OptionMenuItem=Preview Menu");
}

void MainDialog::ShowButtonTexts() {
  const auto show = [&](int32_t id, const char* text, const char* tip) {
    Item(id).SetText(text);
    Item(id).SetTipString(tip);
  };
  if (reset_mode_) {
    show(kCancel, "$$$/Trimwell/MainDialog/ResetButton=Reset",
         "$$$/Trimwell/MainDialog/ToolTips/Reset=Reset settings to previously saved or remembered settings");
    show(kDone, "$$$/Trimwell/MainDialog/RememberButton=Remember",
         "$$$/Trimwell/MainDialog/ToolTips/Remember=Remember current settings");
  } else {
    show(kCancel, "$$$/Trimwell/MainDialog/CancelButton=Cancel",
         "$$$/Trimwell/MainDialog/ToolTips/Cancel=Reset settings and close dialog");
    show(kDone, "$$$/Trimwell/MainDialog/DoneButton=Done",
         "$$$/Trimwell/MainDialog/ToolTips/Done=Remember current settings and close dialog");
  }
}

void MainDialog::SetUpStatusLine() {
  Item(kProgressBar).SetRange(0, 100);
  Item(kProgressBar).Hide();
  Item(kProgressMessage).Hide();
  Item(kPreviewWarning).SetPictureByName("CLUTPaletteWarning.png");
  Item(kPreviewWarning)
      .SetTipString(
          "$$$/Trimwell/MainDialog/ToolTips/PreviewWarningTip=The selection may not accurately preview what is in the "
          "browser");
}

void MainDialog::SetUpPreviews() {
  GetGlobalProperties().SetInteger(kShowSlicesKey, document_.GetAllSlices().size() != 1);
  context_.image_controller = &AddPart<ImageController>(context_);
  tools_ = &context_.image_controller->GetToolManager();
  for (const auto& button : kToolButtons) {
    SetUpToolButton(Item(button.id), button.picture, button.tip);
    OnUserChange(Item(button.id), [this, tool = button.tool] {
      SelectTool(tool);
      context_.preview_area->TakeFocus();
    });
  }
  Item(kEyedropperColor).SetTipString("$$$/Trimwell/MainDialog/ToolTips/EyeDropperColorSwatchItem=Eyedropper Color");
  Item(kEyedropperColor).SetAccessibleName(Item(kEyedropperColor).GetTipString());
  SetUpToolButton(Item(kShowSlices), "SlicesVisibility",
                  "$$$/ToolPalette/Tips/ToggleSliceVis=Toggle Slices Visibility (Q)");
  OnUserChange(Item(kShowSlices), [this] { SetShowSlices(!GetShowSlices()); });
  FollowPreference(kShowSlicesKey);
}

void MainDialog::SetUpAnimationPanel() {
  if (std::unique_ptr<AnimationPanel> panel = CreateAnimationPanel(context_, Item(kAnimationFrame))) {
    context_.animation_panel = panel.get();
    parts_.push_back(std::move(panel));
    return context_.animation_panel->Init();
  }
  constexpr int32_t kItems[] = {kAnimationFrame, kLoopingLabel, kLooping,   kFrameCounter, kFirstFrame,
                                kPreviousFrame,  kPlay,         kNextFrame, kLastFrame};
  context_.ShowItems(kItems, false);
}

void MainDialog::FollowPreference(const char* key) {
  GetGlobalProperties().AddPropertyListener(key, this);
  ListenToMessage(PropertyChangedMessage(), nullptr);
}

void MainDialog::ListenToMessage(MessageId message, void*) {
  if (message != PropertyChangedMessage()) return;
  FindItemByID(kShowSlices).SetBooleanValue(GetShowSlices());
  FindItemByID(kPreviewWarning).Show(!GetGlobalProperties().GetBoolean(kPreviewIsTrueKey, true));
}
