#pragma once

#include <memory>

#include "foundation/streams/file_port.h"

namespace Trellis {

// Shows a file of one-byte characters as one of 16-bit units, least significant byte first. Writing has no effect.
class UnicodeReadPort : public FilePort {
 public:
  enum class Widening { kToHighHalf, kSameValue };

  UnicodeReadPort(std::unique_ptr<FilePort> inner, Widening widening) : inner_(std::move(inner)), widening_(widening) {}

  uint64_t GetLength() const override { return 2 * inner_->GetLength(); }
  void ReadAt(uint64_t offset, std::span<uint8_t> destination) override;  // whole units only
  void SetLength(uint64_t) override {}
  void WriteAt(uint64_t, std::span<const uint8_t>) override {}

 private:
  std::unique_ptr<FilePort> inner_;
  Widening widening_;
};

}  // namespace Trellis
