#pragma once

#include <cstddef>
#include <cstdint>

using VMBlock = struct OpaqueVMBlock*;

// Hands out blocks whose bytes may be touched only while they are locked. Called from any thread.
class VMBlockAllocator {
 public:
  virtual ~VMBlockAllocator() = default;

  virtual VMBlock Allocate(size_t size) = 0;  // null when there is no memory
  virtual void Free(VMBlock block) = 0;
  virtual uint8_t* LockForWriting(VMBlock block) = 0;
  virtual const uint8_t* LockForReading(VMBlock block) = 0;
  virtual void Unlock(VMBlock block) = 0;
};

// Blocks of the heap, which never move.
class PtrVMBlockAllocator : public VMBlockAllocator {
 public:
  VMBlock Allocate(size_t size) override;
  void Free(VMBlock block) override;
  uint8_t* LockForWriting(VMBlock block) override { return reinterpret_cast<uint8_t*>(block); }
  const uint8_t* LockForReading(VMBlock block) override { return LockForWriting(block); }
  void Unlock(VMBlock) override {}
};

// The first allocator stays, since its blocks must go back to it: the heap's, unless another was set before any use.
// It must live as long as the program.
void SetVMBlockAllocator(VMBlockAllocator& allocator);
VMBlockAllocator& GetVMBlockAllocator();

inline VMBlock AllocateVMBlock(size_t size) { return GetVMBlockAllocator().Allocate(size); }
inline void FreeVMBlock(VMBlock block) { GetVMBlockAllocator().Free(block); }
inline uint8_t* LockVMBlockForWriting(VMBlock block) { return GetVMBlockAllocator().LockForWriting(block); }
inline const uint8_t* LockVMBlockForReading(VMBlock block) { return GetVMBlockAllocator().LockForReading(block); }
inline void UnlockVMBlock(VMBlock block) { GetVMBlockAllocator().Unlock(block); }
