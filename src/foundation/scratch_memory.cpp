/*
 * Hands out aligned temporary buffers. Small ones come from a pool that each thread has for
 * itself, larger ones and those that find the pool full from the heap; the destructor returns each
 * to its source.
 */
#include "foundation/scratch_memory.h"

#include <memory>
#include <new>

#include "foundation/exceptions.h"

namespace {

constexpr std::align_val_t kAlignment{64};
constexpr size_t kPoolSize = 13 * StScratchBuffer::kDefaultSize;

uint8_t* AllocateAligned(size_t size) { return static_cast<uint8_t*>(operator new(size, kAlignment, std::nothrow)); }

// The memory of one thread's small buffers, taken and given back as a stack.
class ScratchPool {
 public:
  ~ScratchPool() { operator delete(start_, kAlignment); }

  // Null when there is no room left.
  uint8_t* Take(size_t size) {
    // Whole multiples of 64 keep the next buffer aligned: 100 bytes take 128.
    const size_t taken = (size + size_t(kAlignment) - 1) / size_t(kAlignment) * size_t(kAlignment);
    if (taken > kPoolSize - top_) return nullptr;
    // The pool is allocated at the first request.
    if (!start_ && !(start_ = AllocateAligned(kPoolSize))) return nullptr;
    uint8_t* const buffer = start_ + top_;
    top_ += taken;
    return buffer;
  }
  // Frees everything from this buffer upwards, so buffers must be destroyed in reverse order and
  // on the thread that made them.
  void GiveBack(const uint8_t* buffer) { top_ = buffer - start_; }

 private:
  uint8_t* start_ = nullptr;
  size_t top_ = 0;
};

thread_local ScratchPool pool;

}  // namespace

StScratchBuffer::StScratchBuffer(size_t size) : size_(size) {
  if (size == 0) return;
  if (size <= kDefaultSize) data_ = pool.Take(size);
  from_pool_ = data_ != nullptr;
  if (!from_pool_) data_ = AllocateAligned(size);
  if (!data_) throw OutOfScratchMemoryException();
}

StScratchBuffer::~StScratchBuffer() {
  if (from_pool_) {
    pool.GiveBack(data_);
  } else {
    operator delete(data_, kAlignment);
  }
}
