#pragma once

#include <QStyledItemDelegate>

#include "host/window/look/shapes.h"

class QComboBox;

namespace window {

// Paints the list of a combo box as a menu, with a tick at the chosen row.
class PopupRows : public QStyledItemDelegate {
 public:
  explicit PopupRows(QComboBox& box);  // which owns it

  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;

 private:
  virtual MenuRow Describe(const QModelIndex& index) const { return {.text = index.data().toString()}; }

  const QComboBox& box_;
};

}  // namespace window
