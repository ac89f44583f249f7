// The few shapes that the controls are made of, in the current theme. User items borrow them through DrawThemed.
// `state` is a sum of kKVXState….
#pragma once

#include <QColor>
#include <QPixmap>
#include <QRectF>
#include <cstdint>

#include "host/window/look/theme.h"

class QPainter;

namespace window {

// A rounded box whose hairline lies inside the rectangle. An invalid colour leaves that part out.
void PaintBox(QPainter& painter, const QRectF& rect, const QColor& face, const QColor& line,
              qreal radius = kCornerRadius);
// The face and frame of a field, a popup or a push button.
void PaintField(QPainter& painter, const QRectF& rect, uint32_t state);
// The ground of a tab or tool: nothing at rest.
void PaintFlatGround(QPainter& painter, const QRectF& rect, uint32_t state);
void PaintTab(QPainter& painter, const QRectF& rect, uint32_t state, const QString& title);
// Marks what has the keyboard's focus.
void PaintFocusRing(QPainter& painter, const QRectF& rect, qreal radius = kCornerRadius);

void PaintChevron(QPainter& painter, QPointF centre, Qt::ArrowType direction, const QColor& color, qreal reach = 3.5);
void PaintSpinArrows(QPainter& painter, QPointF centre, const QColor& color);
void PaintTick(QPainter& painter, QPointF centre, const QColor& color);
void PaintDot(QPainter& painter, QPointF centre, qreal radius, const QColor& color);

// A row of a menu or of a popup's list.
struct MenuRow {
  QString text = {};
  QString shortcut = {};
  QPixmap icon = {};
  bool separator = false;
  bool enabled = true;
  bool checked = false;
  bool hovered = false;
};
void PaintMenuRow(QPainter& painter, const QRect& rect, const MenuRow& row);

}  // namespace window
