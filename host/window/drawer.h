// What a drawer's handle stands for: a painter that counts in the units of a user item or an image.
#pragma once

#include <QImage>
#include <QPainter>
#include <vector>

#include "api/kvx_drawer.h"

namespace window {

struct DrawnText {
  QString text;
  QRect place;  // in logical pixels of the picture
  bool cut;     // it didn't fit
  bool chosen_tab = false;
};

// Where a rectangle of magnified units lies: each edge at x comes to floor(x times the magnification).
QRect Magnify(const QRect& rect, double magnification);

}  // namespace window

struct KVXDrawerBody {
 public:
  static KVXDrawerBody* From(KVXDrawerHandle handle) { return handle; }
  // Draws into `picture`, which must outlive it, and never outside `area`. `bounds` and `area` are in units.
  KVXDrawerBody(QImage& picture, const QRect& bounds, const QRect& area, double magnification, int32_t font);

  QRect GetBounds() const { return bounds_.translated(-origin_); }
  QRect GetClip() const { return clip_.translated(-origin_); }
  void SetClip(const QRect& clip);
  void MoveOrigin(QPoint offset) { origin_ += offset; }

  QColor color;
  int32_t font;

  void Erase();  // all within the clip becomes transparent
  void Fill(const QRect& rect, const QColor& with);
  void Frame(const QRect& rect, const QColor& with);
  void DrawLine(QPoint from, QPoint to);
  void FillPolygon(const QPolygon& points);
  void DrawText(const QString& text, QPoint baseline_start);
  void DrawTextInRect(const QString& text, const QRect& rect, int32_t justify);
  void DrawIcon(const KVXIconBody& icon, QPoint top_left);
  void DrawPixels(const QImage& pixels, QPoint top_left);
  void DrawThemed(int32_t part, const QRect& rect, uint32_t state, const QString& title);

  const std::vector<window::DrawnText>& GetDrawnTexts() const { return texts_; }

 private:
  QRect ToPicture(const QRect& rect) const { return window::Magnify(rect.translated(origin_), magnification_); }
  void NoteText(const QString& text, const QRect& rect, bool cut);

  QPainter painter_;
  const QRect bounds_;
  const double magnification_;
  const QRect area_;  // like the bounds and the clip counted from the picture's corner
  QRect clip_;
  QPoint origin_;
  std::vector<window::DrawnText> texts_;
};
