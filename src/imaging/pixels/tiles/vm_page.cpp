/*
 * Keeps the bytes of a page in a shared block and separates the copies only when one is written. A
 * block of exactly one tile's size comes from TileMemory, any other from a VMBlock that stays
 * locked until the destructor. A null VMBlock marks the first kind, so the destructor knows where
 * to return the bytes.
 */
#include "imaging/pixels/tiles/vm_page.h"

#include <cstring>

#include "foundation/exceptions.h"
#include "imaging/pixels/tiles/tile_memory.h"

namespace {

VMBlock RequireBlock(size_t size) {
  const VMBlock block = AllocateVMBlock(size);
  if (!block) NanoTrellis::ThrowBadAlloc();
  return block;
}

}  // namespace

VMPage::Block::Block(size_t size)
    : size(size),
      block(size == TileMemory::kTileBytes ? nullptr : RequireBlock(size)),
      bytes(block ? LockVMBlockForWriting(block) : TileMemory::Take()) {}

VMPage::Block::Block(const Block& other) : Block(other.size) { std::memcpy(bytes, other.bytes, size); }

VMPage::Block::~Block() {
  if (block) {
    UnlockVMBlock(block);
    FreeVMBlock(block);
  } else {
    TileMemory::GiveBack(bytes);
  }
}

VMPage::VMPage(size_t size) : block_(std::in_place, size) {}

uint8_t* VMPage::GetDataForOverwriting() {
  // Write() would copy the old bytes of a shared block; a fresh one spares that.
  if (block_.IsShared()) block_ = SharedHandle<Block>(std::in_place, GetSize());
  return block_.Write().bytes;
}

void VMPage::Read(size_t offset, size_t count, uint8_t* destination) const {
  // Subtracting avoids the overflow that offset + count could have.
  NanoTrellis::Require(offset <= GetSize() && count <= GetSize() - offset);
  if (count != 0) std::memcpy(destination, GetData() + offset, count);
}

void VMPage::Write(size_t offset, size_t count, const uint8_t* source) {
  NanoTrellis::Require(offset <= GetSize() && count <= GetSize() - offset);
  if (count != 0) std::memcpy(GetDataForWriting() + offset, source, count);
}

bool operator==(const VMPage& a, const VMPage& b) {
  if (a.SharesBlockWith(b)) return true;
  return a.GetSize() == b.GetSize() && std::memcmp(a.GetData(), b.GetData(), a.GetSize()) == 0;
}
