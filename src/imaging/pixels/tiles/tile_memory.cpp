#include "imaging/pixels/tiles/tile_memory.h"

#include <mutex>
#include <new>

#include "platform/memory.h"

namespace {

constexpr size_t kBlockBytes = platform::kLargePage;  // also its alignment: a tile's address tells its block

struct FreeTile {
  FreeTile* next;
};

// Stands in the place of the block's first tile.
struct Block {
  Block* previous;
  Block* next;
  FreeTile* free_tiles;
  size_t used_tiles;
};

std::mutex mutex;
constinit Block* blocks = nullptr;  // those with free tiles

void Link(Block* block) {
  block->previous = nullptr;
  block->next = blocks;
  if (blocks) blocks->previous = block;
  blocks = block;
}

void Unlink(Block* block) {
  (block->previous ? block->previous->next : blocks) = block->next;
  if (block->next) block->next->previous = block->previous;
}

void AddBlock() {
  // Straight from the system: malloc would keep most of it for itself when the pictures are gone.
  auto* const bytes = static_cast<uint8_t*>(platform::AllocateCleared(kBlockBytes));
  if (!bytes) throw std::bad_alloc();
  FreeTile* free_tiles = nullptr;
  for (size_t at = kBlockBytes - TileMemory::kTileBytes; at > 0; at -= TileMemory::kTileBytes)
    free_tiles = new (bytes + at) FreeTile{free_tiles};
  Link(new (bytes) Block{nullptr, nullptr, free_tiles, 0});
}

Block* BlockOf(uint8_t* tile) { return reinterpret_cast<Block*>(uintptr_t(tile) & ~uintptr_t{kBlockBytes - 1}); }

}  // namespace

uint8_t* TileMemory::Take() {
  std::lock_guard lock(mutex);
  if (!blocks) AddBlock();
  Block* const block = blocks;
  FreeTile* const tile = block->free_tiles;
  block->free_tiles = tile->next;
  ++block->used_tiles;
  if (!block->free_tiles) Unlink(block);
  return reinterpret_cast<uint8_t*>(tile);
}

void TileMemory::GiveBack(uint8_t* tile) {
  std::lock_guard lock(mutex);
  Block* const block = BlockOf(tile);
  if (!block->free_tiles) Link(block);
  block->free_tiles = new (tile) FreeTile{block->free_tiles};
  // One empty block stays, for pictures that come and go.
  if (--block->used_tiles > 0 || !(block->previous || block->next)) return;
  Unlink(block);
  platform::FreeCleared(block, kBlockBytes);
}
