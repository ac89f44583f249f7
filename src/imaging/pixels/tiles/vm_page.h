#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/memory/block_allocator.h"
#include "foundation/shared_handle.h"

// Block of memory of a fixed size, the unit in which pixels and long runs of bytes are kept. Copies share the block;
// writing through one of them first gives it a block of its own.
class VMPage {
 public:
  explicit VMPage(size_t size);  // its bytes are not set

  size_t GetSize() const { return block_->size; }
  const uint8_t* GetData() const { return block_->bytes; }
  uint8_t* GetDataForWriting() { return block_.Write().bytes; }
  uint8_t* GetDataForOverwriting();  // for who sets all bytes that matter: nothing is copied

  // Both fail when offset and count reach beyond the page.
  void Read(size_t offset, size_t count, uint8_t* destination) const;
  void Write(size_t offset, size_t count, const uint8_t* source);

  bool SharesBlockWith(const VMPage& other) const { return block_.SharesBodyWith(other.block_); }
  friend bool operator==(const VMPage& a, const VMPage& b);  // by content

 private:
  struct Block {
    explicit Block(size_t size);
    Block(const Block& other);
    ~Block();

    const size_t size;
    const VMBlock block;   // none for a tile, whose memory is kept apart
    uint8_t* const bytes;  // locked as long as the block lives
  };

  SharedHandle<Block> block_;
};
