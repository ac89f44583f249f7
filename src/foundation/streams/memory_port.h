#pragma once

#include <concepts>
#include "foundation/streams/file_port.h"
#include "foundation/streams/mem_block.h"

// Port on a shared block, which grows with what is written.
class MemBlockPort : public FilePort {
 public:
  MemBlockPort() : block_(NewMemBlock()) {}
  explicit MemBlockPort(MemBlockRef block) : block_(std::move(block)) {}

  const MemBlockRef& GetBlock() const { return block_; }

  uint64_t GetLength() const override { return block_->GetSize(); }
  void SetLength(uint64_t length) override;
  void ReadAt(uint64_t offset, std::span<uint8_t> destination) override;
  void WriteAt(uint64_t offset, std::span<const uint8_t> source) override;

 private:
  MemBlockRef block_;
};

// Port on the caller's memory, whose length is fixed: changing it, or writing past the end, fails an assertion.
// The memory must outlive the port.
class StaticRamFile : public FilePort {
 public:
  explicit StaticRamFile(std::span<uint8_t> bytes) : bytes_(bytes), writable_(bytes) {}
  template <std::same_as<std::span<const uint8_t>> Constant>  // so that what can be written to takes the form above
  explicit StaticRamFile(Constant bytes) : bytes_(bytes) {}   // for reading only

  uint64_t GetLength() const override { return bytes_.size(); }
  void SetLength(uint64_t length) override;
  void ReadAt(uint64_t offset, std::span<uint8_t> destination) override;
  void WriteAt(uint64_t offset, std::span<const uint8_t> source) override;
  uint64_t GetFreeSpace() const override { return 0; }

 private:
  std::span<const uint8_t> bytes_;
  std::span<uint8_t> writable_;
};
