/*
 * Rounds points and combines rectangles of doubles. A rectangle with reversed edges stands for
 * nothing, and the set operations both produce and recognise that form.
 */
#include "imaging/geometry/float_rect.h"

#include <algorithm>

VPoint FloatPoint::Round() const { return {FloorAndClampToLong(v + 0.5), FloorAndClampToLong(h + 0.5)}; }

int32_t RoundBetween(double previous, double value, double next) {
  const bool falls = value < previous || next > value;
  const bool rises = previous < value || previous < next;
  if (falls == rises) return FloorAndClampToLong(value + 0.5);
  return falls ? FloorAndClampToLong(value) : CeilAndClampToLong(value);
}

VPoint RoundBetween(FloatPoint previous, FloatPoint point, FloatPoint next) {
  return {RoundBetween(previous.v, point.v, next.v), RoundBetween(previous.h, point.h, next.h)};
}

bool FloatRect::Touches(const FloatRect& other) const {
  FloatRect common = *this;
  // Rectangles that end and start at 10 share a strip of no width, which is not empty.
  common.Intersect(other);
  return !common.IsEmpty();
}

VRect FloatRect::GetEnclosingVRect() const {
  return {FloorAndClampToLong(top), FloorAndClampToLong(left), CeilAndClampToLong(bottom), CeilAndClampToLong(right)};
}

void FloatRect::Union(const FloatRect& other) {
  // Without these tests the edges of `Absent()` would pull the union to the origin.
  if (other.IsEmpty()) return;
  *this = IsEmpty() ? other
                    : FloatRect{std::min(top, other.top), std::min(left, other.left), std::max(bottom, other.bottom),
                                std::max(right, other.right)};
}

// Rectangles apart come out reversed: 0 to 2 with 5 to 9 gives 5 to 2.
void FloatRect::Intersect(const FloatRect& other) {
  *this = {std::max(top, other.top), std::max(left, other.left), std::min(bottom, other.bottom),
           std::min(right, other.right)};
}

void FloatRect::Outset(double distance) {
  // Growing `Absent()` by 1 would otherwise turn it into a real rectangle from -1 to 0.
  if (!IsEmpty()) *this = {top - distance, left - distance, bottom + distance, right + distance};
}
