// The preview area's two menus; view_menu.h has their entries.
#include "framework/core/properties/property_scope.h"
#include "ui/panes/image_drawer.h"
#include "ui/panes/multi_image_pane.h"
#include "ui/panes/slices/slice_display_settings.h"

namespace {

// A menu always has the same entries, so those that it has stay: one of them may be the choice that is carried out.
void FillMenu(KVXItemList menu, const std::vector<ViewMenuEntry>& entries) {
  for (int32_t index = 0; const ViewMenuEntry& entry : entries) {
    if (index++ == menu.Count()) entry.key ? AppendPopupEntry(menu, entry.key, entry.id) : AppendPopupSeparator(menu);
    if (!entry.key) continue;
    CheckPopupEntry(menu, entry.id, entry.checked);
    EnablePopupEntry(menu, entry.id, entry.enabled);
  }
}

}  // namespace

ViewMenuState MultiImagePane::GetMenuState(const ImagePane* pane) const {
  ViewMenuState state;
  if (pane)
    state.pane = {pane->GetTarget().optimized, pane->GetTarget().browser_dither, pane->GetColorCompMethod(),
                  pane->GetZoom()};
  for (int method = 0; bool& can_draw : state.can_draw)
    can_draw = ImageDrawer::GetCurrent().CanDraw(ColorCompMethod(method++));
  state.shows_auto_slices = AreAutoSlicesShown();
  state.download_speed = GetGlobalProperties().GetInteger(kDownloadSpeedKey, 0);
  return state;
}

void MultiImagePane::UpdateViewMenu() {
  FillMenu(view_options_.GetMenu(), ListViewMenu(GetMenuState(GetActivePane()), false));
}

void MultiImagePane::RunContextMenu(ImagePane& pane, GPoint point) {
  const KVXMenu menu;
  FillMenu(menu, ListViewMenu(GetMenuState(&pane), true));
  const auto life = pane.WatchLife();
  const KVXEntryRef choice = menu.ShowMenu(GetDialog(), PointToGlobal(point));
  if (choice && !life.expired()) DoViewCommand(pane, choice.GetValue());
}

void MultiImagePane::DoViewCommand(ImagePane& pane, int32_t id) {
  PropertyScope& preferences = GetGlobalProperties();
  const int slot = IndexOfPane(&pane);
  if (id == ViewCommand::kBrowserDither && !pane.IsShowingOriginal()) {
    pane.SetTarget(ImagePaneTarget::Optimized(pane.GetTarget().settings, !pane.GetTarget().browser_dither));
    preferences.SetInteger(Atom(GetBrowserDitherKey(slot)), pane.GetTarget().browser_dither);
  } else if (const auto method = ViewCommand::GetColorCompMethod(id)) {
    pane.SetColorCompMethod(*method);
    preferences.SetInteger(Atom(GetColorCompMethodKey(slot)), int32_t(*method));
  } else if (id == ViewCommand::kHideAutoSlices) {
    preferences.SetInteger(kShowAutoSlicesKey, !AreAutoSlicesShown());
  } else if (const auto zoom = ViewCommand::GetZoom(id)) {
    pane.SetZoom(*zoom, true);
  } else if (id == ViewCommand::kZoomToFit) {
    pane.ZoomToFit(true);
  } else if (ViewCommand::IsDownloadRate(id)) {
    preferences.SetInteger(kDownloadSpeedKey, id);
  }
  UpdateViewMenu();
}
