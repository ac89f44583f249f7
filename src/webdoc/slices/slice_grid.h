#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "foundation/regions/grect.h"

namespace Vireo {

struct SliceListRecord;

// In which direction free fields are joined, and whether a finished strip then grows across it.
enum class GridFill { kRowsGrowingDown, kColumnsGrowingRight, kRows, kColumns };

// A list cut along all edges of its visible slices, and which of the fields between the cuts are taken. Each field lies
// wholly inside or wholly outside of every slice.
class SliceGrid {
 public:
  explicit SliceGrid(const SliceListRecord& list);

  // Takes whatever fields of `area` are free.
  void Claim(const GRect& area);
  // The same, joined to rectangles, in the order in which they were made.
  std::vector<GRect> ClaimRects(const GRect& area, GridFill fill);
  bool HasClaims() const { return has_claims_; }

 private:
  struct Range {
    size_t begin, end;
  };
  // The fields seen as lines of places: rows of columns, or columns of rows.
  struct Lines {
    Range lines, places;
    size_t line_step, place_step;
  };

  static Range FindRange(const std::vector<int32_t>& cuts, int32_t begin, int32_t end);
  Lines GetLines(const GRect& area, bool by_columns) const;
  GRect GetRect(Range rows, Range columns) const;

  bool IsFree(const Lines& lines, size_t line, Range places) const;
  void ClaimFields(const Lines& lines, Range line_range, Range places);

  std::vector<int32_t> x_cuts_;
  std::vector<int32_t> y_cuts_;
  std::vector<uint8_t> claimed_;  // row after row
  bool has_claims_ = false;
};

}  // namespace Vireo
