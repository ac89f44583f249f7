#include "imaging/pixels/areas/area_allocation.h"

#include <algorithm>
#include <new>

#include "foundation/memory/memory_reserve.h"
#include "imaging/suites/bit_rows.h"
#include "imaging/suites/core_suite.h"
#include "imaging/suites/support_error.h"

namespace {

constexpr uint64_t kSmallestBudget = 32 << 20;
constexpr uint64_t kLargestBudget = 1 << 30;
constexpr int32_t kLargestPairCount = 32767;

int32_t LimitToBudget(int32_t count, int64_t budget, int64_t bytes_each) {
  const int64_t fitting = bytes_each > 0 ? std::min<int64_t>(count, budget / bytes_each) : count;
  if (fitting < 1) ThrowVDSupportError(SupportError::kOutOfMemory);
  return int32_t(fitting);
}

int32_t AlignCount(int32_t count) { return count > kRowAlignment ? int32_t(RoundDownToAlignment(count)) : count; }
int32_t WantedForPair(int32_t count) { return count == 0 ? kLargestPairCount : std::min(count, kLargestPairCount); }

template <class Make>
auto MakeLargest(int32_t& count, int32_t (*shrink)(int32_t), const Make& make) {
  decltype(make(count)) result;
  count = RetryWithSmallerCount(count, 1, shrink, [&](int32_t tried) { result = make(tried); });
  return result;
}

AreaBufferRef MakeArea(VPoint origin, VPoint size, ptrdiff_t row_bytes, int depth) {
  return TAreaBuffer::Create(VRect::FromCorners(origin, origin + size), row_bytes, depth);
}

AreaBufferRef MakeEmptyArea(const VRect& rect, int32_t& count) {
  count = 0;
  return TAreaBuffer::Create(rect, 0, 8);
}

}  // namespace

int64_t GetVMBufferBudget() {
  return int64_t(std::clamp(GetAvailablePhysicalMemory() / 2, kSmallestBudget, kLargestBudget));
}

AreaBufferRef AllocateAreaRows(const VRect& rect, ptrdiff_t row_bytes, int depth, int sharers, int32_t& count,
                               int64_t budget) {
  if (row_bytes == 0) row_bytes = PackedRowBytes(rect.Width(), depth);
  count = LimitToBudget(count, budget / (sharers + 1), row_bytes);
  return MakeLargest(count, ShrinkCount, [&](int32_t rows) {
    return MakeArea(rect.TopLeft(), {rows, rect.Width()}, row_bytes, depth);
  });
}

AreaBufferRef AllocateAreaColumns(const VRect& rect, int depth, int sharers, int64_t bytes_per_column, int32_t& count,
                                  int64_t budget) {
  const int32_t fitting = LimitToBudget(count, budget / (sharers + 1), bytes_per_column);
  if (fitting < count) count = AlignCount(fitting);
  return MakeLargest(count, ShrinkAlignedCount, [&](int32_t columns) {
    return MakeArea(rect.TopLeft(), {rect.Height(), columns}, 0, depth);
  });
}

AreaBufferRef AllocatePlaneRows(const PixelPlane& plane, const VRect& rect, int32_t& count, ptrdiff_t row_bytes,
                                int sharers) {
  if (rect.IsEmpty()) return MakeEmptyArea(rect, count);
  count = std::min(plane.chunk_height, rect.Height());
  return AllocateAreaRows(rect, row_bytes != 0 ? row_bytes : RoundUpToAlignment(rect.Width()), 8, sharers, count);
}

AreaBufferRef AllocatePlaneColumns(const PixelPlane& plane, const VRect& rect, int32_t& count, int sharers) {
  if (rect.IsEmpty()) return MakeEmptyArea(rect, count);
  count = std::min(plane.chunk_width, rect.Width());
  return AllocateAreaColumns(rect, 8, sharers, rect.Height(), count);
}

AreaBufferPair AllocateAreaRowPair(int32_t first_width, int32_t second_width, int depth, int32_t& count,
                                   int64_t budget) {
  const auto row_bytes = [depth](int32_t width) { return RoundUpToAlignment(PackedRowBytes(width, depth)); };
  count = LimitToBudget(WantedForPair(count), budget, row_bytes(first_width) + row_bytes(second_width));
  return MakeLargest(count, ShrinkCount, [&](int32_t rows) {
    return AreaBufferPair{MakeArea({}, {rows, first_width}, row_bytes(first_width), depth),
                          MakeArea({}, {rows, second_width}, row_bytes(second_width), depth)};
  });
}

AreaBufferPair AllocateAreaColumnPair(int32_t first_height, int32_t second_height, int depth, int32_t& count,
                                      int64_t budget) {
  count = AlignCount(LimitToBudget(WantedForPair(count), budget, int64_t{first_height} + second_height));
  return MakeLargest(count, ShrinkAlignedCount, [&](int32_t columns) {
    return AreaBufferPair{MakeArea({}, {first_height, columns}, 0, depth),
                          MakeArea({}, {second_height, columns}, 0, depth)};
  });
}

int32_t ShrinkCount(int32_t count) { return RoundToLong(count * 0.9); }
int32_t ShrinkAlignedCount(int32_t count) { return AlignCount(ShrinkCount(count)); }

int32_t RetryWithSmallerCount(int32_t count, int32_t minimum, int32_t (*shrink)(int32_t),
                              const std::function<void(int32_t)>& attempt) {
  for (;; count = std::clamp(shrink ? shrink(count) : count, minimum, count - 1)) {
    try {
      attempt(count);
      return count;
    } catch (const std::bad_alloc&) {
      if (count <= minimum) throw;
    }
  }
}
