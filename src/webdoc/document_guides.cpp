/*
 * Keeps a sorted list of guides, cuts a canvas along them, and stores them in a stream. Adding or
 * replacing a guide sorts again, because NextGuidePosition takes the first match for the nearest.
 * Spans and cells both walk across the canvas with that method, so they agree on where the cells
 * lie.
 */
#include "webdoc/document_guides.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/rounding.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"

namespace {

constexpr int32_t kVersion = 1;
constexpr int32_t kStepsPerPixel = 32;
// Marks a guide without a position in the stream; ReadGuides drops it.
constexpr int32_t kNoPosition = INT32_MIN;

}  // namespace

void DocumentGuides::Sort() {
  // False sorts before true, which puts horizontal guides first. Equal guides stay in the order
  // they had.
  std::ranges::stable_sort(guides_, {}, [](const Guide& guide) {
    return std::pair(guide.orientation != GuideOrientation::kHorizontal, guide.position);
  });
}

std::optional<size_t> DocumentGuides::FindGuide(const Guide& guide) const {
  const auto found = std::find(guides_.rbegin(), guides_.rend(), guide);
  if (found == guides_.rend()) return {};
  // Turns the reverse position into an index: a match on the last of three guides gives 3 - 0 - 1
  // = 2.
  return size_t(guides_.rend() - found - 1);
}

void DocumentGuides::AddGuide(const Guide& guide) {
  guides_.push_back(guide);
  Sort();
}

void DocumentGuides::SetGuide(size_t index, const Guide& guide) {
  if (index < guides_.size()) guides_[index] = guide;
  // The guide may end up at another index, so callers can't go on using the old one.
  Sort();
}

void DocumentGuides::RemoveGuide(size_t index) {
  NanoTrellis::Require(index < guides_.size());
  guides_.erase(guides_.begin() + ptrdiff_t(index));
}

int32_t DocumentGuides::NextGuidePosition(int32_t from, int32_t to, GuideOrientation orientation) const {
  for (const Guide& guide : guides_)
    if (guide.orientation == orientation && guide.position > from) return std::min(guide.position, to);
  return to;
}

DocumentGuides::Spans DocumentGuides::GetGuideSpans(const GRect& canvas) const {
  const auto cut = [this](int32_t from, int32_t to, GuideOrientation orientation) {
    std::vector<int32_t> spans;
    // Guides at 30 and 70 cut 0 to 100 into 30, 40 and 30. An empty canvas still gives one span,
    // of 0.
    do {
      spans.push_back(NextGuidePosition(from, to, orientation) - from);
      from += spans.back();
    } while (from < to);
    return spans;
  };
  return {cut(canvas.left, canvas.right, GuideOrientation::kVertical),
          cut(canvas.top, canvas.bottom, GuideOrientation::kHorizontal)};
}

GRect DocumentGuides::GetGuideCellRect(const GRect& canvas, size_t row, size_t column) const {
  const auto narrow = [this](int32_t& from, int32_t& to, size_t index, GuideOrientation orientation) {
    // With those guides, index 1 gives 30 to 70. Index 3 stops at 100, where both edges meet and
    // the cell is empty.
    for (; index > 0 && from < to; --index) from = NextGuidePosition(from, to, orientation);
    to = NextGuidePosition(from, to, orientation);
  };
  GRect cell = canvas;
  narrow(cell.left, cell.right, column, GuideOrientation::kVertical);
  narrow(cell.top, cell.bottom, row, GuideOrientation::kHorizontal);
  return cell;
}

void DocumentGuides::WriteGuides(SWriteStream& stream) const {
  // ReadGuides expects this very order: version, two grid numbers, count, then the guides.
  for (int32_t number : {kVersion, grid_[0], grid_[1]}) stream.WriteLong(number);
  stream.WriteCount(guides_.size());
  for (const Guide& guide : guides_) {
    // Position 10 is stored as 320. Large values are clamped, and the lowest is raised by one so
    // that it isn't taken for kNoPosition.
    stream.WriteLong(std::max(Saturate<int32_t>(int64_t(guide.position) * kStepsPerPixel), kNoPosition + 1));
    stream.WriteBoolean(guide.orientation == GuideOrientation::kHorizontal);
  }
}

void DocumentGuides::ReadGuides(SReadStream& stream) {
  // Four bytes for the position and one for the orientation.
  constexpr uint32_t kGuideSize = 5;
  if (stream.ReadLong() != kVersion) return;
  DocumentGuides read;
  // Filled apart from this object, so an exception halfway through leaves the present guides
  // alone. The braces below guarantee that the two grid numbers are read from left to right.
  read.grid_ = {stream.ReadLong(), stream.ReadLong()};
  for (uint32_t count = stream.ReadCount(kGuideSize); count > 0; --count) {
    const int32_t steps = stream.ReadLong();
    // Read even for a guide that is then dropped, or the next one would start at the wrong byte.
    const auto orientation = stream.ReadBoolean() ? GuideOrientation::kHorizontal : GuideOrientation::kVertical;
    if (steps != kNoPosition) read.guides_.push_back({orientation, RoundToLong(double(steps) / kStepsPerPixel)});
  }
  // The stream may hold the guides in another order.
  read.Sort();
  *this = std::move(read);
}
