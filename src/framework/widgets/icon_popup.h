#pragma once

#include "framework/dialogs/popup_list.h"
#include "framework/widgets/custom_item.h"

// A button that opens a menu when it is pressed. A choice sends UserChanged, and for the length of that notification
// the item's integer value is the value of the chosen entry; at all other times it is kNoChoice.
class KVXIconPopup : public Trellis::BaseKVXItem {
 public:
  static constexpr int32_t kNoChoice = -1;

  explicit KVXIconPopup(KVXItemRef item);  // a menu or a picture push button

  KVXItemList GetMenu() const { return *this; }
  KVXEntryRef AppendMenuItem(const KVXText& text, int32_t value) { return AppendPopupEntry(GetMenu(), text, value); }
  void AppendSeparator() { AppendPopupSeparator(GetMenu()); }
  void ClearMenu() { ClearListEntries(GetMenu()); }

  // These throw NanoTrellis::NullPointerException when no entry has the value.
  void SetMenuItemText(int32_t value, const KVXText& text) { GetMenuItem(value).SetText(text); }
  void CheckMenuItem(int32_t value, bool checked) { GetMenuItem(value).Check(checked); }
  void EnableMenuItem(int32_t value, bool enabled) { GetMenuItem(value).Enable(enabled); }

 protected:
  bool Track(const KVXTracker& tracker) override;

 private:
  KVXEntryRef GetMenuItem(int32_t value) const { return ThrowIfNull(GetMenu().FindByValue(value)); }
  void RunMenu();
};
