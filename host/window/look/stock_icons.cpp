#include "host/window/look/stock_icons.h"

#include <QPainter>
#include <vector>

#include "host/window/look/theme.h"

namespace window {
namespace {

constexpr int kSize = 16;

using Strokes = std::vector<QPolygonF>;

Strokes StrokesOf(QStyle::StandardPixmap which) {
  const QPolygonF folder = {{1.5, 3.5}, {6, 3.5}, {7.5, 5}, {14.5, 5}, {14.5, 13}, {1.5, 13}, {1.5, 3.5}};
  const auto square = [](qreal x, qreal y) { return QPolygonF(QRectF(x, y, 4, 4)); };
  switch (which) {
    case QStyle::SP_ArrowBack:
      return {{{10, 3}, {5, 8}, {10, 13}}};
    case QStyle::SP_ArrowForward:
      return {{{6, 3}, {11, 8}, {6, 13}}};
    case QStyle::SP_FileDialogToParent:
      return {{{3.5, 7.5}, {8, 3}, {12.5, 7.5}}, {{8, 3}, {8, 13}}};
    case QStyle::SP_FileDialogNewFolder:
      return {folder, {{6, 9}, {10, 9}}, {{8, 7}, {8, 11}}};
    case QStyle::SP_FileDialogListView:
      return {square(2.5, 2.5), square(9.5, 2.5), square(2.5, 9.5), square(9.5, 9.5)};
    case QStyle::SP_FileDialogDetailedView:
      return {{{2.5, 4}, {13.5, 4}}, {{2.5, 8}, {13.5, 8}}, {{2.5, 12}, {13.5, 12}}};
    case QStyle::SP_DirIcon:
    case QStyle::SP_DirHomeIcon:
    case QStyle::SP_DirLinkIcon:
      return {folder};
    case QStyle::SP_FileIcon:
    case QStyle::SP_FileLinkIcon:
      return {{{3.5, 2}, {9, 2}, {12.5, 5.5}, {12.5, 14}, {3.5, 14}, {3.5, 2}}};
    case QStyle::SP_DriveHDIcon:
    case QStyle::SP_ComputerIcon:
      return {QRectF(2, 3, 12, 8), {{5.5, 13.5}, {10.5, 13.5}}};
    default:
      return {};
  }
}

QPixmap Draw(const Strokes& strokes, const QColor& ink) {
  constexpr int kScale = 2;
  QPixmap picture(kSize * kScale, kSize * kScale);
  picture.setDevicePixelRatio(kScale);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(ink, 1.3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  for (const QPolygonF& stroke : strokes) painter.drawPolyline(stroke);
  return picture;
}

}  // namespace

QIcon DrawStockIcon(QStyle::StandardPixmap which) {
  const Strokes strokes = StrokesOf(which);
  if (strokes.empty()) return {};
  QIcon icon(Draw(strokes, CurrentTheme().dim));
  icon.addPixmap(Draw(strokes, CurrentTheme().line), QIcon::Disabled);
  icon.addPixmap(Draw(strokes, CurrentTheme().accent_text), QIcon::Selected);
  return icon;
}

}  // namespace window
