#include "framework/dialogs/files/file_dialog_items.h"

#include "framework/dialogs/popup_list.h"

SCustomFileItemAccess::Kind SCustomFileItemAccess::GetItemKind(int32_t id) const {
  const KVXItemRef item = items_.FindItemByID(id);
  return item.IsType(kKVXTextCheckBoxType) ? Kind::kCheckBox
         : item.IsType(kKVXPopupListType)  ? Kind::kPopup
                                           : Kind::kOther;
}

// An entry's ID is its place, so for both kinds the item's value is the one wanted.
uint32_t SCustomFileItemAccess::GetItemValue(int32_t id) const {
  return GetItemKind(id) == Kind::kOther ? 0 : uint32_t(items_.Item(id).GetIntValue());
}

void SCustomFileItemAccess::SetItemValue(int32_t id, uint32_t value) const {
  if (GetItemKind(id) != Kind::kOther) items_.Item(id).SetIntValue(int32_t(value));
}

void SCustomFileItemAccess::EnableItem(int32_t id, bool enabled) const { items_.FindItemByID(id).Enable(enabled); }

void SCustomFileItemAccess::ResetItems(int32_t id) const {
  if (GetItemKind(id) == Kind::kPopup) ClearListEntries(items_.Item(id));
}

void SCustomFileItemAccess::AddItemText(int32_t id, const KVXText& text) const {
  if (GetItemKind(id) == Kind::kPopup && !text.UTF8().empty()) AppendPopupEntry(items_.Item(id), text, 0);
}
