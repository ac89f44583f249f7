#pragma once

#include <cstdint>
#include <vector>

#include "framework/dialogs/dialog_ref.h"

// One line of a popup, menu or list box; good until it is removed.
class KVXEntryRef {
 public:
  KVXEntryRef() = default;
  KVXEntryRef(KVXEntryHandle entry, KVXItemRef owner = {}) : entry_(entry), owner_(owner) {}

  explicit operator bool() const { return entry_ != nullptr; }
  KVXEntryHandle GetHandle() const { return entry_; }
  friend bool operator==(const KVXEntryRef& a, const KVXEntryRef& b) { return a.entry_ == b.entry_; }

  int32_t GetIndex() const;
  void SetID(int32_t id) const;  // what the item's GetIntValue answers while the entry is chosen
  int32_t GetID() const;
  void SetValue(int32_t value) const;
  int32_t GetValue() const;
  void SetText(const KVXText& text) const;
  ZString GetText() const;

  void Select(bool selected = true) const;
  bool IsSelected() const;
  void Enable(bool enabled = true) const;
  bool IsEnabled() const;
  void Check(bool checked = true) const;
  bool IsChecked() const;
  void MakeSeparator(bool separator = true) const;
  bool IsSeparator() const;

  void SetPicture(const KVXIcon& icon) const;
  void SetPictureID(int32_t id) const;  // 0 is none
  int32_t GetPictureID() const;

  // Rows of a list box. The bounds are in the item's coordinates, "global" points in the dialog's.
  GRect GetBoundsRect() const;
  GRect GetLocalRect() const;
  GPoint PointToGlobal(GPoint point) const { return owner_.PointToGlobal(point + GetBoundsRect().Origin()); }
  GPoint PointFromGlobal(GPoint point) const { return owner_.PointFromGlobal(point) - GetBoundsRect().Origin(); }
  GRect RectToGlobal(const GRect& rect) const { return rect.MovedBy(PointToGlobal({})); }
  GRect RectFromGlobal(const GRect& rect) const { return rect.MovedBy(PointFromGlobal({})); }

 private:
  KVXEntryHandle entry_ = nullptr;
  KVXItemRef owner_;
};

// The entries of an item or of a KVXMenu. Indexes count from 0, separators included; what looks for an entry answers a
// null one when there is none, and never a separator.
class KVXItemList {
 public:
  // An item without a list throws NanoTrellis::NullPointerException.
  KVXItemList(const KVXItemRef& item) : list_(ThrowIfNull(item.GetList())), owner_(item) {}
  explicit KVXItemList(KVXListHandle list) : list_(ThrowIfNull(list)) {}

  KVXListHandle GetHandle() const { return list_; }
  KVXItemRef GetItem() const { return owner_; }

  int32_t Count() const;
  KVXEntryRef At(int32_t index) const;
  KVXEntryRef AtPoint(GPoint point) const;  // of a list box
  std::vector<KVXEntryRef> GetEntries() const;
  KVXEntryRef GetChosen() const;
  KVXEntryRef FindByValue(int32_t value) const;
  KVXEntryRef FindByID(int32_t id) const;
  KVXEntryRef FindByText(const KVXText& text) const;

  KVXEntryRef Insert(int32_t index) const;  // an empty entry before that one; -1 appends
  KVXEntryRef Append(const KVXText& text, int32_t id, int32_t value = 0) const;
  void Remove(int32_t index) const;
  void SetRowHeight(int32_t height) const;

  // Opens it as a menu at a point of the dialog and answers the user's choice. Nobody is notified.
  KVXEntryRef ShowMenu(KVXDialogRef dialog, GPoint point) const;

 private:
  template <class Test>
  KVXEntryRef Find(Test test) const;

  KVXListHandle list_;
  KVXItemRef owner_;
};

// A list that belongs to no item, for a context menu.
class KVXMenu : public KVXItemList {
 public:
  KVXMenu();
  ~KVXMenu();
  KVXMenu(const KVXMenu&) = delete;
  KVXMenu& operator=(const KVXMenu&) = delete;
};

// Popups whose entries are known by a value of the caller's choosing. Each function takes an item as well as a list.
// An entry's ID is the number of entries there were once it was in, so IDs may repeat after a removal.

void ClearListEntries(KVXItemList list);
void ClearPopupEntries(KVXItemList list);  // also enables a menu button
KVXEntryRef AppendPopupEntry(KVXItemList list, const KVXText& text, int32_t value);
KVXEntryRef AppendPopupSeparator(KVXItemList list);
// Takes the place of the entry at the index, if there is one.
KVXEntryRef InsertPopupEntry(KVXItemList list, int32_t index, const KVXText& text, int32_t value);
void RemovePopupEntry(KVXItemList list, int32_t index);

// These do nothing when no entry has the value.
KVXEntryRef FindPopupEntry(KVXItemList list, int32_t value);
void SelectPopupEntry(KVXItemList list, int32_t value);
void CheckPopupEntry(KVXItemList list, int32_t value, bool checked);
void EnablePopupEntry(KVXItemList list, int32_t value, bool enabled);

bool HasSelectedPopupEntry(KVXItemList list);
// These throw NanoTrellis::NullPointerException when there is no such entry.
int32_t GetSelectedPopupValue(KVXItemList list);
int32_t GetSelectedPopupID(KVXItemList list);
int32_t GetPopupEntryIDByText(KVXItemList list, const KVXText& text);
void SelectPopupEntryByID(KVXItemList list, int32_t id);
