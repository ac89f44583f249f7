// What the handles of the image suite stand for.
#pragma once

#include <QColor>
#include <QCursor>
#include <QImage>
#include <QPixmap>

// A picture that never changes. Copying it costs nothing.
struct KVXIconBody {
  // `scale` of the image's pixels go to a unit.
  KVXIconBody(const QImage& pixels, int scale);

  QSize GetSize() const { return image_.size() / image_.devicePixelRatio(); }  // in units

  // The picture for a screen with `ratio` device pixels to a unit. A symbol is painted with `ink`.
  QPixmap GetPixmap(const QColor& ink, qreal ratio) const;

 private:
  QImage image_;
  bool is_symbol_;  // black on a clear ground; without one it is a picture, which may well be black
};

struct KVXCursorBody {
  QCursor cursor;
};
