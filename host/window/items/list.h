// The entries of a popup, menu or list box. The list is the model of the widget that shows it.
#pragma once

#include <QAbstractListModel>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "api/kvx_list.h"
#include "host/window/image.h"

struct KVXListBody {};
struct KVXEntryBody {};

namespace window {

class List;

struct Entry : KVXEntryBody {
  static Entry* From(KVXEntryHandle handle) { return static_cast<Entry*>(handle); }

  explicit Entry(List& owner) : list(owner) {}

  bool CanBeChosen() const { return enabled && !separator; }
  QString ShownText() const;
  QPixmap Picture() const;  // null without an icon

  List& list;
  int32_t id = 0;
  int32_t value = 0;
  QString text;
  std::optional<KVXIconBody> icon;
  bool selected = false;
  bool enabled = true;
  bool checked = false;
  bool separator = false;
};

// What a list asks of the item that shows it.
class ListOwner {
 public:
  // Entries came, went or changed.
  virtual void EntriesChanged() {}
  virtual void SelectionChanged(Entry&) {}
  // Does all that follows when the user chooses the entry.
  virtual void Choose(Entry&) {}
  // These are for list boxes.
  virtual bool IsListBox() const { return false; }
  virtual bool AllowsSeveral() const { return false; }
  virtual QRect RowBounds(int /*index*/) const { return {}; }
  virtual int RowAt(QPoint) const { return -1; }
  virtual void TextEdited() {}

 protected:
  ~ListOwner() = default;
};

class List : public QAbstractListModel, public KVXListBody {
 public:
  static List* From(KVXListHandle handle) { return static_cast<List*>(handle); }

  explicit List(ListOwner* owner = nullptr) : owner_(owner) {}
  ListOwner* owner() const { return owner_; }

  int32_t Count() const { return int32_t(entries_.size()); }
  Entry* At(int32_t index) const { return index >= 0 && index < Count() ? entries_[index].get() : nullptr; }
  int32_t IndexOf(const Entry& entry) const;
  Entry* Insert(int32_t index);
  void Remove(int32_t index);
  // True inside Remove. A view moves its selection then, which is none of the user's doing.
  bool removing() const { return removing_; }
  // To be called after an entry's look was changed.
  void Changed(const Entry& entry);

  Entry* Chosen() const;
  void Select(Entry& entry, bool selected);
  // Selects the first entry with this ID, and no other.
  void SelectByID(int32_t id);
  void ClearSelection();

  void SetRowHeight(int32_t height);

  // Shows the entries as a menu and answers the chosen one. It opens below `anchor`, a rectangle of the
  // screen, or above it when there is no room. The entry with the text `current` is ticked.
  Entry* ShowMenu(const QRect& anchor, QWidget* over, const QString& current = {});

  int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : Count(); }
  QVariant data(const QModelIndex& index, int role) const override;
  bool setData(const QModelIndex& index, const QVariant& value, int role) override;
  Qt::ItemFlags flags(const QModelIndex& index) const override;

 private:
  ListOwner* const owner_;
  std::vector<std::shared_ptr<Entry>> entries_;  // an open menu keeps weak pointers
  int32_t row_height_ = 0;
  bool removing_ = false;
};

}  // namespace window
