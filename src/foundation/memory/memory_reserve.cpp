/*
 * Allocates from the C heap and, when that fails, frees a block put aside earlier and tries again.
 * One Reserve object holds that block, the callback and the count of living StNoReserve objects;
 * it has no lock.
 */
#include "foundation/memory/memory_reserve.h"

#include <algorithm>
#include <cstdlib>
#include <new>
#include <utility>

#include "platform/memory.h"

namespace {

struct Reserve {
  ~Reserve() { std::free(block); }

  void* block = nullptr;
  size_t size = 0;
  bool was_asked_for = false;
  int protections = 0;
  std::function<void()> on_low_memory;
};

Reserve& GetReserve() {
  static Reserve reserve;
  return reserve;
}

// After a release the reserve is empty, so a second failure runs the callback once more, gets 0
// from ReleaseReserve and ends with null, unless the callback has reserved anew.
template <class Allocate>
void* TryWithReserve(const Allocate& allocate) {
  void* block = allocate();
  while (!block && GetReserve().protections == 0 && ReleaseReserve() > 0) block = allocate();
  return block;
}

}  // namespace

uint64_t GetAvailablePhysicalMemory() { return platform::GetAvailableMemory(); }

bool HasMemoryToSpare(uint64_t bytes) {
  constexpr uint64_t kLeftOver = 25'000;
  const uint64_t available = GetAvailablePhysicalMemory();
  // The first test keeps the subtraction from wrapping. With 100,000 available, 74,999 passes and
  // 75,000 doesn't.
  return available > bytes && available - bytes > kLeftOver;
}

void* TryAllocate(size_t size, bool null_on_failure) {
  return null_on_failure ? operator new(size, std::nothrow) : operator new(size);
}

bool ReserveMemory(size_t size) {
  Reserve& reserve = GetReserve();
  // Set even if the request fails, so IsReserveSpent() then answers true.
  reserve.was_asked_for = true;
  if (size <= reserve.size) return true;
  // Kept apart from reserve.block, which is still valid when realloc fails.
  void* const block = std::realloc(reserve.block, size);
  if (!block) return false;
  reserve.block = block;
  reserve.size = size;
  return true;
}

size_t ReleaseReserve() {
  Reserve& reserve = GetReserve();
  if (reserve.on_low_memory) reserve.on_low_memory();
  std::free(std::exchange(reserve.block, nullptr));
  return std::exchange(reserve.size, 0);
}

size_t GetReserveSize() { return GetReserve().size; }
bool IsReserveSpent() { return GetReserve().was_asked_for && GetReserve().size == 0; }
void SetLowMemoryCallback(std::function<void()> callback) { GetReserve().on_low_memory = std::move(callback); }

// At least one byte: for none, null would be a success.
void* AllocateWithReserve(size_t size, bool clear) {
  size = std::max<size_t>(size, 1);
  return TryWithReserve([&] { return clear ? std::calloc(size, 1) : std::malloc(size); });
}

void* ReallocateWithReserve(void* block, size_t size) {
  // Never asks for 0 bytes, for which realloc may free the block. A failed try leaves the block
  // intact, so it can be passed again.
  return TryWithReserve([&] { return std::realloc(block, std::max<size_t>(size, 1)); });
}

StNoReserve::StNoReserve() { ++GetReserve().protections; }
StNoReserve::~StNoReserve() { --GetReserve().protections; }
