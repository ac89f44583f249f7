// Items that show their list: popups and list boxes.
#include <QComboBox>
#include <QKeyEvent>
#include <QListView>
#include <QPainter>
#include <QScopedValueRollback>
#include <QStyledItemDelegate>

#include "host/window/dialog.h"
#include "host/window/held_input.h"
#include "host/window/items/item_kinds.h"
#include "host/window/items/list.h"
#include "host/window/items/popup_rows.h"
#include "host/window/look/fonts.h"
#include "host/window/look/metrics.h"
#include "host/window/look/shapes.h"

namespace window {
namespace {

// An item whose value is the ID of its chosen entry.
class Chooser : public Item, public ListOwner {
 public:
  ~Chooser() override { delete widget(); }  // before its model

  List* list() override { return &list_; }

  void SetValue(double value) override {
    list_.SelectByID(int32_t(std::clamp<double>(value, INT32_MIN, INT32_MAX)));
    Item::SetValue(value);
  }
  double Value() const override { return list_.Chosen() ? list_.Chosen()->id : 0; }
  QString Text() const override { return known_ && list_.Chosen() ? list_.Chosen()->text : QString(); }

  void Choose(Entry& entry) override {
    const Alive self(this);
    const int32_t index = list_.IndexOf(entry);
    // First, because what the plug-in does about a field may set this item.
    dialog().CommitFields();
    if (!self || !list_.At(index)) return;
    list_.Select(*list_.At(index), true);
    Notify(kKVXNotifyUserChanged);
  }

 protected:
  explicit Chooser(const ItemSeed& seed) : Item(seed), list_(this) {}

  bool HasTitle() const override { return false; }

  void SelectionChanged(Entry& entry) override {
    known_ = known_ || entry.selected;
    Show();
  }

  List list_;
};

class EntryRows : public PopupRows {
 public:
  EntryRows(QComboBox& box, const List& list) : PopupRows(box), list_(list) {}

 private:
  MenuRow Describe(const QModelIndex& index) const override {
    const Entry& entry = *list_.At(index.row());
    return {.text = entry.ShownText(),
            .icon = entry.Picture(),
            .separator = entry.separator,
            .enabled = entry.enabled,
            .checked = entry.checked};
  }

  const List& list_;
};

class PopupBox : public QComboBox {
 public:
  using QComboBox::QComboBox;

  void showPopup() override {
    constexpr int kWidestList = 480;
    const int scroll_bar = count() > maxVisibleItems() ? kScrollBarWidth : 0;
    view()->setMinimumWidth(std::min(view()->sizeHintForColumn(0) + scroll_bar, kWidestList));
    QComboBox::showPopup();
  }
};

class Popup : public Chooser {
 public:
  explicit Popup(const ItemSeed& seed) : Chooser(seed), box_(new PopupBox(seed.dialog.page())) {
    box_->setModel(&list_);
    new EntryRows(*box_, list_);
    box_->setMaxVisibleItems(24);
    box_->setFocusPolicy(Qt::StrongFocus);
    connect(box_, &QComboBox::activated, this, [this](int index) {
      if (Entry* entry = list_.At(index); entry && !destroyed()) Choose(*entry);
    });
    Adopt(box_);
  }

  // To screen readers its name is the chosen entry: without a label nothing else says what it is for.
  void MeetNeighbours() override {
    Item::MeetNeighbours();
    box_->setAccessibleDescription(LabelToTheLeft() ? QString() : AccessibleName());
  }

  bool IsTextCut() const override {
    return TextWidth(box_->font(), Text()) + kFieldPadding + kArrowWidth - 3 > bounds().width();
  }

 private:
  void EntriesChanged() override { Show(); }

  void Show() override {
    const Entry* chosen = known_ ? list_.Chosen() : nullptr;
    box_->setPlaceholderText(known_ || !box_->isEnabled() ? QString() : "Mixed");
    box_->setCurrentIndex(chosen ? list_.IndexOf(*chosen) : -1);
  }

  QComboBox* const box_;
};

// A selected row is only tinted: on the full accent the pictures of its entry, such as a check mark, would vanish.
class TintedRows : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

 private:
  void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
    QStyledItemDelegate::initStyleOption(option, index);
    const Theme& theme = CurrentTheme();
    option->palette.setColor(QPalette::Highlight, Mix(theme.field, theme.accent, 0.22));
    option->palette.setColor(QPalette::HighlightedText, option->palette.text().color());
  }
};

class ListBox : public Chooser {
 public:
  explicit ListBox(const ItemSeed& seed) : Chooser(seed), view_(new QListView(seed.dialog.page())) {
    view_->setModel(&list_);
    view_->setItemDelegate(new TintedRows(view_));
    view_->setUniformItemSizes(true);
    view_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view_->setTextElideMode(Qt::ElideMiddle);
    view_->setEditTriggers(QListView::NoEditTriggers);
    connect(view_->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { TakeSelection(); });
    Adopt(view_);
  }

 private:
  bool IsListBox() const override { return true; }
  bool AllowsSeveral() const override { return style() & kKVXMultiSelectListBoxStyle; }

  QRect RowBounds(int index) const override {
    return view_->visualRect(list_.index(index)).translated(view_->viewport()->pos());
  }

  int RowAt(QPoint point) const override {
    const QRect rows = view_->viewport()->geometry();  // without the frame and the scroll bar
    return rows.contains(point) ? view_->indexAt(point - rows.topLeft()).row() : -1;
  }

  QPoint KeyboardPoint() const override {
    const QRect row = RowBounds(std::max(0, view_->currentIndex().row()));
    return {row.left() + kFieldIndent, row.center().y()};
  }

  // The keyboard goes on from there.
  void Clicked(QPoint point) override {
    if (const int row = RowAt(point); row >= 0)
      view_->selectionModel()->setCurrentIndex(list_.index(row), QItemSelectionModel::NoUpdate);
  }

  void TextEdited() override {
    CallWhenFree([self = Alive(this)] {
      if (self) self->Notify(kKVXNotifyEntryTextChanged);
    });
  }

  void EntriesChanged() override {
    if (list_.removing()) Show();
  }

  void TakeSelection() {
    if (showing_ || list_.removing() || destroyed()) return;
    for (int row = 0; row < list_.Count(); ++row) {
      list_.At(row)->selected = view_->selectionModel()->isSelected(list_.index(row));
    }
    known_ = true;
    NotifyUserChanged();
  }

  void Show() override {
    const QScopedValueRollback showing(showing_, true);
    view_->setSelectionMode(AllowsSeveral() ? QListView::ExtendedSelection : QListView::SingleSelection);
    view_->setEditTriggers(style() & kKVXEntryTextEditableListBoxStyle
                               ? QListView::DoubleClicked | QListView::EditKeyPressed
                               : QListView::NoEditTriggers);
    QItemSelection selection;
    for (int row = 0; known_ && row < list_.Count(); ++row) {
      if (list_.At(row)->selected) selection.select(list_.index(row), list_.index(row));
    }
    view_->selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
    if (selection.size() == 1)
      view_->selectionModel()->setCurrentIndex(selection[0].topLeft(), QItemSelectionModel::NoUpdate);
  }

  QListView* const view_;
  bool showing_ = false;
};

}  // namespace

Item* MakePopup(const ItemSeed& seed) { return new Popup(seed); }
Item* MakeListBox(const ItemSeed& seed) { return new ListBox(seed); }

}  // namespace window
