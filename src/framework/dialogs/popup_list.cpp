/*
 * Wraps the manager's list functions in small objects that hold a handle and the item it belongs
 * to. Text, values and states live in the manager; the ID of an entry's picture is kept in the
 * picture notes instead. Entries are made through Insert and looked up through Find, and the popup
 * functions at the end build on both, knowing entries by the caller's value.
 */
#include "framework/dialogs/popup_list.h"

#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/pictures/interface_images.h"
#include "framework/dialogs/pictures/picture_notes.h"

int32_t KVXEntryRef::GetIndex() const { return KVXLists().GetIndex(entry_); }
void KVXEntryRef::SetID(int32_t id) const { KVXLists().SetID(entry_, id); }
int32_t KVXEntryRef::GetID() const { return KVXLists().GetID(entry_); }
void KVXEntryRef::SetValue(int32_t value) const { KVXLists().SetValue(entry_, value); }
int32_t KVXEntryRef::GetValue() const { return KVXLists().GetValue(entry_); }
void KVXEntryRef::SetText(const KVXText& text) const { KVXLists().SetText(entry_, text.c_str()); }
ZString KVXEntryRef::GetText() const { return ZString::FromNativeBytes(FromKVX(KVXLists().GetText(entry_))); }

void KVXEntryRef::Select(bool selected) const { KVXLists().SetSelected(entry_, selected); }
bool KVXEntryRef::IsSelected() const { return KVXLists().GetSelected(entry_); }
void KVXEntryRef::Enable(bool enabled) const { KVXLists().SetEnabled(entry_, enabled); }
bool KVXEntryRef::IsEnabled() const { return KVXLists().GetEnabled(entry_); }
void KVXEntryRef::Check(bool checked) const { KVXLists().SetChecked(entry_, checked); }
bool KVXEntryRef::IsChecked() const { return KVXLists().GetChecked(entry_); }
void KVXEntryRef::MakeSeparator(bool separator) const { KVXLists().SetSeparator(entry_, separator); }
bool KVXEntryRef::IsSeparator() const { return KVXLists().GetSeparator(entry_); }

void KVXEntryRef::SetPicture(const KVXIcon& icon) const {
  KVXLists().SetIcon(entry_, icon.GetHandle());
  // A picture set directly has no ID, so the ID of an earlier one mustn't stay behind.
  ForgetPictureNotes(entry_);
}

void KVXEntryRef::SetPictureID(int32_t id) const {
  SetPicture(GetPictureIcon(id));
  // Must follow SetPicture, which has just thrown the notes away.
  GetPictureNotes(entry_).ids[kKVXIconNormal] = id;
}

// A null entry is answered here, since asking for its notes would create some under the null
// handle.
int32_t KVXEntryRef::GetPictureID() const { return entry_ ? GetPictureNotes(entry_).ids[kKVXIconNormal] : 0; }

GRect KVXEntryRef::GetBoundsRect() const { return FromKVX(KVXLists().GetBounds(entry_)); }

// The row's size with its corner at 0, 0: a row 100 wide and 16 high at 10, 20 gives 0, 0 and the
// same size.
GRect KVXEntryRef::GetLocalRect() const {
  const GRect bounds = GetBoundsRect();
  return GRect::FromSize(bounds.Width(), bounds.Height());
}

int32_t KVXItemList::Count() const { return KVXLists().Count(list_); }
// The owner goes along, because an entry converts its points to the dialog's coordinates through
// it.
KVXEntryRef KVXItemList::At(int32_t index) const { return {KVXLists().At(list_, index), owner_}; }
KVXEntryRef KVXItemList::AtPoint(GPoint point) const { return {KVXLists().AtPoint(list_, ToKVX(point)), owner_}; }
KVXEntryRef KVXItemList::GetChosen() const { return {KVXLists().GetChosen(list_), owner_}; }

std::vector<KVXEntryRef> KVXItemList::GetEntries() const {
  std::vector<KVXEntryRef> entries;
  // Indexes below the count must have an entry; a null one throws instead of getting into the
  // result.
  for (int32_t index = 0, count = Count(); index < count; ++index) entries.push_back(ThrowIfNull(At(index)));
  return entries;
}

template <class Test>
KVXEntryRef KVXItemList::Find(Test test) const {
  // Walks a list taken beforehand and answers the first match. Separators are skipped before the
  // test, since AppendPopupSeparator sets neither value nor ID and what they hold could match by
  // chance.
  for (const KVXEntryRef& entry : GetEntries()) {
    if (!entry.IsSeparator() && test(entry)) return entry;
  }
  return {};
}

KVXEntryRef KVXItemList::FindByValue(int32_t value) const {
  return Find([&](const KVXEntryRef& entry) { return entry.GetValue() == value; });
}

