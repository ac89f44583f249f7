/*
 * Implements a byte buffer as a list of pages behind a shared handle. SetSize alone changes the
 * number of pages, while reads and writes of ranges go through VisitPages, which splits them at
 * page borders. Loading from a stream checks the length, makes a buffer of that size and fills it
 * piece by piece.
 */
#include "imaging/persistence/vm_buffer.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "foundation/exceptions.h"
#include "foundation/file_exceptions.h"
#include "imaging/pixels/storage/unknown_format.h"

void VMBuffer::SetSize(uint64_t size) {
  // Returning before body_.Write() leaves the body shared when nothing changes.
  if (size == GetSize()) return;
  Body& body = body_.Write();
  const uint64_t kept = std::min(size, body.size);
  const size_t whole_pages = kept / kPageSize;  // stay as they are, and shared
  const size_t rest = kept % kPageSize;         // stays too, in a page of another size
  // Held here because the erase below removes this page from the list. Growing from 100000 to
  // 150000 bytes keeps page 0, copies 34464 bytes into a new full page, zeroes its other 31072,
  // and adds a page of 18928.
  const std::optional<VMPage> old_last = rest ? std::optional(body.pages[whole_pages]) : std::nullopt;

  body.pages.erase(body.pages.begin() + whole_pages, body.pages.end());
  for (uint64_t start = whole_pages * kPageSize; start < size; start += kPageSize) {
    VMPage page(std::min<uint64_t>(kPageSize, size - start));
    // Only the first new page can begin before `kept`, so the old bytes are copied once at most.
    const size_t copied = start < kept ? rest : 0;
    uint8_t* const bytes = page.GetDataForOverwriting();
    if (copied) std::memcpy(bytes, old_last->GetData(), copied);
    std::memset(bytes + copied, 0, page.GetSize() - copied);
    body.pages.push_back(std::move(page));
  }
  body.size = size;
}

// Calls visit(page index, offset in the page, offset in the range, count) for each piece of the range.
template <class Visitor>
void VMBuffer::VisitPages(uint64_t offset, size_t count, const Visitor& visit) const {
  // Comparing with the difference avoids the sum of offset and count, which could overflow.
  NanoTrellis::Require(offset <= GetSize() && count <= GetSize() - offset);
  for (size_t done = 0; done < count;) {
    // A range of 10 bytes at 65530 is visited as 6 bytes at the end of page 0 and 4 at the start
    // of page 1.
    const size_t in_page = (offset + done) % kPageSize;
    const size_t piece = std::min(count - done, kPageSize - in_page);
    visit(size_t((offset + done) / kPageSize), in_page, done, piece);
    done += piece;
  }
}

void VMBuffer::CopyRange(uint64_t offset, std::span<uint8_t> destination) const {
  VisitPages(offset, destination.size(), [&](size_t page, size_t in_page, size_t done, size_t count) {
    body_->pages[page].Read(in_page, count, &destination[done]);
  });
}

void VMBuffer::WriteBytes(uint64_t offset, std::span<const uint8_t> source) {
  VisitPages(offset, source.size(), [&](size_t page, size_t in_page, size_t done, size_t count) {
    // Asking for write access only here means that an empty source doesn't detach the body from
    // its copies.
    body_.Write().pages[page].Write(in_page, count, &source[done]);
  });
}

std::vector<uint8_t> VMBuffer::GetBytes() const {
  std::vector<uint8_t> bytes(GetSize());
  CopyRange(0, bytes);
  return bytes;
}

void VMBuffer::WriteToStream(SWriteStream& stream) const {
  for (const VMPage& page : body_->pages) stream.WriteBytes({page.GetData(), page.GetSize()});
}

void VMBuffer::WriteToStreamPadded(SWriteStream& stream) const {
  WriteToStream(stream);
  stream.WriteZeros(GetSize() % 2);
}

void VMBuffer::ReadFromStream(SReadStream& stream, int64_t length) { *this = ReadVMBufferFromStream(stream, length); }

uint64_t CheckStoredLength(int64_t length) {
  if (length < 0) ThrowBadVandelType();
  return uint64_t(length);
}

VMBuffer ReadVMBufferFromStream(SReadStream& stream, int64_t stored_length, bool skip_pad) {
  const uint64_t length = CheckStoredLength(stored_length);
  if (length > stream.GetRemaining()) throw ReadOffEndException();
  VMBuffer buffer(length);
  // The pages don't form one run of memory, so the bytes pass through a small array.
  uint8_t piece[4096];
  for (uint64_t done = 0; done < length;) {
    const auto bytes = std::span(piece).first(std::min<uint64_t>(sizeof piece, length - done));
    stream.ReadBytes(bytes);
    buffer.WriteBytes(done, bytes);
    done += bytes.size();
  }
  if (skip_pad) stream.Skip(length % 2);
  return buffer;
}
