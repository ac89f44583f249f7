#pragma once

#include "foundation/streams/file_port.h"
#include "imaging/persistence/vm_buffer.h"

// Lets streams read and write a buffer, which must outlive the port.
class VMBufferPort : public FilePort {
 public:
  explicit VMBufferPort(VMBuffer& buffer) : buffer_(buffer) {}

  uint64_t GetLength() const override { return buffer_.GetSize(); }
  void SetLength(uint64_t length) override { buffer_.SetSize(length); }
  void ReadAt(uint64_t offset, std::span<uint8_t> destination) override;
  void WriteAt(uint64_t offset, std::span<const uint8_t> source) override;

 private:
  VMBuffer& buffer_;
};
