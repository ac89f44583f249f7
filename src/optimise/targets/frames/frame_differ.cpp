#include "optimise/targets/frames/frame_differ.h"

#include <algorithm>
#include <span>

#include "foundation/parallel.h"
#include "foundation/rounding.h"

using Tamarind::ImageTileArray;

namespace {

using Row = std::span<const NativeQuad>;

// Calls `visit(y, row of a, row of b)` for each row of the rectangle, on several threads.
template <class Visit>
void VisitRowPairs(const ImageTileArray& a, const ImageTileArray& b, const GRect& rect, const Visit& visit) {
  constexpr int32_t kBandRows = 16;
  const size_t width = size_t(rect.Width());
  ParallelRows(DivideUp(rect.Height(), kBandRows), int64_t{rect.Width()} * kBandRows, [&](int64_t index) {
    const int32_t top = rect.top + int32_t(index) * kBandRows;
    const GRect band{rect.left, top, rect.right, std::min(top + kBandRows, rect.bottom)};
    std::vector<NativeQuad> first(size_t(band.Area())), second(first.size());
    a.ReadInterleaved(band, first.data(), ptrdiff_t(width * sizeof(NativeQuad)));
    b.ReadInterleaved(band, second.data(), ptrdiff_t(width * sizeof(NativeQuad)));
    for (int32_t y = band.top; y < band.bottom; ++y) {
      const size_t start = size_t(y - band.top) * width;
      visit(y, Row(first).subspan(start, width), Row(second).subspan(start, width));
    }
  });
}

// The bounds of the places where `counts(pixel of a, pixel of b)`.
template <class Test>
GRect FindBounds(const ImageTileArray& a, const ImageTileArray& b, const GRect& rect, const Test& counts) {
  std::vector<GRect> rows(size_t(rect.Height()));
  VisitRowPairs(a, b, rect, [&](int32_t y, Row first, Row second) {
    size_t left = 0, right = first.size();
    while (left < right && !counts(first[left], second[left])) ++left;
    while (left < right && !counts(first[right - 1], second[right - 1])) --right;
    rows[size_t(y - rect.top)] = {rect.left + int32_t(left), y, rect.left + int32_t(right), y + 1};
  });
  GRect bounds;
  for (const GRect& row : rows) bounds.UnionWith(row);
  return bounds;
}

}  // namespace

CFrameDiffer::CFrameDiffer(const IndexedTargetSource& source) : source_(source), matte_(MakeQuantizerMatte(source)) {}

std::vector<CFrameDiffer::Likeness> CFrameDiffer::CompareWithPrevious(const GRect& rect) const {
  std::vector<Likeness> result(size_t(rect.Area()));
  VisitRowPairs(source_.pixels, source_.animation.previous->pixels, rect, [&](int32_t y, Row now, Row before) {
    std::ranges::transform(now, before, result.begin() + int64_t{y - rect.top} * rect.Width(),
                           [this](NativeQuad a, NativeQuad b) { return Compare(a, b); });
  });
  return result;
}

GRect CFrameDiffer::FindChangedBounds(const GRect& rect) const {
  // Through transparent parts of a frame that stays, one sees the frame before for good.
  const bool shows_through =
      source_.animation.disposal == FrameDisposal::kLeave && matte_.transparency != TransparencyMode::kNone;
  return FindBounds(source_.pixels, source_.animation.previous->pixels, rect, [&](NativeQuad now, NativeQuad before) {
    return !(shows_through && now.alpha == 0) && Compare(now, before) == Likeness::kDifferent;
  });
}

GRect CFrameDiffer::FindVanishingBounds(const GRect& rect) const {
  const std::optional<ImageTileArray>& next = source_.animation.next;
  if (!next || matte_.transparency == TransparencyMode::kNone || next->IsOpaque()) return {};
  return FindBounds(source_.pixels, *next, rect, [this](NativeQuad a, NativeQuad b) { return Vanishes(a, b); });
}

// What a transparency dither makes of a half-transparent pixel can't be told beforehand.
CFrameDiffer::Likeness CFrameDiffer::Compare(NativeQuad now, NativeQuad before) const {
  if (now == before) return Likeness::kSamePixel;
  if (matte_.has_transparency_dither && (now.alpha | before.alpha) != 0 && (now.alpha & before.alpha) != 255)
    return Likeness::kDifferent;
  return FindEntry(matte_.Apply(now)) == FindEntry(matte_.Apply(before)) ? Likeness::kSameEntry : Likeness::kDifferent;
}

bool CFrameDiffer::Vanishes(NativeQuad now, NativeQuad next) const {
  if (now == next || next.alpha == 255 || matte_.Apply(now).alpha == 0) return false;
  return matte_.has_transparency_dither || matte_.Apply(next).alpha == 0;
}

int CFrameDiffer::FindEntry(NativeQuad pixel) const {
  if (pixel.alpha == 0) return source_.search->GetTransparentIndex();
  const int pinned = source_.search->FindPinnedIndex(pixel);
  return pinned >= 0 ? pinned : source_.search->FindNearestIndex(pixel);
}
