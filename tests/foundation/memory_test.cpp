/*
 * Tests how memory is given up under pressure. Purgeable objects sit in touch lists ordered by
 * age, from which they are purged by amount or by exact size; scratch reserves wait in such a list
 * while idle. The last test drives the emergency reserve through requests too large to succeed and
 * sees which of them spend it.
 */
#include <gtest/gtest.h>

#include "foundation/memory/block_allocator.h"
#include "foundation/memory/memory_reserve.h"
#include "foundation/memory/purgeable.h"
#include "foundation/memory/scratch_memory.h"
#include "foundation/memory/touch_list.h"

namespace {

struct Cache : LPurgeable {
  Cache(TouchList& list, size_t size) : size(size) {
    SetList(&list);
    LinkAtTail();
  }
  void Purge() override { size = 0; }
  size_t GetPurgeableSize() const override { return size; }

  size_t size;
};

TEST(BlockAllocator, TheFirstOneStaysAndItsBlocksKeepTheirBytes) {
  const VMBlock block = AllocateVMBlock(100);
  LockVMBlockForWriting(block)[99] = 7;
  UnlockVMBlock(block);
  PtrVMBlockAllocator late;
  SetVMBlockAllocator(late);
  EXPECT_NE(&GetVMBlockAllocator(), &late);
  EXPECT_EQ(LockVMBlockForReading(block)[99], 7);
  UnlockVMBlock(block);
  FreeVMBlock(block);
}

TEST(TouchList, PurgesOneThatIsEnoughOrElseTheOldest) {
  // The sizes add up to 220, and linking a again makes the order b, c, a. For 100, b alone is
  // enough and gives 150; for 160 no single one is, so b and then c go, giving 180.
  for (auto [wanted, purged] : {std::pair<size_t, size_t>(100, 150), {160, 180}, {kPurgeEverything, 220}}) {
    TouchList list;
    Cache a(list, 40), b(list, 150), c(list, 30);
    a.LinkAtTail();
    EXPECT_EQ(PurgeTouchList(list, wanted), purged);
    EXPECT_EQ(SumPurgeableSizes(list), 220 - purged);
  }
}

TEST(TouchList, HandsOverABlockOfJustThatSize) {
  struct Giver : Cache {
    using Cache::Cache;
    // The object's own address serves as its handle, so the test can tell which one gave up its
    // block.
    VMBlock DetachHandle() override { return reinterpret_cast<VMBlock>(this); }
  };
  TouchList list;
  Cache keeper(list, 40);
  Giver larger(list, 50), fitting(list, 40);
  // The keeper is older and has the same size, yet the block must come from the one that can hand
  // it over.
  EXPECT_EQ(FindAndPurgeBySize(list, 40), fitting.DetachHandle());
  EXPECT_EQ(FindAndPurgeBySize(list, 45), nullptr);
  ClearTouchList(list);
  EXPECT_FALSE(keeper.IsLinked());
}

TEST(ScratchReserve, IsReusedTossedAndMadeAgain) {
  const TouchList& idle = GetTouchList(StandardTouchList::kScratch);
  for (int round = 0; round < 2; ++round) {
    const uint8_t* const reserve = StScratchBuffer(300'000).data();
    {
      const StScratchBuffer again(500'000), second(300'000);
      // The idle reserve of 1 << 20 bytes holds 500,000 as well. While it is taken, a second
      // buffer must get other memory, and TossAll must leave the reserve in use writable to its
      // last byte.
      EXPECT_EQ(again.data(), reserve);
      EXPECT_NE(second.data(), reserve);
      TossAll();
      again.Bytes().back() = 1;
    }
    EXPECT_EQ(SumPurgeableSizes(idle), 1u << 20);
    EXPECT_THROW(TossAndThrowBadAlloc(), std::bad_alloc);
    EXPECT_EQ(SumPurgeableSizes(idle), 0u);
  }
}

TEST(MemoryReserve, GoesAtTheFirstFailureThatMatters) {
  constexpr size_t kTooMuch = size_t(1) << 60;
  EXPECT_TRUE(HasMemoryToSpare(1));
  EXPECT_FALSE(HasMemoryToSpare(kTooMuch));
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)  // which end the program at such a request
  ASSERT_TRUE(ReserveMemory(1000));
  {
    const StNoReserve protection;
    EXPECT_EQ(AllocateWithReserve(kTooMuch, false), nullptr);
    EXPECT_EQ(ReallocateWithReserve(nullptr, kTooMuch), nullptr);
    EXPECT_EQ(TryAllocate(kTooMuch, true), nullptr);
  }
  // A reserve that cannot be had leaves the old one of 1000 bytes in place; the failures under
  // StNoReserve did not spend it either.
  EXPECT_FALSE(ReserveMemory(kTooMuch));
  EXPECT_EQ(GetReserveSize(), 1000u);
  bool was_told = false;
  SetLowMemoryCallback([&] { was_told = true; });
  EXPECT_EQ(AllocateWithReserve(kTooMuch, true), nullptr);
  SetLowMemoryCallback({});
  EXPECT_TRUE(was_told && IsReserveSpent());
#endif
}

}  // namespace
