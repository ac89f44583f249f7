#include "platform/memory.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

// A folder like the system's own for groups of processes.
TEST(Memory, IsWhatTheGroupMayStillTake) {
  std::string groups = testing::TempDir() + "groups-XXXXXX";
  ASSERT_NE(mkdtemp(groups.data()), nullptr);
  const auto write = [&](const char* name, const char* text) { std::ofstream(groups + "/" + name) << text; };
  write("memory.stat", "anon 5\nactive_anon 300000\ninactive_anon 500000\nactive_file 900000\n");
  write("memory.swap.max", "0\n");
  write("memory.max", "max\n");
  EXPECT_GT(platform::GetAvailableMemory(groups), 1u << 20);
  write("memory.max", "1000000\n");
  EXPECT_EQ(platform::GetAvailableMemory(groups), 200000u);
  write("memory.max", "500000\n");
  EXPECT_EQ(platform::GetAvailableMemory(groups), 0u);
  // As older systems tell it to a container.
  std::filesystem::create_directory(groups + "/memory");
  write("memory.max", "max\n");
  write("memory/memory.stat", "active_anon 5\ntotal_inactive_anon 500000\ntotal_active_anon 300000\n");
  write("memory/memory.limit_in_bytes", "1000000\n");
  write("memory/memory.memsw.limit_in_bytes", "1000000\n");
  EXPECT_EQ(platform::GetAvailableMemory(groups), 200000u);
  std::filesystem::remove_all(groups);
}

// The system would give the second block, too, and end this program for using it.
TEST(Memory, IsRefusedWhenTheComputerLacksIt) {
  platform::ClearedAllocator<char> allocator;
  const size_t most = platform::GetAvailableMemory() / 3 * 2;
  char* const block = allocator.allocate(most);
  EXPECT_THROW(allocator.allocate(most), std::bad_alloc);
  platform::DisregardUntouchedMemory();
  EXPECT_NO_THROW(platform::RequireMemory(most));
  allocator.deallocate(block, most);
  EXPECT_NO_THROW(platform::RequireMemory(most));
}
