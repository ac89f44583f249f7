#include "foundation/regions/gregion.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "foundation/regions/gregion_builder.h"

namespace {

constexpr int32_t kNoEdge = std::numeric_limits<int32_t>::max();

// Whether a pixel belongs to the result: bit (in a) + 2 * (in b).
enum class Rule : uint32_t { kDifference = 2, kExclusiveOr = 6, kIntersection = 8, kUnion = 14 };

// The rows of one region while two of them are swept together.
class RowCursor {
 public:
  explicit RowCursor(const GRegion& region) : rows_(region), more_(rows_.Next()) {}

  void MoveTo(int32_t y) {
    while (more_ && rows_.Band().bottom <= y) more_ = rows_.Next();
  }
  std::span<const GRect> RunsAt(int32_t y) const {
    return more_ && rows_.Band().top <= y ? rows_.Band().runs : std::span<const GRect>();
  }
  // The next row below y whose pixels may differ.
  int32_t NextChange(int32_t y) const {
    if (!more_) return kNoEdge;
    return rows_.Band().top > y ? rows_.Band().top : rows_.Band().bottom;
  }

 private:
  GRegionRowIterator rows_;
  bool more_;
};

// The edges of the runs of one row, from the left; an odd number of passed edges means inside.
class EdgeCursor {
 public:
  explicit EdgeCursor(std::span<const GRect> runs) : runs_(runs) {}

  bool More() const { return passed_ < 2 * runs_.size(); }
  int32_t Next() const {
    if (!More()) return kNoEdge;
    const GRect& run = runs_[passed_ / 2];
    return IsInside() ? run.right : run.left;
  }
  void Pass(int32_t x) { passed_ += More() && Next() == x; }
  bool IsInside() const { return passed_ % 2 != 0; }

 private:
  std::span<const GRect> runs_;
  size_t passed_ = 0;
};

void CombineRow(EdgeCursor a, EdgeCursor b, Rule rule, GRegionBuilder& result) {
  bool inside = false;
  int32_t left = 0;
  while (a.More() || b.More()) {
    const int32_t x = std::min(a.Next(), b.Next());
    a.Pass(x);
    b.Pass(x);
    const bool now_inside = uint32_t(rule) >> (a.IsInside() + 2 * b.IsInside()) & 1;
    if (now_inside == inside) continue;
    if (inside) result.AddRun(left, x);
    left = x;
    inside = now_inside;
  }
}

// `area` holds every pixel of the result.
GRegion Combine(const GRegion& a, const GRegion& b, Rule rule, const GRect& area) {
  GRegionBuilder result;
  RowCursor rows_a(a), rows_b(b);
  for (int32_t top = area.top, bottom; top < area.bottom; top = bottom) {
    rows_a.MoveTo(top);
    rows_b.MoveTo(top);
    bottom = std::min({rows_a.NextChange(top), rows_b.NextChange(top), area.bottom});
    CombineRow(EdgeCursor(rows_a.RunsAt(top)), EdgeCursor(rows_b.RunsAt(top)), rule, result);
    result.EndRows(top, bottom);
  }
  return result.Finish();
}

auto Coordinates(const GRect& rect) { return std::tie(rect.left, rect.top, rect.right, rect.bottom); }

}  // namespace

std::span<const GRect> GRegion::GetRects() const {
  if (rects_) return *rects_;
  return {&bounds_, IsEmpty() ? size_t{0} : size_t{1}};
}

bool GRegion::Contains(const GRect& rect) const {
  if (rect.IsEmpty()) return true;
  return bounds_.Contains(rect) && (IsRect() || (*this & rect) == GRegion(rect));
}

bool GRegion::Intersects(const GRegion& other) const {
  if (!bounds_.Overlaps(other.bounds_)) return false;
  return (IsRect() && other.IsRect()) || !(*this & other).IsEmpty();
}

GRegion GRegion::MovedBy(GPoint offset) const {
  GRegion moved;
  if (IsEmpty()) return moved;
  moved.bounds_ = bounds_.MovedBy(offset);
  if (IsRect()) return moved;
  std::vector<GRect> rects = *rects_;
  for (GRect& rect : rects) rect.Offset(offset);
  moved.rects_ = std::make_shared<const std::vector<GRect>>(std::move(rects));
  return moved;
}

GRegion operator&(const GRegion& a, const GRegion& b) {
  const GRect area = a.bounds_.Intersection(b.bounds_);
  if (area.IsEmpty() || (a.IsRect() && b.IsRect())) return area;
  if (a.IsRect() && a.bounds_.Contains(b.bounds_)) return b;
  if (b.IsRect() && b.bounds_.Contains(a.bounds_)) return a;
  return Combine(a, b, Rule::kIntersection, area);
}

GRegion operator|(const GRegion& a, const GRegion& b) {
  if (b.IsEmpty() || (a.IsRect() && a.bounds_.Contains(b.bounds_))) return a;
  if (a.IsEmpty() || (b.IsRect() && b.bounds_.Contains(a.bounds_))) return b;
  return Combine(a, b, Rule::kUnion, a.bounds_.Union(b.bounds_));
}

GRegion operator^(const GRegion& a, const GRegion& b) {
  if (b.IsEmpty()) return a;
  return Combine(a, b, Rule::kExclusiveOr, a.bounds_.Union(b.bounds_));
}

GRegion operator-(const GRegion& a, const GRegion& b) {
  if (!a.bounds_.Overlaps(b.bounds_)) return a;
  return Combine(a, b, Rule::kDifference, a.bounds_);
}

bool operator==(const GRegion& a, const GRegion& b) {
  if (a.bounds_ != b.bounds_ || a.IsRect() != b.IsRect()) return false;
  return a.rects_ == b.rects_ || *a.rects_ == *b.rects_;
}

bool operator<(const GRegion& a, const GRegion& b) {
  if (a.bounds_ != b.bounds_) return Coordinates(a.bounds_) < Coordinates(b.bounds_);
  if (a.rects_ == b.rects_) return false;
  const std::span<const GRect> rects_a = a.GetRects(), rects_b = b.GetRects();
  return std::lexicographical_compare(rects_a.begin(), rects_a.end(), rects_b.begin(), rects_b.end(),
                                      [](const GRect& x, const GRect& y) { return Coordinates(x) < Coordinates(y); });
}

bool GRegionRowIterator::Next() {
  if (rest_.empty()) return false;
  const GRect& first = rest_.front();
  const auto end = std::find_if(rest_.begin(), rest_.end(), [&](const GRect& rect) { return rect.top != first.top; });
  const size_t count = end - rest_.begin();
  band_ = {first.top, first.bottom, rest_.first(count)};
  rest_ = rest_.subspan(count);
  return true;
}
