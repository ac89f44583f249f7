// Rectangles of rows in one piece of memory, through which transforms and filters take a plane band by band.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>

#include "imaging/pixels/areas/area_transfer.h"
#include "imaging/pixels/tiles/vm_page.h"

// Holds a buffer's lock for a block.
template <class Buffer>
class StBufferLock {
 public:
  explicit StBufferLock(Buffer& buffer) : buffer_(buffer) { buffer_.LockData(); }
  StBufferLock(const StBufferLock&) = delete;
  ~StBufferLock() { buffer_.UnlockData(); }

 private:
  Buffer& buffer_;
};

// Bytes in a page of its own, which have an address only while it is locked; or in the caller's memory.
class TVMBuffer {
 public:
  using Lock = StBufferLock<TVMBuffer>;

  static std::shared_ptr<TVMBuffer> Create(size_t size);
  static std::shared_ptr<TVMBuffer> Create(void* memory, size_t size);  // without memory, a page of whole words

  size_t GetSize() const { return size_; }
  uint8_t* GetData() const { return data_; }

  void LockData();  // locks are counted
  void UnlockData();
  void Fill(uint8_t value);

 private:
  std::optional<VMPage> page_;
  uint32_t lock_count_ = 0;
  uint8_t* data_ = nullptr;
  size_t size_ = 0;
};

class TAreaBuffer;
using AreaBufferRef = std::shared_ptr<TAreaBuffer>;

class TAreaBuffer {
 public:
  using Lock = StBufferLock<TAreaBuffer>;

  // Row bytes of 0 ask for rows without gaps, no memory for a page. The depth is as in `AreaView`.
  TAreaBuffer(const VRect& bounds, ptrdiff_t row_bytes, int depth, void* memory = nullptr);
  static AreaBufferRef Create(const VRect& bounds, ptrdiff_t row_bytes, int depth, void* memory = nullptr) {
    return std::make_shared<TAreaBuffer>(bounds, row_bytes, depth, memory);
  }

  const VRect& GetBounds() const { return layout_.bounds; }
  ptrdiff_t GetRowBytes() const { return layout_.row_bytes; }
  int GetDepth() const { return layout_.depth; }
  TVMBuffer& GetBuffer() const { return *buffer_; }

  void SetBounds(const VRect& bounds) { layout_.bounds = bounds; }  // for the next band, which must not be larger
  void SetEdgeMode(AreaEdge edge) { edge_ = edge; }                 // for `ReadPlane`; at first the margins are left

  void LockData() { buffer_->LockData(); }
  void UnlockData() { buffer_->UnlockData(); }
  void Fill(uint8_t value) { buffer_->Fill(value); }

  // These need the buffer to be locked.
  AreaView GetView(ptrdiff_t byte_offset = 0) const;
  uint8_t* PixelAddress(int32_t v, int32_t h, int32_t multiplier = 1) const {
    return GetView().PixelAddress(v, h, multiplier);
  }
  int32_t BitOffset(int32_t h) const { return layout_.BitOffset(h); }

  // These copy over the buffer's bounds, with progress. The offset picks one plane of interleaved pixels.
  void ReadPlane(const PixelPlane& plane, const AreaLayout& layout = {}, ptrdiff_t byte_offset = 0);
  void WritePlane(PixelPlane& plane, const AreaLayout& layout = {}, ptrdiff_t byte_offset = 0);

 private:
  AreaView layout_;  // without an address
  AreaEdge edge_ = kLeaveEdge;
  std::shared_ptr<TVMBuffer> buffer_;
};
