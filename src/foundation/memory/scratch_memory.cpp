/*
 * Gets memory for a buffer by its size: up to kDefaultSize from the thread's pool, from 256 KB to
 * 1 MB from the thread's reserve, and otherwise, or when these have none to give, from the heap.
 * The destructor finds the source again from from_pool_, the size and the address. Pool and
 * reserve belong to a thread, so a buffer must be destroyed on the thread that made it.
 */
#include "foundation/memory/scratch_memory.h"

#include <atomic>
#include <new>
#include <thread>
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/memory/purgeable.h"
#include "foundation/memory/touch_list.h"

namespace {

constexpr std::align_val_t kAlignment{64};

std::atomic<size_t> scratch_units = 13;
std::atomic<bool> has_begun = false;

uint8_t* AllocateAligned(size_t size) { return static_cast<uint8_t*>(operator new(size, kAlignment, std::nothrow)); }

// The memory of one thread's small buffers, taken and given back as a stack.
class ScratchPool {
 public:
  ~ScratchPool() { operator delete(start_, kAlignment); }

  // Null when there is no room left.
  uint8_t* Take(size_t size) {
    // Rounded up to keep the next buffer aligned: 100 bytes take 128.
    const size_t taken = (size + size_t(kAlignment) - 1) / size_t(kAlignment) * size_t(kAlignment);
    if (!start_) {
      // From here on SetScratchUnits() changes nothing, so the pool's size is settled.
      has_begun = true;
      size_ = GetScratchPoolSize();
      start_ = AllocateAligned(size_);
    }
    if (!start_ || taken > size_ - top_) return nullptr;
    uint8_t* const buffer = start_ + top_;
    top_ += taken;
    return buffer;
  }
  // Frees this buffer and whatever was taken after it, hence the reverse order of destruction.
  void GiveBack(const uint8_t* buffer) { top_ = buffer - start_; }

 private:
  uint8_t* start_ = nullptr;
  size_t size_ = 0;
  size_t top_ = 0;
};

// One block that a thread's larger buffers take in turn. While it is idle, purging and tossing may free it.
class ScratchReserve : public LPurgeable, public CTossable {
 public:
  static constexpr size_t kLeastUse = 256 << 10, kSize = 1 << 20;

  ScratchReserve() { SetList(&GetTouchList(StandardTouchList::kScratch)); }
  ~ScratchReserve() override { Purge(); }

  uint8_t* Take() {  // null while somebody has it
    if (in_use_) return nullptr;
    // The block has the full kSize whatever was asked for, so it fits each size that
    // SuitsReserve() accepts.
    if (!block_) block_ = AllocateAligned(kSize);
    in_use_ = block_ != nullptr;
    SetIdle(false);
    return block_;
  }
  bool GiveBack(const uint8_t* buffer) {
    // A buffer made while the block was lent out came from the heap; false tells the caller to
    // delete it.
    if (buffer != block_) return false;
    in_use_ = false;
    SetIdle(true);
    return true;
  }

  size_t GetPurgeableSize() const override { return block_ ? kSize : 0; }
  void Purge() override {
    operator delete(std::exchange(block_, nullptr), kAlignment);
    SetIdle(false);
  }
  void Toss() override {
    // TossAll() may run on another thread, and block_ has no lock.
    if (std::this_thread::get_id() == owner_) Purge();
  }

 private:
  void SetIdle(bool idle) {
    Relink(idle);
    SetTossable(idle);
  }

  const std::thread::id owner_ = std::this_thread::get_id();
  uint8_t* block_ = nullptr;
  bool in_use_ = false;
};

thread_local ScratchPool pool;

ScratchReserve& GetScratchReserve() {
  thread_local ScratchReserve reserve;
  return reserve;
}

bool SuitsReserve(size_t size) { return size >= ScratchReserve::kLeastUse && size <= ScratchReserve::kSize; }

}  // namespace

StScratchBuffer::StScratchBuffer(size_t size) : size_(size) {
  if (size == 0) return;
  if (size <= kDefaultSize) data_ = pool.Take(size);
  from_pool_ = data_ != nullptr;
  // Can't replace a pool buffer, since kDefaultSize is less than kLeastUse.
  if (SuitsReserve(size)) data_ = GetScratchReserve().Take();
  if (!data_) data_ = AllocateAligned(size);
  if (!data_) throw OutOfScratchMemoryException();
}

StScratchBuffer::~StScratchBuffer() {
  if (from_pool_) {
    pool.GiveBack(data_);
  } else if (!SuitsReserve(size_) || !GetScratchReserve().GiveBack(data_)) {
    // For a buffer of size 0 this deletes null, which does nothing.
    operator delete(data_, kAlignment);
  }
}

void SetScratchUnits(size_t units) {
  if (!has_begun) scratch_units = units;
}

size_t GetScratchPoolSize() { return scratch_units * StScratchBuffer::kDefaultSize; }
