// Area buffers of as many rows or columns as memory allows. `count` comes with the number wanted and leaves with the
// number got, at least 1; for less, std::bad_alloc is thrown. `sharers` is how many more buffers of this size the
// operation will hold.
#pragma once

#include <cstdint>
#include <functional>

#include "imaging/pixels/areas/area_buffer.h"

// Bytes for all buffers of one operation: half of the free memory, from 32 MiB to 1 GiB.
int64_t GetVMBufferBudget();

// The first rows or columns of the rectangle.
AreaBufferRef AllocateAreaRows(const VRect& rect, ptrdiff_t row_bytes, int depth, int sharers, int32_t& count,
                               int64_t budget = GetVMBufferBudget());
AreaBufferRef AllocateAreaColumns(const VRect& rect, int depth, int sharers, int64_t bytes_per_column, int32_t& count,
                                  int64_t budget = GetVMBufferBudget());

// The same for bytes, and one band of the plane at most; here `count` only tells. Row bytes of 0 ask for aligned rows.
// An empty rectangle gives an empty buffer.
AreaBufferRef AllocatePlaneRows(const PixelPlane& plane, const VRect& rect, int32_t& count, ptrdiff_t row_bytes = 0,
                                int sharers = 0);
AreaBufferRef AllocatePlaneColumns(const PixelPlane& plane, const VRect& rect, int32_t& count, int sharers = 0);

// Two buffers at (0, 0) with the same number of rows or columns, 32767 at most; a count of 0 asks for that many.
struct AreaBufferPair {
  AreaBufferRef first;
  AreaBufferRef second;
};
AreaBufferPair AllocateAreaRowPair(int32_t first_width, int32_t second_width, int depth, int32_t& count,
                                   int64_t budget = GetVMBufferBudget());
AreaBufferPair AllocateAreaColumnPair(int32_t first_height, int32_t second_height, int depth, int32_t& count,
                                      int64_t budget = GetVMBufferBudget());

// A tenth less; the second then goes down to the alignment of rows.
int32_t ShrinkCount(int32_t count);
int32_t ShrinkAlignedCount(int32_t count);

// Tries ever smaller counts while the attempt throws std::bad_alloc, which passes at the minimum; answers the count
// that worked. Without `shrink` it goes down by ones.
int32_t RetryWithSmallerCount(int32_t count, int32_t minimum, int32_t (*shrink)(int32_t),
                              const std::function<void(int32_t)>& attempt);
