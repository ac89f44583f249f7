#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/shared_handle.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/pixels/tiles/vm_page.h"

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
  void Clear() { SetSize(0); }

  // Ranges must lie inside the buffer; otherwise an assertion fails.
  void CopyRange(uint64_t offset, std::span<uint8_t> destination) const;
  void WriteBytes(uint64_t offset, std::span<const uint8_t> source);
  std::vector<uint8_t> GetBytes() const;  // all of them

  void WriteToStream(SWriteStream& stream) const;
  void WriteToStreamPadded(SWriteStream& stream) const;      // filled up to an even number of bytes
  void ReadFromStream(SReadStream& stream, int64_t length);  // as ReadVMBufferFromStream; a failure changes nothing

 private:
  struct Body {
    uint64_t size = 0;
    std::vector<VMPage> pages;  // all of kPageSize bytes but the last, which holds the rest
  };

  template <class Visitor>
  void VisitPages(uint64_t offset, size_t count, const Visitor& visit) const;

  SharedHandle<Body> body_;
};

// A new buffer with the next bytes of a stream; fails before allocating when there are fewer. With `skip_pad` the byte
// behind an odd length is passed over.
VMBuffer ReadVMBufferFromStream(SReadStream& stream, int64_t length, bool skip_pad = false);

// A length as a file states it; a negative one fails.
uint64_t CheckStoredLength(int64_t length);
