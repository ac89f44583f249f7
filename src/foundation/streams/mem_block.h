#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

// A run of bytes that can grow and that several owners share: encoded images, records, profiles.
// A span taken from a block is good until the block's next change of size.
class MemBlock {
 public:
  MemBlock() = default;
  explicit MemBlock(size_t size) : bytes_(size) {}
  explicit MemBlock(std::vector<uint8_t> bytes) : bytes_(std::move(bytes)) {}

  size_t GetSize() const { return bytes_.size(); }
  void SetSize(size_t size) { bytes_.resize(size); }  // new bytes are zero

  std::span<const uint8_t> GetBytes() const { return bytes_; }
  std::span<uint8_t> GetWritableBytes() { return bytes_; }

 private:
  std::vector<uint8_t> bytes_;
};

// Owners see each other's changes; a null reference stands for "no block".
using MemBlockRef = std::shared_ptr<MemBlock>;

inline MemBlockRef NewMemBlock(size_t size = 0) { return std::make_shared<MemBlock>(size); }

inline MemBlockRef NewMemBlockFromBytes(std::span<const uint8_t> bytes) {
  return std::make_shared<MemBlock>(std::vector<uint8_t>(bytes.begin(), bytes.end()));
}
