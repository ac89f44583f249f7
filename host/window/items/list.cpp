#include "host/window/items/list.h"

#include <QApplication>
#include <QMenu>
#include <QScopedValueRollback>
#include <QScreen>
#include <QWindow>
#include <algorithm>

#include "host/window/dialog.h"
#include "host/window/look/fonts.h"
#include "host/window/look/theme.h"
#include "host/window/wayland.h"

namespace window {
namespace {

// Below the anchor, but inwards at the window's right edge, and above it where the room ends. Under Wayland only the
// window itself is known to be on the screen.
QPoint PlaceMenu(QSize size, const QRect& anchor, const QWidget& over) {
  const QRect window = over.window()->geometry();
  const QRect room = IsWayland() ? window : over.screen()->availableGeometry();
  QPoint place(anchor.left(), anchor.bottom() + 1);
  if (place.x() + size.width() > window.right()) place.setX(std::min(place.x(), anchor.right() + 1 - size.width()));
  if (place.y() + size.height() > room.bottom() && anchor.top() - size.height() >= room.top())
    place.setY(anchor.top() - size.height());
  return place;
}

}  // namespace

QString Entry::ShownText() const {
  return list.owner() && list.owner()->IsListBox() ? text : QString(text).replace("&&", "&");
}

QPixmap Entry::Picture() const {
  return icon ? icon->GetPixmap(CurrentTheme().text, qApp->devicePixelRatio()) : QPixmap();
}

int32_t List::IndexOf(const Entry& entry) const {
  int32_t index = Count() - 1;  // from the end, where a list that is being filled changes
  while (index >= 0 && entries_[index].get() != &entry) --index;
  return index;
}

Entry* List::Insert(int32_t index) {
  if (index < 0 || index > Count()) index = Count();
  beginInsertRows({}, index, index);
  entries_.insert(entries_.begin() + index, std::make_shared<Entry>(*this));
  endInsertRows();
  if (owner_) owner_->EntriesChanged();
  return At(index);
}

void List::Remove(int32_t index) {
  if (!At(index)) return;
  const QScopedValueRollback removing(removing_, true);
  beginRemoveRows({}, index, index);
  entries_.erase(entries_.begin() + index);
  endRemoveRows();
  if (owner_) owner_->EntriesChanged();
}

void List::Changed(const Entry& entry) {
  const QModelIndex row = index(IndexOf(entry));
  Q_EMIT dataChanged(row, row);
  if (owner_) owner_->EntriesChanged();
}

Entry* List::Chosen() const {
  const auto found = std::ranges::find_if(entries_, [](const auto& entry) { return entry->selected; });
  return found == entries_.end() ? nullptr : found->get();
}

void List::ClearSelection() {
  for (const auto& entry : entries_) entry->selected = false;
}

void List::Select(Entry& entry, bool selected) {
  if (selected && !(owner_ && owner_->AllowsSeveral())) ClearSelection();
  entry.selected = selected;
  if (owner_) owner_->SelectionChanged(entry);
}

void List::SelectByID(int32_t id) {
  ClearSelection();
  const auto found =
      std::ranges::find_if(entries_, [id](const auto& entry) { return entry->id == id && !entry->separator; });
  if (found != entries_.end()) Select(**found, true);
}

void List::SetRowHeight(int32_t height) {
  row_height_ = height;
  Q_EMIT layoutChanged();
}

Entry* List::ShowMenu(const QRect& anchor, QWidget* over, const QString& current) {
  if (entries_.empty()) return nullptr;
  QMenu menu;
  menu.setFont(FontOf(kKVXPaletteFont));
  menu.setAttribute(Qt::WA_NoMouseReplay);  // a click on its own button closes it and doesn't open it again
  menu.setMinimumWidth(anchor.width());
  // Timers go on while the menu is open, and may change the list or destroy it.
  const std::vector<std::weak_ptr<Entry>> shown(entries_.begin(), entries_.end());
  for (const auto& entry : entries_) {
    QAction* action = menu.addAction(entry->Picture(), entry->ShownText().replace('&', "&&").replace('\t', ' '));
    action->setSeparator(entry->separator);
    action->setEnabled(entry->enabled);
    const bool is_current = !current.isEmpty() && entry->text == current;
    action->setCheckable(entry->checked || is_current);
    action->setChecked(action->isCheckable());
    if (is_current) menu.setActiveAction(action);  // the arrow keys begin there
  }
  StandOver(menu, over->window());
  const qsizetype index = menu.actions().indexOf(menu.exec(PlaceMenu(menu.sizeHint(), anchor, *over)));
  return index < 0 ? nullptr : shown[size_t(index)].lock().get();
}

QVariant List::data(const QModelIndex& index, int role) const {
  const Entry* entry = At(index.row());
  if (entry == nullptr) return {};
  switch (role) {
    case Qt::DisplayRole:
    case Qt::EditRole:
      return entry->ShownText();
    case Qt::DecorationRole:
      return entry->icon ? QVariant(entry->Picture()) : QVariant();
    case Qt::SizeHintRole:
      return row_height_ > 0 ? QVariant(QSize(0, row_height_)) : QVariant();
    default:
      return {};
  }
}

bool List::setData(const QModelIndex& index, const QVariant& value, int role) {
  Entry* entry = At(index.row());
  if (entry == nullptr || role != Qt::EditRole || entry->text == value.toString()) return false;
  entry->text = value.toString();
  Changed(*entry);
  if (owner_) owner_->TextEdited();
  return true;
}

Qt::ItemFlags List::flags(const QModelIndex& index) const {
  const Entry* entry = At(index.row());
  return entry && entry->CanBeChosen() ? Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsEditable
                                       : Qt::NoItemFlags;
}

}  // namespace window
