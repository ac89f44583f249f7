/*
 * Does set arithmetic on pixel regions by sweeping two of them together. Combine steps down to the
 * next place where either region changes, and CombineRow merges the run edges of that band from
 * the left, with a rule deciding which pixels stay. The builder turns the runs into the one list
 * of rectangles that a set can have, which lets == compare lists. Scaling maps the rows band by
 * band and unites them again. Most operators first try answers that need no sweep, such as
 * returning an operand.
 */
#include "foundation/regions/gregion.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "foundation/regions/gregion_builder.h"
#include "foundation/rounding.h"

namespace {

// The largest coordinate, so that std::min picks the other cursor's edge once this one is used up.
constexpr int32_t kNoEdge = std::numeric_limits<int32_t>::max();

// Whether a pixel belongs to the result: bit (in a) + 2 * (in b).
enum class Rule : uint32_t { kDifference = 2, kExclusiveOr = 6, kIntersection = 8, kUnion = 14 };

// The rows of one region while two of them are swept together.
class RowCursor {
 public:
  explicit RowCursor(const GRegion& region) : rows_(region), more_(rows_.Next()) {}

  // Moves downwards only, so y must not decrease between calls. RunsAt and NextChange expect a
  // call with the same y first: it leaves a band that ends below y, or none.
  void MoveTo(int32_t y) {
    while (more_ && rows_.Band().bottom <= y) more_ = rows_.Next();
  }
  std::span<const GRect> RunsAt(int32_t y) const {
    return more_ && rows_.Band().top <= y ? rows_.Band().runs : std::span<const GRect>();
  }
  // The next row below y whose pixels may differ.
  int32_t NextChange(int32_t y) const {
    if (!more_) return kNoEdge;
    // In a gap the next change is the top of the coming band, within a band its bottom. Both are
    // greater than y, so the sweep in Combine advances.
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
    // Each run has two edges: with 3 passed, run 1 is open and its right edge comes next.
    const GRect& run = runs_[passed_ / 2];
    return IsInside() ? run.right : run.left;
  }
  // More() matters when x is a real edge equal to kNoEdge: a used up cursor must not count it.
  void Pass(int32_t x) { passed_ += More() && Next() == x; }
  bool IsInside() const { return passed_ % 2 != 0; }

