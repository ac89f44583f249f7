#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <optional>
#include <vector>

#include "foundation/regions/grect.h"

class SReadStream;
class SWriteStream;

enum class GuideOrientation : int32_t { kHorizontal = 0, kVertical = 1, kNone = 2 };

struct Guide {
  GuideOrientation orientation = GuideOrientation::kNone;
  int32_t position = -1;  // y of a horizontal one, else x

  friend bool operator==(const Guide&, const Guide&) = default;
};

// The lines that a user has drawn over a document to align things. The horizontal ones come first, then all by
// position.
class DocumentGuides {
 public:
  using Grid = std::array<int32_t, 2>;  // the editor's; we only keep it

  const std::vector<Guide>& GetGuides() const { return guides_; }
  std::optional<size_t> FindGuide(const Guide& guide) const;  // the last of equal ones
  void AddGuide(const Guide& guide);
  void SetGuide(size_t index, const Guide& guide);  // nothing happens behind the end
  void RemoveGuide(size_t index);                   // which must be there

  const Grid& GetGrid() const { return grid_; }
  void SetGrid(const Grid& grid) { grid_ = grid; }

  // The first guide beyond `from`, but no further than `to`.
  int32_t NextGuidePosition(int32_t from, int32_t to, GuideOrientation orientation) const;

  // Guides cut a canvas into cells.
  struct Spans {
    std::vector<int32_t> widths;   // of the columns
    std::vector<int32_t> heights;  // of the rows
  };
  Spans GetGuideSpans(const GRect& canvas) const;
  GRect GetGuideCellRect(const GRect& canvas, size_t row, size_t column) const;  // empty beyond the last

  void WriteGuides(SWriteStream& stream) const;
  void ReadGuides(SReadStream& stream);  // another version, and a failure, change nothing

  friend bool operator==(const DocumentGuides&, const DocumentGuides&) = default;

 private:
  void Sort();

  std::vector<Guide> guides_;
  Grid grid_ = {};
};
