#include "framework/widgets/icon_popup.h"

KVXIconPopup::KVXIconPopup(KVXItemRef item) : BaseKVXItem(KVXItemList(item).GetItem()) { SetIntValue(kNoChoice); }

bool KVXIconPopup::Track(const KVXTracker& tracker) {
  if (tracker.action != kKVXActionPress) return false;
  const auto life = WatchLife();
  SetHighlight(true);
  Update();
  GuardProcedure([&] { RunMenu(); });
  if (life.expired()) return true;
  SetIntValue(kNoChoice);
  SetHighlight(false);
  return true;
}

void KVXIconPopup::RunMenu() {
  for (const KVXEntryRef& entry : GetMenu().GetEntries()) entry.Select(false);
  const GRect bounds = GetBoundsRect();
  const auto life = WatchLife();
  const KVXEntryRef choice = GetMenu().ShowMenu(GetDialog(), {(bounds.left + bounds.right) / 2, bounds.bottom});
  if (!choice || life.expired()) return;
  SetIntValue(choice.GetValue());
  SendNotify(kKVXNotifyUserChanged);
}
