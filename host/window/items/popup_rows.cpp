#include "host/window/items/popup_rows.h"

#include <QAbstractItemView>
#include <QComboBox>

#include "host/window/look/fonts.h"
#include "host/window/look/metrics.h"

namespace window {

PopupRows::PopupRows(QComboBox& box) : QStyledItemDelegate(&box), box_(box) {
  box.setItemDelegate(this);
  box.view()->window()->setContentsMargins(1, 1, 1, 1);
}

void PopupRows::paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const {
  MenuRow row = Describe(index);
  row.checked |= index.row() == box_.currentIndex();
  row.hovered = option.state & QStyle::State_Selected;
  painter->setFont(box_.font());
  PaintMenuRow(*painter, option.rect, row);
}

QSize PopupRows::sizeHint(const QStyleOptionViewItem&, const QModelIndex& index) const {
  const MenuRow row = Describe(index);
  if (row.separator) return {0, kSeparatorHeight};
  const int icon = row.icon.isNull() ? 0 : row.icon.deviceIndependentSize().toSize().width() + kFieldIndent;
  return {TextWidth(box_.font(), row.text) + icon + kMenuRowIndent + 2 * kFieldIndent, kMenuRowHeight};
}

}  // namespace window
