/*
 * Cuts a rectangle along the edges of its intersection with another, and hands out the pieces
 * without overlap, skipping the empty ones.
 */
#include "imaging/geometry/rect_pieces.h"

RectSplitIterator::RectSplitIterator(const VRect& rect, const VRect& cut) {
  VRect inner;
  // An empty cut at the bottom-right corner makes the first cell the whole of `rect` and leaves
  // the other eight empty.
  if (!IntersectRectNonEmpty(rect, cut, inner)) inner = VRect::FromCorners(rect.BottomRight(), rect.BottomRight());
  rows_ = {rect.top, inner.top, inner.bottom, rect.bottom};
  columns_ = {rect.left, inner.left, inner.right, rect.right};
}

bool RectSplitIterator::Next(VRect& piece, bool& is_inside) {
  while (cell_ < 9) {
    const size_t row = cell_ / 3, column = cell_++ % 3;
    const VRect cell{rows_[row], columns_[column], rows_[row + 1], columns_[column + 1]};
    if (cell.IsEmpty()) continue;
    piece = cell;
    is_inside = row == 1 && column == 1;
    return true;
  }
  return false;
}

RectDifferenceIterator::RectDifferenceIterator(const VRect& hole, const VRect& rect) : strips_{rect} {
  VRect inner;
  if (!IntersectRectNonEmpty(hole, rect, inner)) return;
  // The upper and lower strips span only the width of the hole, as the side strips already hold
  // the corners.
  strips_ = {{{rect.top, rect.left, rect.bottom, inner.left},
              {rect.top, inner.right, rect.bottom, rect.right},
              {rect.top, inner.left, inner.top, inner.right},
              {inner.bottom, inner.left, rect.bottom, inner.right}}};
}

bool RectDifferenceIterator::Next(VRect& piece) {
  while (next_ < strips_.size() && strips_[next_].IsEmpty()) ++next_;
  // A hole that covers `rect` leaves four empty strips, so the first call already ends here.
  if (next_ == strips_.size()) return false;
  piece = strips_[next_++];
  return true;
}
