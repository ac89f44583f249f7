#include "host/documents/hidden_slices.h"

#include <algorithm>

namespace {

struct Area {
  int left, top, right, bottom;
};

Area GetArea(const Slice& slice) { return {slice.left, slice.top, slice.left + slice.width, slice.top + slice.height}; }

bool Overlap(const Area& a, const Area& b) {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

// What `cover` leaves free: strips above and below it, and pieces beside it.
void Subtract(const Area& area, const Area& cover, std::vector<Area>& rest) {
  const int top = std::clamp(cover.top, area.top, area.bottom), bottom = std::clamp(cover.bottom, top, area.bottom);
  const int left = std::clamp(cover.left, area.left, area.right), right = std::clamp(cover.right, left, area.right);
  for (const Area& piece :
       {Area{area.left, area.top, area.right, top}, Area{area.left, bottom, area.right, area.bottom},
        Area{area.left, top, left, bottom}, Area{right, top, area.right, bottom}})
    if (piece.left < piece.right && piece.top < piece.bottom) rest.push_back(piece);
}

bool IsHidden(const std::vector<Slice>& slices, size_t place) {
  const Area whole = GetArea(slices[place]);
  std::vector<Area> free = {whole};
  for (size_t i = 0; i < place && !free.empty(); ++i) {
    const Area cover = GetArea(slices[i]);
    if (!Overlap(cover, whole)) continue;
    std::vector<Area> rest;
    for (const Area& area : free) Subtract(area, cover, rest);
    free = std::move(rest);
  }
  return free.empty();
}

}  // namespace

std::vector<size_t> FindHiddenSlices(const std::vector<Slice>& slices) {
  std::vector<size_t> hidden;
  for (size_t i = 0; i < slices.size(); ++i)
    if (IsHidden(slices, i)) hidden.push_back(i);
  return hidden;
}