 private:
  std::span<const GRect> runs_;
  size_t passed_ = 0;
};

// Both cursors pass x before the rule is asked, so touching runs join: in a union of 0..5 and
// 5..9, a closes and b opens at 5, the state stays inside, and one run 0..9 comes out.
void CombineRow(EdgeCursor a, EdgeCursor b, Rule rule, GRegionBuilder& result) {
  bool inside = false;
  int32_t left = 0;
  while (a.More() || b.More()) {
    const int32_t x = std::min(a.Next(), b.Next());
    a.Pass(x);
    b.Pass(x);
    // Inside b alone the shift is 2: kUnion (14) gives 1, kDifference (2) gives 0. Bit 0 is clear
    // in each rule, so the last edge closes an open run.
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
  // Neither region changes between top and bottom, so one merged row stands for them all. Bands
  // that reach out of the area are cut at its top and bottom.
  for (int32_t top = area.top, bottom; top < area.bottom; top = bottom) {
    rows_a.MoveTo(top);
    rows_b.MoveTo(top);
    bottom = std::min({rows_a.NextChange(top), rows_b.NextChange(top), area.bottom});
    CombineRow(EdgeCursor(rows_a.RunsAt(top)), EdgeCursor(rows_b.RunsAt(top)), rule, result);
    result.EndRows(top, bottom);
  }
  return result.Finish();
}

// Neighbours first, then their unions: taken one by one, each part would cost a copy of all before it.
GRegion UniteInPairs(std::vector<GRegion> parts) {
  // Works in place, since i / 2 is never ahead of the parts still to be read. An odd last part
  // moves down as it is: 5 parts become 3, then 2, then 1.
  for (; parts.size() > 1; parts.resize((parts.size() + 1) / 2))
    for (size_t i = 0; i < parts.size(); i += 2)
      parts[i / 2] = i + 1 < parts.size() ? parts[i] | parts[i + 1] : parts[i];
  return parts.empty() ? GRegion() : parts.front();
}

// `map` gives the new place of each rectangle; those of one row stay in their order.
template <class Map>
GRegion MapRects(const GRegion& region, const Map& map) {
  std::vector<GRegion> bands;
  for (GRegionRowIterator rows(region); rows.Next();) {
    // The runs of a band share top and bottom, so the first one gives the rows of them all.
    const GRect band = map(rows.Band().runs.front());
    GRegionBuilder builder;
    for (const GRect& run : rows.Band().runs) builder.AddRun(map(run).left, map(run).right);
    builder.EndRows(band.top, band.bottom);
    bands.push_back(builder.Finish());
  }
  return UniteInPairs(std::move(bands));  // the rows of neighbouring bands may have become the same
}

// Equal edges round to equal results, so rectangles that touched still touch. With factor 1.5,
// edge 3 lies at 4.5 and becomes 4 for kDown and 5 for kNearest and kUp.
GRegion Enlarge(const GRegion& region, double factor, GRegion::Rounding rounding) {
  const auto scale = [&](int32_t edge) {
    const double exact = edge * factor;
    using enum GRegion::Rounding;
    return RoundToLong(rounding == kDown ? std::floor(exact) : rounding == kUp ? std::ceil(exact) : exact);
  };
  return MapRects(region, [&](const GRect& rect) {
    return GRect{scale(rect.left), scale(rect.top), scale(rect.right), scale(rect.bottom)};
  });
}

// Scales by the simplest fraction that is near the factor, so that edges which fall on whole pixels do so exactly.
GRegion Reduce(const GRegion& region, double factor) {
  // The least factor bounds the search, which raises p or q by one a step. For 0.4 it tries 1/1,
  // 1/2, 1/3, 2/3, 2/4 and stops at 2/5. For 0.3333 it takes 1/3, so edge 3 lands on 1 instead of
  // being floored from 0.9999 to 0.
  constexpr double kTolerance = 0.001, kLeastFactor = 1e-7;
  factor = std::max(factor, kLeastFactor);
  double p = 1, q = 1;
  while (std::abs(p / q - factor) >= kTolerance * factor) ++(p / q > factor ? q : p);
  const auto down = [&](int32_t edge) { return int32_t(std::floor(edge * p / q)); };
  const auto up = [&](int32_t edge) { return int32_t(std::ceil(edge * p / q)); };
  // Rounding outwards can make neighbouring runs and bands overlap; AddRun and the union in
  // MapRects merge them.
  return MapRects(region, [&](const GRect& rect) {
    return GRect{down(rect.left), down(rect.top), up(rect.right), up(rect.bottom)};
  });
}

// Holds references, so the rectangle must outlive the tuple.
auto Coordinates(const GRect& rect) { return std::tie(rect.left, rect.top, rect.right, rect.bottom); }

}  // namespace

std::span<const GRect> GRegion::GetRects() const {
  if (rects_) return *rects_;
  // Points into this very object, not into memory shared with copies; that is why
  // GRegionRowIterator keeps its own region and can't be copied.
  return {&bounds_, IsEmpty() ? size_t{0} : size_t{1}};
}

bool GRegion::Contains(const GRect& rect) const {
  if (rect.IsEmpty()) return true;
  // The costly test comes last: the part of the region within `rect` must be all of `rect`.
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
  // The list is shared with copies and const, so a new one is moved. An equal shift keeps its
  // order and gaps.
  std::vector<GRect> rects = *rects_;
  for (GRect& rect : rects) rect.Offset(offset);
  moved.rects_ = std::make_shared<const std::vector<GRect>>(std::move(rects));
  return moved;
}

GRegion GRegion::ScaleBy(double factor, Rounding rounding, const GRect& target) const {
  // Written as a negation so that a factor that is no number also gives the empty region.
  if (!(factor > 0) || IsEmpty()) return {};
  if (factor == 1) return *this;
  if (IsRect())
    return GRect{target.left, target.top, std::max(target.right, target.left + 1),
                 std::max(target.bottom, target.top + 1)};
  return factor > 1 ? Enlarge(*this, factor, rounding) : Reduce(*this, factor) & target;
}

// A pixel stays in `narrowed` when the pixels `width` to its left and right are in the region; the
// second step asks the same vertically. For a square 0..5 and width 1 that leaves 1..4, and the
// subtraction keeps a ring one pixel wide.
GRegion GRegion::MakeFrame(int32_t width) const {
  const GRegion narrowed = MovedBy({width, 0}) & MovedBy({-width, 0});
  return *this - (narrowed.MovedBy({0, width}) & narrowed.MovedBy({0, -width}));
}

GRegion operator&(const GRegion& a, const GRegion& b) {
  const GRect area = a.bounds_.Intersection(b.bounds_);
  // An empty area becomes the plain empty region in the constructor.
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
  // Both lists are null or neither is, after the check above. Two nulls are equal as pointers, so
  // nothing null is dereferenced.
  return a.rects_ == b.rects_ || *a.rects_ == *b.rects_;
}

bool operator<(const GRegion& a, const GRegion& b) {
  if (a.bounds_ != b.bounds_) return Coordinates(a.bounds_) < Coordinates(b.bounds_);
  if (a.rects_ == b.rects_) return false;
  // GetRects also serves when one side is a rectangle without a list.
  const std::span<const GRect> rects_a = a.GetRects(), rects_b = b.GetRects();
  return std::lexicographical_compare(rects_a.begin(), rects_a.end(), rects_b.begin(), rects_b.end(),
                                      [](const GRect& x, const GRect& y) { return Coordinates(x) < Coordinates(y); });
}

bool GRegionRowIterator::Next() {
  if (rest_.empty()) return false;
  const GRect& first = rest_.front();
  // Rows differ in top, so the first other top ends the band.
  const auto end = std::find_if(rest_.begin(), rest_.end(), [&](const GRect& rect) { return rect.top != first.top; });
  const size_t count = end - rest_.begin();
  band_ = {first.top, first.bottom, rest_.first(count)};
  rest_ = rest_.subspan(count);
  return true;
}
