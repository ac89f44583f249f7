#pragma once

#include <ostream>
#include <vector>

#include "webdoc/slices/slice_list.h"

inline constexpr GRect kPage{0, 0, 100, 100};
inline constexpr GRect kLeftHalf{0, 0, 50, 100};
inline constexpr GRect kRightHalf{50, 0, 100, 100};

inline void PrintTo(const GRect& rect, std::ostream* out) {
  *out << '(' << rect.left << ' ' << rect.top << ' ' << rect.right << ' ' << rect.bottom << ')';
}

inline Vireo::Slice MakeUserSlice(int32_t id, const GRect& bounds, ESliceType type = ESliceType::kImage) {
  Vireo::Slice slice(SliceID{id}, SliceGroupID{id}, type, bounds);
  slice.SetOrigin(ESliceOrigin::kUser);
  return slice;
}

// The slices stand in the list as they are given, front-most first.
inline Vireo::SliceList MakeList(const GRect& bounds, const std::vector<Vireo::Slice>& slices = {}) {
  Vireo::SliceList list;
  list.SetBounds(bounds);
  for (auto slice = slices.rbegin(); slice != slices.rend(); ++slice) list.AddSlice(*slice);
  return list;
}

inline std::vector<GRect> BoundsOf(const std::vector<Vireo::Slice>& slices) {
  std::vector<GRect> bounds;
  for (const Vireo::Slice& slice : slices) bounds.push_back(slice.GetBounds());
  return bounds;
}

// The plug-in runs without tables in tables; the tests that need them switch them on for a while.
class WithSliceLists {
 public:
  explicit WithSliceLists(bool enabled) : before_(SliceListsEnabled()) { SetSliceListsEnabled(enabled); }
  ~WithSliceLists() { SetSliceListsEnabled(before_); }

 private:
  bool before_;
};
