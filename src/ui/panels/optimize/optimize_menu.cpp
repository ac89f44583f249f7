#include "ui/panels/optimize/optimize_menu.h"

#include "document/image_document.h"
#include "document/settings/settings_manager.h"
#include "document/slice_linking.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "target_settings/settings_comparison.h"
#include "ui/context/dialog_context.h"
#include "ui/output/settings/output_settings_dialog.h"
#include "ui/panels/optimize/named_settings_dialog.h"
#include "ui/panels/optimize/presets_popup.h"
#include "ui/panels/optimize/size_dialog.h"
#include "ui/panes/multi_image_pane.h"
#include "ui/panes/slices/slice_display_settings.h"

namespace {

enum Command : int32_t {
  kSaveSettings = 1,
  kDeleteSettings = 2,
  kOptimizeToSize = 6,
  kRepopulateViews = 8,
  kLinkSlices = 10,
  kUnlinkSlice = 11,
  kUnlinkAllSlices = 12,
  kEditOutputSettings = 14,
  kConvertToSRGB = 15,
};

constexpr struct {
  int32_t command = 0;
  const char* text = nullptr;  // none for a separator
} kEntries[] = {
    {kSaveSettings, "$$$/OptimizePalette/SaveSettingsOption=Save Settings..."},
    {kDeleteSettings, "$$$/OptimizePalette/DeleteSettingsOption=Delete Settings"},
    {},
    {kOptimizeToSize, "$$$/OptimizePalette/OptimizeToFileSize=Optimize to File Size..."},
    {kConvertToSRGB, "$$$/OptimizePalette/ConvertTosRGB=Convert to sRGB"},
    {},
    {kRepopulateViews, "$$$/OptimizePalette/RepopulateViews=Repopulate Views"},
    {},
    {kLinkSlices, "$$$/OptimizePalette/LinkSlices=Link Slices"},
    {kUnlinkSlice, "$$$/OptimizePalette/UnlinkSlices=Unlink Slice"},
    {kUnlinkAllSlices, "$$$/OptimizePalette/UnlinkAllSlices=Unlink All Slices"},
    {},
    {kEditOutputSettings, "$$$/OptimizePalette/OutputSettings=Edit Output Settings..."},
};

}  // namespace

OptPanelFlyoutMenu::OptPanelFlyoutMenu(DialogContext& context, const PresetsPopup& presets)
    : KVXIconPopup(context.Item(ItemID::kOptimizeMenu)), context_(context), presets_(presets) {}

void OptPanelFlyoutMenu::Init() {
  SetItemStyle(kKVXRoundPopupMenuStyle);
  for (const auto& entry : kEntries) entry.text ? void(AppendMenuItem(entry.text, entry.command)) : AppendSeparator();
}

void OptPanelFlyoutMenu::UpdateMenuItems() {
  const CImageDocument& document = context_.GetDocument();
  const bool shows_result = !presets_.IsOriginalChosen();
  const bool shows_settings = shows_result && document.GetSelectedSliceCount() > 0 && !GetSelection().IsMixed();
  const bool is_named = FindPresetToDelete().has_value();
  EnableMenuItem(kSaveSettings, shows_settings && !is_named);
  EnableMenuItem(kDeleteSettings, shows_settings && is_named);
  EnableMenuItem(kOptimizeToSize, shows_result);
  EnableMenuItem(kRepopulateViews, shows_result && context_.preview_area->CountPanes() > 2);
  EnableMenuItem(kLinkSlices, CanLinkSelectedSlices(document));
  EnableMenuItem(kUnlinkSlice, CanUnlinkSelectedSlice(document));
  EnableMenuItem(kUnlinkAllSlices, CanUnlinkAllSlices(document));
  CheckMenuItem(kConvertToSRGB, IsConvertToSRGBOn());
}

void OptPanelFlyoutMenu::HandleMenuCommand(int32_t command) {
  CImageDocument& document = context_.GetDocument();
  CSettingsManager& named = *ThrowIfNull(CSettingsManager::Instance());
  const auto change_links = [&](void (*change)(CImageDocument&)) {
    change(document);
    GetGlobalProperties().SetInteger(kShowSlicesKey, 1);  // their badges tell which are linked
  };
  switch (command) {
    case kSaveSettings:
      if (const auto selection = GetSelection(); !selection.IsMixed()) SaveSettingsDialog(named, selection.GetFirst());
      return;
    case kDeleteSettings:
      if (const auto name = FindPresetToDelete()) named.DeleteSettings(*name);
      return;
    case kOptimizeToSize:
      if (context_.SettleSize()) OptimizeToSizeDialog(context_).Run(context_.single_format.has_value());
      return;
    case kConvertToSRGB:
      ChooseConvertToSRGB(!IsConvertToSRGBOn());
      return document.RefreshTargets();
    case kRepopulateViews:
      return context_.preview_area->ChooseActivePane();
    case kLinkSlices:
      return change_links(LinkSelectedSlices);
    case kUnlinkSlice:
      return change_links(UnlinkSelectedSlice);
    case kUnlinkAllSlices:
      return change_links(UnlinkAllSlices);
    case kEditOutputSettings:
      EditOutputSettings(kHTMLPage, &document);
      return;
  }
}

bool OptPanelFlyoutMenu::Track(const KVXTracker& tracker) {
  if (tracker.action == kKVXActionPress) UpdateMenuItems();
  return KVXIconPopup::Track(tracker);
}

void OptPanelFlyoutMenu::Notify(const KVXNotifier& notifier) {
  if (notifier.kind == kKVXNotifyUserChanged) HandleMenuCommand(GetIntValue());
}

CMixedOptimizationSettings OptPanelFlyoutMenu::GetSelection() const {
  return CMixedOptimizationSettings(context_.GetDocument().GetSelectionTargetSettings());
}

std::optional<ZString> OptPanelFlyoutMenu::FindPresetToDelete() const {
  return FindMatchingPreset(GetSelection(), TargetSettingsAndTablesEqualForFormat);
}
