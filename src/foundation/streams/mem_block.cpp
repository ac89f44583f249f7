/*
 * Gives a block one set of byte operations, whether its bytes are its own vector or lie in a
 * storage. Each operation checks its range first, then holds a scoped lock while it touches the
 * bytes. Changes of size happen outside that lock, because they can move the bytes and end the
 * life of the spans.
 */
#include "foundation/streams/mem_block.h"

#include <algorithm>

#include "foundation/exceptions.h"

using NanoTrellis::Require;

MemBlock::MemBlock(const MemBlock& other) : bytes_(other.GetSize()) { other.Read(0, bytes_); }

// Blocks on the heap count no locks, so that several threads may read one.
void MemBlock::Lock() const {
  if (!storage_) return;
  // Only the outermost lock reaches the storage. The count goes up afterwards, so a storage that
  // throws leaves the block unlocked.
  if (lock_count_ == 0) storage_->Lock();
  ++lock_count_;
}

void MemBlock::Unlock() const {
  if (lock_count_ > 0 && --lock_count_ == 0) storage_->Unlock();
}

std::span<const uint8_t> MemBlock::GetStoredBytes() const {
  Require(lock_count_ > 0);
  return {storage_->GetReadPointer(), storage_->GetSize()};
}

std::span<uint8_t> MemBlock::GetWritableStoredBytes() {
  Require(lock_count_ > 0);
  return {storage_->GetWritePointer(), storage_->GetSize()};
}

void MemBlock::RequireRange(size_t offset, size_t count) const {
  // Comparing with what is left after `offset` avoids the sum of both, which could wrap around.
  Require(offset <= GetSize() && count <= GetSize() - offset);
}

void MemBlock::Read(size_t offset, std::span<uint8_t> destination) const {
  RequireRange(offset, destination.size());
  const StMemBlockReadLock lock(*this);
  std::ranges::copy(lock.GetBytes().subspan(offset, destination.size()), destination.begin());
}

void MemBlock::Write(size_t offset, std::span<const uint8_t> source) {
  RequireRange(offset, source.size());
  const StMemBlockWriteLock lock(*this);
  std::ranges::copy(source, lock.GetWritableBytes().subspan(offset).begin());
}

void MemBlock::Insert(std::span<const uint8_t> source, size_t offset) {
  RequireRange(offset, 0);
  SetSize(GetSize() + source.size());
  const StMemBlockWriteLock lock(*this);
  const std::span<uint8_t> rest = lock.GetWritableBytes().subspan(offset);
  // Inserting XY into ABCD at 1 moves BCD two places to the right, and XY fills the gap: AXYBCD.
  std::shift_right(rest.begin(), rest.end(), ptrdiff_t(source.size()));
  std::ranges::copy(source, rest.begin());
}

void MemBlock::InsertFrom(const MemBlock& other, size_t other_offset, size_t count, size_t offset) {
  other.RequireRange(other_offset, count);
  // The detour through a copy lets a block insert from itself: Insert resizes it, which would
  // invalidate a span into it.
  std::vector<uint8_t> bytes(count);
  other.Read(other_offset, bytes);
  Insert(bytes, offset);
}

void MemBlock::Remove(size_t offset, size_t count) {
  RequireRange(offset, count);
  {
    const StMemBlockWriteLock lock(*this);
    const std::span<uint8_t> rest = lock.GetWritableBytes().subspan(offset);
    // Removing 2 bytes at 1 from ABCDEF gives ADEF and two leftover bytes, which SetSize cuts off
    // after the lock has ended.
    std::shift_left(rest.begin(), rest.end(), ptrdiff_t(count));
  }
  SetSize(GetSize() - count);
}
