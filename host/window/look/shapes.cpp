#include "host/window/look/shapes.h"

#include <QPainter>

#include "api/kvx_drawer.h"
#include "host/window/look/fonts.h"
#include "host/window/look/metrics.h"
#include "host/window/look/theme.h"

namespace window {
namespace {

void Stroke(QPainter& painter, std::initializer_list<QPointF> points, const QColor& color, qreal width) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(color, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.drawPolyline(points.begin(), int(points.size()));
  painter.restore();
}

}  // namespace

void PaintBox(QPainter& painter, const QRectF& rect, const QColor& face, const QColor& line, qreal radius) {
  const qreal inset = line.isValid() ? 0.5 : 0;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(line.isValid() ? QPen(line, 1) : QPen(Qt::NoPen));
  painter.setBrush(face.isValid() ? QBrush(face) : QBrush());
  painter.drawRoundedRect(rect.adjusted(inset, inset, -inset, -inset), radius - inset, radius - inset);
  painter.restore();
}

void PaintField(QPainter& painter, const QRectF& rect, uint32_t state) {
  const Theme& theme = CurrentTheme();
  if (state & kKVXStateDisabled) return PaintBox(painter, rect, theme.window, Mix(theme.line, theme.window, 0.3));
  PaintBox(painter, rect, state & kKVXStateChosen ? theme.chosen : theme.field, OutlineColor(state & kKVXStateHovered));
  if (state & kKVXStateFocused) PaintFocusRing(painter, rect);
}

void PaintFlatGround(QPainter& painter, const QRectF& rect, uint32_t state) {
  const Theme& theme = CurrentTheme();
  if (state & kKVXStateChosen) {
    PaintBox(painter, rect, theme.chosen, {});
  } else if ((state & kKVXStateHovered) && !(state & kKVXStateDisabled)) {
    PaintBox(painter, rect, Mix(theme.window, theme.chosen, 0.55), {});
  }
  if (state & kKVXStateFocused) PaintFocusRing(painter, rect);
}

void PaintTab(QPainter& painter, const QRectF& rect, uint32_t state, const QString& title) {
  const bool chosen = state & kKVXStateChosen;
  PaintFlatGround(painter, rect, state);
  painter.save();
  painter.setFont(FontOf(chosen ? kKVXBoldPaletteFont : kKVXPaletteFont));
  painter.setPen(state & kKVXStateDisabled ? DisabledTextColor() : chosen ? CurrentTheme().text : CurrentTheme().dim);
  painter.drawText(rect, Qt::AlignCenter, title);
  painter.restore();
}

void PaintFocusRing(QPainter& painter, const QRectF& rect, qreal radius) {
  const QColor& accent = CurrentTheme().accent;
  PaintBox(painter, rect, {}, accent, radius);
  PaintBox(painter, rect.adjusted(1, 1, -1, -1), {}, accent, radius - 1);
}

void PaintChevron(QPainter& painter, QPointF centre, Qt::ArrowType direction, const QColor& color, qreal reach) {
  const bool upright = direction == Qt::UpArrow || direction == Qt::DownArrow;
  const qreal depth = (direction == Qt::UpArrow || direction == Qt::LeftArrow ? -reach : reach) / 2;
  const QPointF forward = upright ? QPointF(0, depth) : QPointF(depth, 0);
  const QPointF side = upright ? QPointF(reach, 0) : QPointF(0, reach);
  Stroke(painter, {centre - forward - side, centre + forward, centre - forward + side}, color, 1.4);
}

void PaintSpinArrows(QPainter& painter, QPointF centre, const QColor& color) {
  PaintChevron(painter, centre - QPointF(0, 3.5), Qt::UpArrow, color, 3);
  PaintChevron(painter, centre + QPointF(0, 3.5), Qt::DownArrow, color, 3);
}

void PaintTick(QPainter& painter, QPointF centre, const QColor& color) {
  Stroke(painter, {centre + QPointF(-4, 0.3), centre + QPointF(-1.2, 3), centre + QPointF(4, -3)}, color, 1.7);
}

void PaintDot(QPainter& painter, QPointF centre, qreal radius, const QColor& color) {
  PaintBox(painter, QRectF(centre, centre).adjusted(-radius, -radius, radius, radius), color, {}, radius);
}

void PaintMenuRow(QPainter& painter, const QRect& rect, const MenuRow& row) {
  const Theme& theme = CurrentTheme();
  if (row.separator) return painter.fillRect(rect.x() + 8, rect.center().y(), rect.width() - 16, 1, theme.line);

  const bool lit = row.hovered && row.enabled;
  const QColor ink = lit ? theme.accent_text : row.enabled ? theme.text : DisabledTextColor();
  if (lit) PaintBox(painter, rect.adjusted(3, 0, -3, 0), theme.accent, {}, kCornerRadius - 1);
  if (row.checked) PaintTick(painter, QPointF(rect.x() + 14, QRectF(rect).center().y()), ink);
  QRect room = rect.adjusted(kMenuRowIndent, 0, -kFieldIndent, 0);
  if (!row.icon.isNull()) {
    const QSize size = row.icon.deviceIndependentSize().toSize();
    painter.drawPixmap(room.x(), room.y() + (room.height() - size.height()) / 2, row.icon);
    room.setLeft(room.left() + size.width() + kFieldIndent);
  }
  painter.save();
  painter.setPen(ink);
  painter.drawText(room, Qt::AlignVCenter, Elided(painter.font(), row.text, room.width()));
  painter.drawText(room, Qt::AlignVCenter | Qt::AlignRight, row.shortcut);
  painter.restore();
}

}  // namespace window
