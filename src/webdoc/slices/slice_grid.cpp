/*
 * Divides a list's bounds into fields along the edges of its slices and records in one flat array
 * which fields are taken. The constructor fixes the cuts; after that, Claim and ClaimRects turn a
 * rectangle into ranges of fields and mark them. Both work on lines of places, so the same loops
 * serve rows and columns, with only the two steps swapped. Fields are never released, so the order
 * of claims decides who gets what.
 */
#include "webdoc/slices/slice_grid.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "webdoc/slices/shown_slices.h"

namespace Vireo {

namespace {

// Far more than any page has; a damaged document must not take all memory.
constexpr uint64_t kMaxFields = 1 << 27;

void SortCuts(std::vector<int32_t>& cuts) {
  std::ranges::sort(cuts);
  cuts.erase(std::unique(cuts.begin(), cuts.end()), cuts.end());
}

}  // namespace

SliceGrid::SliceGrid(const SliceListRecord& list)
    : x_cuts_{list.bounds.left, list.bounds.right}, y_cuts_{list.bounds.top, list.bounds.bottom} {
  ForEachShownSlice(list.slices, [&](const Slice& slice, bool) {
    GRect bounds = slice.GetBounds().Intersection(list.bounds);
    // Automatic slices add no cuts of their own. A claim whose edge falls between two cuts takes
    // the whole field there.
    if (slice.IsAutomatic() || bounds.IsEmpty()) return;
    x_cuts_.insert(x_cuts_.end(), {bounds.left, bounds.right});
    y_cuts_.insert(y_cuts_.end(), {bounds.top, bounds.bottom});
  });
  SortCuts(x_cuts_);
  SortCuts(y_cuts_);
  // Cuts bound one field fewer than their number. The bounds supply at least one cut per axis, so
  // the subtraction can't wrap, and the 64-bit product is checked before any memory is taken.
  uint64_t fields = uint64_t(x_cuts_.size() - 1) * (y_cuts_.size() - 1);
  if (fields > kMaxFields) NanoTrellis::ThrowBadAlloc();
  claimed_.resize(fields);
}

// The fields that have a part between `begin` and `end`.
SliceGrid::Range SliceGrid::FindRange(const std::vector<int32_t>& cuts, int32_t begin, int32_t end) {
  // With cuts 0, 10, 20, 30, a span from 10 to 25 gives first field 1 and end 3, that is 10–20 and
  // 20–30. A span wholly outside the cuts gives an empty range, but an empty span inside a field
  // still yields that field, so callers test the area first.
  auto first = std::ranges::upper_bound(cuts, begin), last = std::ranges::lower_bound(cuts, end);
  size_t first_field = first == cuts.begin() ? 0 : size_t(first - cuts.begin()) - 1;
  return {first_field, std::max(first_field, std::min(size_t(last - cuts.begin()), cuts.size() - 1))};
}

SliceGrid::Lines SliceGrid::GetLines(const GRect& area, bool by_columns) const {
  Range rows = FindRange(y_cuts_, area.top, area.bottom), columns = FindRange(x_cuts_, area.left, area.right);
  size_t row_step = x_cuts_.size() - 1;
  if (by_columns) return {columns, rows, 1, row_step};
  return {rows, columns, row_step, 1};
}

GRect SliceGrid::GetRect(Range rows, Range columns) const {
  return {x_cuts_[columns.begin], y_cuts_[rows.begin], x_cuts_[columns.end], y_cuts_[rows.end]};
}

bool SliceGrid::IsFree(const Lines& lines, size_t line, Range places) const {
  for (size_t place = places.begin; place < places.end; ++place)
    if (claimed_[line * lines.line_step + place * lines.place_step]) return false;
  return true;
}

void SliceGrid::ClaimFields(const Lines& lines, Range line_range, Range places) {
  for (size_t line = line_range.begin; line < line_range.end; ++line)
    for (size_t place = places.begin; place < places.end; ++place)
      claimed_[line * lines.line_step + place * lines.place_step] = true;
  has_claims_ |= line_range.begin < line_range.end && places.begin < places.end;
}

void SliceGrid::Claim(const GRect& area) {
  if (area.IsEmpty()) return;
  Lines lines = GetLines(area, false);
  ClaimFields(lines, lines.lines, lines.places);
}

std::vector<GRect> SliceGrid::ClaimRects(const GRect& area, GridFill fill) {
  std::vector<GRect> rects;
  if (area.IsEmpty()) return rects;
  bool by_columns = fill == GridFill::kColumns || fill == GridFill::kColumnsGrowingRight;
  bool grows = fill == GridFill::kRowsGrowingDown || fill == GridFill::kColumnsGrowingRight;
  Lines lines = GetLines(area, by_columns);
  // Suppose the middle of a 3 by 3 grid is taken and rows grow down. The top row becomes one
  // strip, as the row below isn't wholly free. The left and right fields of the second row each
  // grow into the third, and the field left at the bottom centre makes a fourth rectangle.
  for (size_t line = lines.lines.begin; line < lines.lines.end; ++line) {
    for (size_t place = lines.places.begin; place < lines.places.end; ++place) {
      Range strip{place, place};
      while (strip.end < lines.places.end && IsFree(lines, line, {strip.end, strip.end + 1})) ++strip.end;
      // The field is taken, by an earlier claim or by a strip that grew over this line.
      if (strip.begin == strip.end) continue;
      Range across{line, line + 1};
      while (grows && across.end < lines.lines.end && IsFree(lines, across.end, strip)) ++across.end;
      ClaimFields(lines, across, strip);
      rects.push_back(by_columns ? GetRect(strip, across) : GetRect(across, strip));
      // The field at strip.end is taken or past the line's end, so the loop's own increment may
      // skip it.
      place = strip.end;
    }
  }
  return rects;
}

}  // namespace Vireo
