#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

// Somebody else's memory that a block can be laid over. Its pointers are good while it is locked.
class MemBlockStorage {
 public:
  virtual ~MemBlockStorage() = default;

  virtual void Lock() = 0;
  virtual void Unlock() = 0;
  virtual size_t GetSize() const = 0;
  virtual void SetSize(size_t size) = 0;
  virtual const uint8_t* GetReadPointer() const = 0;
  virtual uint8_t* GetWritePointer() = 0;
};

// A run of bytes that can grow and that several owners share: encoded images, records, profiles.
// A span taken from a block is good until the block's next change of size. A range that isn't inside the block fails an
// assertion.
class MemBlock {
 public:
  MemBlock() = default;
  explicit MemBlock(size_t size) : bytes_(size) {}
  explicit MemBlock(std::vector<uint8_t> bytes) : bytes_(std::move(bytes)) {}
  explicit MemBlock(std::unique_ptr<MemBlockStorage> storage) : storage_(std::move(storage)) {}
  MemBlock(const MemBlock& other);  // on the heap, wherever the other's bytes are
  MemBlock& operator=(const MemBlock&) = delete;

  size_t GetSize() const { return storage_ ? storage_->GetSize() : bytes_.size(); }
  void SetSize(size_t size) { storage_ ? storage_->SetSize(size) : bytes_.resize(size); }  // new heap bytes are zero

  // A block over a storage must be locked for these two; one on the heap needs no lock.
  std::span<const uint8_t> GetBytes() const { return storage_ ? GetStoredBytes() : bytes_; }
  std::span<uint8_t> GetWritableBytes() { return storage_ ? GetWritableStoredBytes() : bytes_; }
  void Lock() const;  // locks nest
  void Unlock() const;

  void Read(size_t offset, std::span<uint8_t> destination) const;
  void Write(size_t offset, std::span<const uint8_t> source);
  void Insert(std::span<const uint8_t> source, size_t offset);  // `source` lies outside the block
  void InsertFrom(const MemBlock& other, size_t other_offset, size_t count, size_t offset);  // also from itself
  void Remove(size_t offset, size_t count);

 private:
  std::span<const uint8_t> GetStoredBytes() const;
  std::span<uint8_t> GetWritableStoredBytes();
  void RequireRange(size_t offset, size_t count) const;

  std::vector<uint8_t> bytes_;
  std::unique_ptr<MemBlockStorage> storage_;
  mutable int lock_count_ = 0;
};

// Keeps a block locked for the length of a scope; the block must live as long.
class StMemBlockReadLock {
 public:
  explicit StMemBlockReadLock(const MemBlock& block) : block_(block) { block.Lock(); }
  ~StMemBlockReadLock() { block_.Unlock(); }
  StMemBlockReadLock(const StMemBlockReadLock&) = delete;
  StMemBlockReadLock& operator=(const StMemBlockReadLock&) = delete;

  std::span<const uint8_t> GetBytes() const { return block_.GetBytes(); }

 private:
  const MemBlock& block_;
};

class StMemBlockWriteLock : public StMemBlockReadLock {
 public:
  explicit StMemBlockWriteLock(MemBlock& block) : StMemBlockReadLock(block), block_(block) {}

  std::span<uint8_t> GetWritableBytes() const { return block_.GetWritableBytes(); }

 private:
  MemBlock& block_;
};

// Owners see each other's changes; a null reference stands for "no block".
using MemBlockRef = std::shared_ptr<MemBlock>;

inline MemBlockRef NewMemBlock(size_t size = 0) { return std::make_shared<MemBlock>(size); }

inline MemBlockRef NewMemBlockFromBytes(std::span<const uint8_t> bytes) {
  return std::make_shared<MemBlock>(std::vector<uint8_t>(bytes.begin(), bytes.end()));
}

// Gives the reference a block of its own with the same bytes.
inline void MakeCopy(MemBlockRef& block) { block = std::make_shared<MemBlock>(*block); }
