#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/shared_handle.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/core/pixels/vm_page.h"

// Bytes that can grow, kept in pages. Copies share the pages; writing to one copy copies only the pages that it
// touches. For data that may be large and that many hold: colour profiles, XMP, sections of files.
class VMBuffer {
 public:
  static constexpr size_t kPageSize = 65536;

  VMBuffer() = default;
  explicit VMBuffer(uint64_t size) { SetSize(size); }
  explicit VMBuffer(std::span<const uint8_t> bytes) : VMBuffer(bytes.size()) { WriteBytes(0, bytes); }

  uint64_t GetSize() const { return body_->size; }
  void SetSize(uint64_t size);  // new bytes are zero

  // Ranges must lie inside the buffer; otherwise an assertion fails.
  void CopyRange(uint64_t offset, std::span<uint8_t> destination) const;
  void WriteBytes(uint64_t offset, std::span<const uint8_t> source);
  std::vector<uint8_t> GetBytes() const;  // all of them

  void WriteToStream(SWriteStream& stream) const;

 private:
  struct Body {
    uint64_t size = 0;
    std::vector<VMPage> pages;  // all of kPageSize bytes but the last, which holds the rest
  };

  template <class Visitor>
  void VisitPages(uint64_t offset, size_t count, const Visitor& visit) const;

  SharedHandle<Body> body_;
};

// A new buffer with the next bytes of a stream; fails before allocating when there are fewer.
VMBuffer ReadVMBufferFromStream(SReadStream& stream, uint64_t length);