KVXEntryRef KVXItemList::FindByID(int32_t id) const {
  return Find([&](const KVXEntryRef& entry) { return entry.GetID() == id; });
}

KVXEntryRef KVXItemList::FindByText(const KVXText& text) const {
  return Find([&](const KVXEntryRef& entry) { return entry.GetText().ToNativeString() == text.UTF8(); });
}

KVXEntryRef KVXItemList::Insert(int32_t index) const {
  KVXEntryHandle entry = ThrowIfNull(KVXLists().Insert(list_, index));
  // Remove leaves the notes of an entry in place, so they are dropped here, when the handle is in
  // use again.
  ForgetPictureNotes(entry);
  return {entry, owner_};
}

KVXEntryRef KVXItemList::Append(const KVXText& text, int32_t id, int32_t value) const {
  const KVXEntryRef entry = Insert(-1);
  entry.SetID(id);
  entry.SetValue(value);
  entry.SetText(text);
  return entry;
}

void KVXItemList::Remove(int32_t index) const { KVXLists().Remove(list_, index); }
void KVXItemList::SetRowHeight(int32_t height) const { KVXLists().SetRowHeight(list_, height); }

KVXEntryRef KVXItemList::ShowMenu(KVXDialogRef dialog, GPoint point) const {
  const KVXItemRef owner = owner_;  // this object may go while the menu is open
  return {KVXLists().ShowMenu(list_, dialog.GetHandle(), ToKVX(point)), owner};
}

// The base throws when the manager makes no menu. The destructor then doesn't run, so it never
// meets a null handle.
KVXMenu::KVXMenu() : KVXItemList(KVXLists().CreateMenu()) {}

KVXMenu::~KVXMenu() {
  if (AreKVXSuitesAcquired()) KVXLists().DestroyMenu(GetHandle());
}

void ClearListEntries(KVXItemList list) {
  // Goes from the last entry to the first, as a removal moves the later ones down: of three
  // entries, 2, 1 and 0 are removed. Counting up would skip some.
  for (int32_t index = list.Count(); index-- > 0;) list.Remove(index);
}

void ClearPopupEntries(KVXItemList list) {
  if (list.GetItem().IsType(kKVXPopupMenuType)) list.GetItem().Enable();
  ClearListEntries(list);
}

KVXEntryRef AppendPopupEntry(KVXItemList list, const KVXText& text, int32_t value) {
  // The count is taken before the entry is in, hence the 1. Separators count too: after two
  // entries and a separator the next ID is 4.
  return list.Append(text, list.Count() + 1, value);
}

KVXEntryRef AppendPopupSeparator(KVXItemList list) {
  const KVXEntryRef entry = list.Insert(-1);
  entry.MakeSeparator();
  return entry;
}

KVXEntryRef InsertPopupEntry(KVXItemList list, int32_t index, const KVXText& text, int32_t value) {
  // The old entry goes first, so a replacement leaves the count as it was. Replacing index 1 of
  // three entries gives the new one the ID 3, not 2.
  if (list.At(index)) list.Remove(index);
  const KVXEntryRef entry = list.Insert(index);
  entry.SetID(list.Count());
  entry.SetValue(value);
  entry.SetText(text);
  return entry;
}

void RemovePopupEntry(KVXItemList list, int32_t index) { list.Remove(index); }

KVXEntryRef FindPopupEntry(KVXItemList list, int32_t value) { return list.FindByValue(value); }
// Nothing is checked here or in the next two: a value that isn't found sends a null entry to the
// manager, and they rest on it being ignored there.
void SelectPopupEntry(KVXItemList list, int32_t value) { list.FindByValue(value).Select(); }
void CheckPopupEntry(KVXItemList list, int32_t value, bool checked) { list.FindByValue(value).Check(checked); }
void EnablePopupEntry(KVXItemList list, int32_t value, bool enabled) { list.FindByValue(value).Enable(enabled); }

bool HasSelectedPopupEntry(KVXItemList list) { return bool(list.GetChosen()); }
// Throws because any number returned for "nothing chosen" could also be a real value.
// HasSelectedPopupEntry tells beforehand.
int32_t GetSelectedPopupValue(KVXItemList list) { return ThrowIfNull(list.GetChosen()).GetValue(); }
int32_t GetSelectedPopupID(KVXItemList list) { return ThrowIfNull(list.GetChosen()).GetID(); }
int32_t GetPopupEntryIDByText(KVXItemList list, const KVXText& text) {
  return ThrowIfNull(list.FindByText(text)).GetID();
}
void SelectPopupEntryByID(KVXItemList list, int32_t id) { ThrowIfNull(list.FindByID(id)).Select(); }
