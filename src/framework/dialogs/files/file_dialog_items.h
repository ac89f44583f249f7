#pragma once

#include <cstdint>
#include <vector>

#include "framework/dialogs/dialog_ref.h"

// Adds popups and check boxes to a save dialog and reacts to them. Its calls may open further dialogs.
class SCustomFileItemHandler {
 public:
  struct Item {
    int32_t id;
    const char* type;  // kKVXPopupListType or kKVXTextCheckBoxType
    ZString label;
  };

  virtual ~SCustomFileItemHandler() = default;

  virtual std::vector<Item> GetItems() const = 0;
  virtual void InitItems(KVXDialogRef /*items*/) {}  // first, and once
  // A check box was clicked or an entry chosen, also the same one again.
  virtual void ItemCommand(KVXDialogRef items, int32_t id) = 0;
  // Right after InitItems, and whenever the user picks another type.
  virtual void FileTypeChanged(KVXDialogRef /*items*/, int32_t /*type_index*/) {}
};

// How a handler reaches its items. A popup's value is its chosen entry counted from 1, or 0; a check box's is 0 or 1.
class SCustomFileItemAccess {
 public:
  enum class Kind { kCheckBox = 0, kPopup = 1, kOther = 2 };

  explicit SCustomFileItemAccess(KVXDialogRef items) : items_(items) {}

  Kind GetItemKind(int32_t id) const;
  uint32_t GetItemValue(int32_t id) const;
  void SetItemValue(int32_t id, uint32_t value) const;
  void EnableItem(int32_t id, bool enabled) const;
  void ResetItems(int32_t id) const;
  void AddItemText(int32_t id, const KVXText& text) const;  // an empty text adds nothing

 private:
  KVXDialogRef items_;
};
