#include "host/window/drawer.h"

#include <QFontMetrics>
#include <cmath>

#include "host/window/image.h"
#include "host/window/look/fonts.h"
#include "host/window/look/shapes.h"
#include "host/window/look/theme.h"

using namespace window;

QRect window::Magnify(const QRect& rect, double magnification) {
  const auto edge = [=](int x) { return int(std::floor(x * magnification)); };
  return {QPoint(edge(rect.left()), edge(rect.top())), QPoint(edge(rect.right() + 1) - 1, edge(rect.bottom() + 1) - 1)};
}

KVXDrawerBody::KVXDrawerBody(QImage& picture, const QRect& bounds, const QRect& area, double magnification,
                             int32_t first_font)
    : color(CurrentTheme().text),
      font(first_font),
      painter_(&picture),
      bounds_(bounds),
      magnification_(magnification),
      area_(area & bounds) {
  SetClip(area);
}

void KVXDrawerBody::SetClip(const QRect& clip) {
  clip_ = clip.isValid() ? clip.translated(origin_) & area_ : QRect();
  painter_.setClipRect(Magnify(clip_, magnification_));
}

void KVXDrawerBody::Erase() {
  painter_.setCompositionMode(QPainter::CompositionMode_Source);
  Fill(GetClip(), Qt::transparent);
  painter_.setCompositionMode(QPainter::CompositionMode_SourceOver);
}

void KVXDrawerBody::Fill(const QRect& rect, const QColor& with) {
  // Far outside, as at a high zoom, Qt's arithmetic would overflow. It would also turn an inverted rectangle around.
  if (rect.isValid() && rect.intersects(GetClip())) painter_.fillRect(ToPicture(rect & GetClip()), with);
}

void KVXDrawerBody::Frame(const QRect& rect, const QColor& with) {
  if (!rect.isValid()) return;
  Fill({rect.topLeft(), rect.topRight()}, with);
  Fill({rect.bottomLeft(), rect.bottomRight()}, with);
  Fill({rect.topLeft(), rect.bottomLeft()}, with);
  Fill({rect.topRight(), rect.bottomRight()}, with);
}

// Unit by unit, so that a line looks the same at every scale and magnification.
void KVXDrawerBody::DrawLine(QPoint from, QPoint to) {
  const QPoint span = to - from;
  if (span.x() == 0 || span.y() == 0) return Fill(QRect::span(from, to), color);
  const int steps = std::max(std::abs(span.x()), std::abs(span.y()));
  for (int step = 0; step <= steps; ++step) Fill({from + span * (double(step) / steps), QSize(1, 1)}, color);
}

void KVXDrawerBody::FillPolygon(const QPolygon& points) {
  QPolygon placed;
  for (QPoint point : points) placed << ToPicture({point, point}).topLeft();
  painter_.save();
  painter_.setRenderHint(QPainter::Antialiasing);
  painter_.setPen(Qt::NoPen);
  painter_.setBrush(color);
  painter_.drawPolygon(placed);
  painter_.restore();
}

void KVXDrawerBody::DrawText(const QString& text, QPoint baseline_start) {
  const QFont face = FontOf(font);
  painter_.save();
  painter_.translate(ToPicture({baseline_start, baseline_start}).topLeft());
  painter_.scale(magnification_, magnification_);
  painter_.setFont(face);
  painter_.setPen(color);
  painter_.drawText(0, 0, text);
  painter_.restore();
  const QFontMetrics metrics(face);
  NoteText(text, {baseline_start - QPoint(0, metrics.ascent()), QSize(TextWidth(face, text), metrics.height())}, false);
}

void KVXDrawerBody::DrawTextInRect(const QString& text, const QRect& rect, int32_t justify) {
  const QFont face = FontOf(font);
  const QFontMetrics metrics(face);
  const bool cut = TextWidth(face, text) > rect.width();
  const QString shown = cut ? metrics.elidedText(text, Qt::ElideRight, rect.width()) : text;
  const int room = rect.width() - TextWidth(face, shown);
  const int indent = justify == kKVXRightJustify ? room : justify == kKVXCenterJustify ? room / 2 : 0;
  const size_t noted = texts_.size();
  DrawText(shown, rect.topLeft() + QPoint(indent, (rect.height() + metrics.capHeight() + 1) / 2));
  if (texts_.size() > noted) texts_.back() = {text, texts_.back().place, cut};
}

void KVXDrawerBody::DrawIcon(const KVXIconBody& icon, QPoint top_left) {
  const qreal ratio = painter_.device()->devicePixelRatio() * magnification_;
  painter_.drawPixmap(ToPicture({top_left, icon.GetSize()}), icon.GetPixmap(CurrentTheme().text, ratio));
}

void KVXDrawerBody::DrawPixels(const QImage& pixels, QPoint top_left) {
  const QRect shown = QRect(top_left, pixels.size()) & GetClip();
  if (shown.isEmpty()) return;
  // With a whole factor a pixel is a square of the screen's. Else some would be wider than others, and tear letters.
  const qreal ratio = painter_.device()->devicePixelRatio() * magnification_;
  if (ratio == std::floor(ratio)) return painter_.drawImage(ToPicture(shown), pixels, shown.translated(-top_left));
  const QRect with_neighbours = QRect(top_left, pixels.size()) & shown.adjusted(-1, -1, 1, 1);
  painter_.setRenderHint(QPainter::SmoothPixmapTransform);
  painter_.drawImage(ToPicture(with_neighbours), pixels, with_neighbours.translated(-top_left));
  painter_.setRenderHint(QPainter::SmoothPixmapTransform, false);
}

void KVXDrawerBody::DrawThemed(int32_t part, const QRect& rect, uint32_t state, const QString& title) {
  painter_.save();
  if (part == kKVXThemedEditFrame) {
    PaintField(painter_, ToPicture(rect), state);
  } else if (part == kKVXThemedTab) {
    PaintTab(painter_, ToPicture(rect), state, title);
    const size_t noted = texts_.size();
    NoteText(title, rect, TextWidth(FontOf(kKVXBoldPaletteFont), title) > rect.width());
    if (texts_.size() > noted) texts_.back().chosen_tab = state & kKVXStateChosen;
  } else if (part == kKVXThemedPage) {
    Fill(rect, CurrentTheme().window);
  }
  painter_.restore();
}

void KVXDrawerBody::NoteText(const QString& text, const QRect& rect, bool cut) {
  if (!text.isEmpty() && area_.intersects(rect.translated(origin_))) texts_.push_back({text, ToPicture(rect), cut});
}
