#include "platform/memory.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

// A folder like the system's own for groups of processes.
TEST(Memory, IsWhatTheGroupMayStillTake) {
  std::string groups = testing::TempDir() + "groups-XXXXXX";
  ASSERT_NE(mkdtemp(groups.data()), nullptr);
  const auto write = [&](const char* name, const char* text) { std::ofstream(groups + "/" + name) << text; };
  write("memory.current", "900000\n");
  write("memory.stat", "anon 5\nactive_file 30000\ninactive_file 70000\n");
  write("memory.max", "max\n");
  EXPECT_GT(platform::GetAvailableMemory(groups), 1u << 20);
  write("memory.max", "1000000\n");
  EXPECT_EQ(platform::GetAvailableMemory(groups), 200000u);
  write("memory.max", "500000\n");
  EXPECT_EQ(platform::GetAvailableMemory(groups), 0u);
  std::filesystem::remove_all(groups);
}
