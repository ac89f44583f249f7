#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

uint64_t GetAvailablePhysicalMemory();
bool HasMemoryToSpare(uint64_t bytes);  // whether so much can be taken and a little is still left

// Memory of `operator new`; when there is none, null or std::bad_alloc.
void* TryAllocate(size_t size, bool null_on_failure);

// The emergency reserve: memory that is put aside in good times and given up at the first allocation that fails, so
// that the program can still say so and end in order. For one thread.
bool ReserveMemory(size_t size);  // only grows; false leaves the reserve as it was
size_t ReleaseReserve();          // calls the callback first; answers the size that it had
size_t GetReserveSize();
bool IsReserveSpent();
void SetLowMemoryCallback(std::function<void()> callback);

// Blocks for `std::free`, which may cost the reserve; null when that doesn't help, and the old block stays.
void* AllocateWithReserve(size_t size, bool clear);
void* ReallocateWithReserve(void* block, size_t size);

// While one lives, failing allocations leave the reserve alone: for those that the program can do without.
class StNoReserve {
 public:
  StNoReserve();
  ~StNoReserve();
  StNoReserve(const StNoReserve&) = delete;
  StNoReserve& operator=(const StNoReserve&) = delete;
};
