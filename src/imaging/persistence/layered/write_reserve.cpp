/*
 * Keeps one block of 71680 bytes behind a mutex. StSpendWriteReserve gives it back to the heap
 * while an image is being written, and its destructor tries to allocate it again.
 */
#include "imaging/persistence/layered/write_reserve.h"

#include <cstddef>
#include <memory>
#include <mutex>
#include <new>

namespace {

constexpr size_t kWriteReserveBytes = 71680;

constinit std::mutex write_reserve_mutex;
constinit std::unique_ptr<std::byte[]> write_reserve;

}  // namespace

void TakeWriteReserve() {
  const std::lock_guard lock(write_reserve_mutex);
  if (!write_reserve) write_reserve.reset(new (std::nothrow) std::byte[kWriteReserveBytes]);
}

bool HasWriteReserve() {
  const std::lock_guard lock(write_reserve_mutex);
  return write_reserve != nullptr;
}

StSpendWriteReserve::StSpendWriteReserve() {
  const std::lock_guard lock(write_reserve_mutex);
  write_reserve.reset();
}
