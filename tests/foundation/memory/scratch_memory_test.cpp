/*
 * Tests that nested scratch buffers lie one after another in a pool, that their space is used
 * again once they are gone, and that buffers beyond the pool's room still work. The pool's size is
 * settled by the first buffer, so that case runs in a separate process.
 */
#include "foundation/memory/scratch_memory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <thread>

#include "foundation/exceptions.h"

namespace {

TEST(StScratchBufferTest, NestsAndGivesItsMemoryBack) {
  const uint8_t* inner_data = nullptr;
  StScratchBuffer outer(100000);
  for (int i = 0; i < 100; ++i) {  // more than the pool could hold at once
    StScratchBuffer inner(17), large(StScratchBuffer::kDefaultSize + 1), whole;
    EXPECT_GE(inner.data(), outer.data() + outer.size());
    EXPECT_GE(whole.data(), inner.data() + inner.size());
    EXPECT_EQ(uintptr_t(whole.data()) % 64, 0u);
    // The first round notes the address; later rounds must get the same one, which they would not
    // if destruction kept the space.
    if (!inner_data) inner_data = inner.data();
    EXPECT_EQ(inner.data(), inner_data);
    std::ranges::fill(large.Bytes(), uint8_t(1));
  }
}

TEST(StScratchBufferTest, GoesOnWhenThePoolIsFull) {
  const std::function<void(int)> nest = [&](int depth) {
    StScratchBuffer buffer;
    std::ranges::fill(buffer.Bytes(), uint8_t(depth));
    if (depth > 0) nest(depth - 1);
    // Checked after the deeper levels have written their own depth, so any overlap would show
    // here.
    EXPECT_TRUE(std::ranges::all_of(buffer.Bytes(), [&](uint8_t byte) { return byte == depth; }));
  };
  nest(30);
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)  // which end the program at such a size
TEST(StScratchBufferTest, AnImpossibleSizeFailsAndDoesNoHarm) {
  EXPECT_THROW(StScratchBuffer(SIZE_MAX / 2), OutOfScratchMemoryException);
  StScratchBuffer buffer;
  EXPECT_NE(buffer.data(), nullptr);
}
#endif

// In a process of its own, since only the first buffer is early enough.
TEST(StScratchBufferDeathTest, ThePoolsSizeIsSetBeforeItsFirstBuffer) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto check = [] {
    SetScratchUnits(2);
    const StScratchBuffer first, second, third;
    SetScratchUnits(5);
    // With room for two units the second buffer follows the first directly and the third must lie
    // elsewhere; the later call with 5 changes nothing.
    const bool holds_two =
        second.data() == first.data() + first.size() && third.data() != second.data() + second.size();
    return holds_two && GetScratchPoolSize() == 2 * StScratchBuffer::kDefaultSize;
  };
  EXPECT_EXIT(exit(check() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(StScratchBufferTest, ThreadsDoNotShareMemory) {
  StScratchBuffer here;
  std::thread([&] {
    StScratchBuffer there;
    EXPECT_NE(there.data(), here.data());
  }).join();
}

}  // namespace
