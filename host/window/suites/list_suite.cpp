#include "host/window/dialog.h"
#include "host/window/items/list.h"
#include "host/window/suites/forward.h"
#include "host/window/suites/suites.h"

namespace window {
namespace {

void DestroyMenu(List& list) {
  if (list.owner() == nullptr) delete &list;
}

Entry* ShowMenu(List& list, KVXDialogHandle handle, QPoint point) {
  const Dialog* dialog = Dialog::From(handle);
  if (dialog == nullptr) return nullptr;
  Entry* chosen = list.ShowMenu({dialog->page()->mapToGlobal(point), QSize(0, 0)}, dialog->page());
  if (chosen) list.Select(*chosen, true);
  return chosen;
}

Entry* AtPoint(List& list, QPoint point) { return list.owner() ? list.At(list.owner()->RowAt(point)) : nullptr; }

int32_t GetIndex(Entry& entry) { return entry.list.IndexOf(entry); }

QRect GetEntryBounds(Entry& entry) {
  return entry.list.owner() ? entry.list.owner()->RowBounds(GetIndex(entry)) : QRect();
}

// Sets what the user sees of an entry.
template <auto kMember, class Value>
void SetLook(Entry& entry, const Value& value) {
  entry.*kMember = value;
  entry.list.Changed(entry);
}

void SetSelected(Entry& entry, bool selected) { entry.list.Select(entry, selected); }

void SetIcon(Entry& entry, KVXIconHandle icon) {
  SetLook<&Entry::icon>(entry, icon ? std::optional(*icon) : std::nullopt);
}

KVXIconHandle GetIcon(Entry& entry) { return entry.icon ? &*entry.icon : nullptr; }

}  // namespace

const KVXListSuite kListSuite = {
    .size = sizeof(KVXListSuite),
    .version = kKVXListSuiteVersion,
    .CreateMenu = []() -> KVXListHandle { return new List; },
    .DestroyMenu = Forward<List, DestroyMenu>,
    .ShowMenu = Forward<List, ShowMenu>,
    .Count = Forward<List, &List::Count>,
    .Insert = Forward<List, &List::Insert>,
    .Remove = Forward<List, &List::Remove>,
    .At = Forward<List, &List::At>,
    .AtPoint = Forward<List, AtPoint>,
    .GetChosen = Forward<List, &List::Chosen>,
    .SetRowHeight = Forward<List, &List::SetRowHeight>,
    .GetIndex = Forward<Entry, GetIndex>,
    .GetBounds = Forward<Entry, GetEntryBounds>,
    .SetID = Forward<Entry, &Entry::id>,
    .GetID = Forward<Entry, &Entry::id>,
    .SetValue = Forward<Entry, &Entry::value>,
    .GetValue = Forward<Entry, &Entry::value>,
    .SetText = Forward<Entry, SetLook<&Entry::text, QString>>,
    .GetText = Forward<Entry, &Entry::text>,
    .SetSelected = Forward<Entry, SetSelected>,
    .GetSelected = Forward<Entry, &Entry::selected>,
    .SetEnabled = Forward<Entry, SetLook<&Entry::enabled, bool>>,
    .GetEnabled = Forward<Entry, &Entry::enabled>,
    .SetChecked = Forward<Entry, SetLook<&Entry::checked, bool>>,
    .GetChecked = Forward<Entry, &Entry::checked>,
    .SetSeparator = Forward<Entry, SetLook<&Entry::separator, bool>>,
    .GetSeparator = Forward<Entry, &Entry::separator>,
    .SetIcon = Forward<Entry, SetIcon>,
    .GetIcon = Forward<Entry, GetIcon>,
};

}  // namespace window
