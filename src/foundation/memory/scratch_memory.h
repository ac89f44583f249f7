#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// Working memory for the length of a block, for loops over pixels: as cheap as a local variable up to kDefaultSize.
// Contents are undefined at first; the address is a multiple of 64. Throws OutOfScratchMemoryException. Buffers of a
// thread must be destroyed in the reverse order of their making, hence no copying or moving, and no `new`.
class StScratchBuffer {
 public:
  static constexpr size_t kDefaultSize = 147456;  // the working tile that callers divide into rows

  StScratchBuffer() : StScratchBuffer(kDefaultSize) {}
  explicit StScratchBuffer(size_t size);
  ~StScratchBuffer();
  StScratchBuffer(const StScratchBuffer&) = delete;
  StScratchBuffer& operator=(const StScratchBuffer&) = delete;
  static void* operator new(size_t) = delete;

  uint8_t* data() const { return data_; }
  size_t size() const { return size_; }
  std::span<uint8_t> Bytes() const { return {data_, size_}; }

  // The buffer as samples of another plain type.
  template <class T>
  std::span<T> As() const {
    return {reinterpret_cast<T*>(data_), size_ / sizeof(T)};
  }

 private:
  uint8_t* data_ = nullptr;
  size_t size_ = 0;
  bool from_pool_ = false;
};

// Each thread's pool holds so many buffers of the default size. It can be set only before the first buffer is made.
void SetScratchUnits(size_t units);
size_t GetScratchPoolSize();
