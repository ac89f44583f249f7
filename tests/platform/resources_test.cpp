#include "platform/resources.h"

#include <gtest/gtest.h>

#include <string>

namespace {

constexpr uint32_t kText = 0x54455854, kPicture = 0x504E4766;  // 'TEXT', 'PNGf'

std::string Find(uint32_t type, const char* name) {
  const auto bytes = platform::FindResource(type, name);
  return bytes ? std::string(bytes->begin(), bytes->end()) : "nothing";
}

TEST(FindResourceTest, LooksByTypeAndNameWithoutCase) {
  EXPECT_EQ(Find(kText, "Greeting.txt"), "Good morning");
  EXPECT_EQ(Find(kPicture, "TOOLZOOM.PNG"), std::string("\x89PNG\0\n", 6));
  EXPECT_EQ(Find(kPicture, "Greeting.txt"), "nothing");
  EXPECT_EQ(Find(kText, "Greeting"), "nothing");
}

}  // namespace
