/*
 * Two ports over memory: one resizes a shared block as writes need it, the other keeps to a span
 * of fixed length. Both test a range with the same helper before they copy.
 */
#include "foundation/streams/memory_port.h"

#include <algorithm>

#include "foundation/file_exceptions.h"

namespace {

bool IsInside(uint64_t offset, size_t count, size_t length) { return offset <= length && count <= length - offset; }

}  // namespace

void MemBlockPort::SetLength(uint64_t length) { block_->SetSize(length); }

void MemBlockPort::ReadAt(uint64_t offset, std::span<uint8_t> destination) {
  if (!IsInside(offset, destination.size(), block_->GetSize())) throw ReadOffEndException();
  block_->Read(offset, destination);
}

void MemBlockPort::WriteAt(uint64_t offset, std::span<const uint8_t> source) {
  if (!IsInside(offset, source.size(), block_->GetSize())) {
    // Keeps the new size from wrapping around to a small one.
    if (offset > SIZE_MAX - source.size()) NanoTrellis::ThrowBadAlloc();
    block_->SetSize(offset + source.size());
  }
  block_->Write(offset, source);
}

// Setting the length it already has is accepted, so CopyPortContents can fill memory of exactly
// the source's size.
void StaticRamFile::SetLength(uint64_t length) { NanoTrellis::Require(length == bytes_.size()); }

void StaticRamFile::ReadAt(uint64_t offset, std::span<uint8_t> destination) {
  NanoTrellis::Require(IsInside(offset, destination.size(), bytes_.size()));
  std::copy_n(bytes_.begin() + offset, destination.size(), destination.begin());
}

void StaticRamFile::WriteAt(uint64_t offset, std::span<const uint8_t> source) {
  // A port made for reading only has an empty `writable_`, so writing even one byte fails here.
  NanoTrellis::Require(IsInside(offset, source.size(), writable_.size()));
  std::copy(source.begin(), source.end(), writable_.begin() + offset);
}
