// From the settings of the selected slices to the items of the optimise panel.
#include <algorithm>

#include "document/image_document.h"
#include "document/settings/color_table_provider.h"
#include "ui/context/dialog_context.h"
#include "ui/panels/optimize/optimize_panel.h"
#include "ui/panels/optimize/zoned_captions.h"

using namespace ItemID;

void OptimizePanel::ShowSelection() {
  NanoTrellis::UnicodeString reason;
  if (!context_.GetDocument().CheckSourceState(reason)) return ShowMessage(reason);
  if (context_.HasImage() && context_.GetDocument().GetSelectedSliceCount() == 0)
    return ShowMessage("$$$/Trimwell/OptimizePanel/NoSlicesSelected=No Slices Selected");
  UpdateFromSettings(GetSelection());
}

void OptimizePanel::UpdateFromSettings(const CMixedOptimizationSettings& mixed) {
  GetItem(kOptimizeMessage).Hide();
  GetItem(kPresets).Show();
  presets_.Refresh(mixed);
  GetItem(kFormat).Show(!presets_.IsOriginalChosen());
  if (presets_.IsOriginalChosen()) return ShowGroupsForFormat(FileFormat::kNone);

  const bool has_profile = context_.GetDocument().GetImageSource().GetColorProfile() != nullptr;
  ShowGroupsForFormat(GetShownFormat(mixed));
  for (const ItemValue& value : ListItemValues(mixed, has_profile)) ShowValue(value);
  for (const ItemUse& use : ListItemUses(mixed, has_profile)) GetItem(use.id).Enable(use.enabled);
  colors_.ShowCount(GetColorCountDisplay(mixed));
  ShowReduction(mixed);
  ShowZonedButtons(mixed);
  UpdateAnimationPanel();
}

void OptimizePanel::UpdateAnimationPanel() {
  context_.UpdateAnimationPanel(GetShownFormat(GetSelection()) != FileFormat::kGIF);
}

void OptimizePanel::ShowMessage(const KVXText& text) {
  ShowGroupsForFormat(FileFormat::kNone);
  GetItem(kPresets).Hide();
  GetItem(kFormat).Hide();
  GetItem(kOptimizeMessage).SetText(text);
  GetItem(kOptimizeMessage).Show();
}

// An item that both formats have is never hidden in between, and so keeps the keyboard.
void OptimizePanel::ShowGroupsForFormat(FileFormat format) {
  if (std::exchange(shown_format_, format) == format) return;
  const std::vector<int32_t> shown = ListFormatItems(format);
  for (int32_t id : ListAllFormatItems()) GetItem(id).Show(std::ranges::count(shown, id) > 0);
}

void OptimizePanel::ShowValue(const ItemValue& shown) {
  const KVXItemRef item = GetItem(shown.id);
  const bool is_popup = item.IsType(kKVXPopupListType);
  if (shown.value.has_value() == item.IsKnown()) {
    if (!shown.value) return;
    if (is_popup ? HasSelectedPopupEntry(item) && GetSelectedPopupValue(item) == *shown.value
                 : item.GetFloatValue() == *shown.value)
      return;
  }
  if (shown.value) is_popup ? SelectPopupEntry(item, int32_t(*shown.value)) : item.SetFloatValue(*shown.value);
  item.SetKnown(shown.value.has_value());
  item.Invalidate();
}

void OptimizePanel::ShowReduction(const CMixedOptimizationSettings& mixed) {
  const ReductionAlgorithm algorithm = mixed.GetFirst().reduction_algorithm;
  const bool is_named = algorithm == ReductionAlgorithm::kFileBased;
  if (mixed.IsMixed(&TargetSettings::reduction_algorithm) ||
      (is_named && mixed.IsMixed(&TargetSettings::named_palette)))
    return ShowValue({kReduction, std::nullopt});
  const CCLUTJuggler* palettes = CCLUTJuggler::Instance();
  const CCLUTEntry* palette = is_named && palettes ? palettes->FindForSettings(mixed.GetFirstNamedPalette()) : nullptr;
  const ReductionAlgorithm shown = is_named ? ReductionAlgorithm::kCustom : algorithm;  // its file may be gone
  ShowValue({kReduction, palette ? palette->id : int32_t(shown)});
}

void OptimizePanel::ShowZonedButtons(const CMixedOptimizationSettings& mixed) {
  const CImage& image = context_.GetDocument().GetDocData().GetImage();
  for (const auto& button : zoned_buttons_) {
    const ZonedInfo& info = mixed.GetFirstZonedSettings()[button->GetZone()];
    button->SetActive(button->IsVisible() && info.IsActive());
    button->SetTipString(MakeZoneCaption(mixed, button->GetZone(), ChannelNameForID(image, info.channel_id)));
  }
}
