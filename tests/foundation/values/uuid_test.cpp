/*
 * Reads and writes the text form of UUIDs and makes new ones from names and from time.
 */
#include "foundation/values/uuid.h"

#include <gtest/gtest.h>

#include "foundation/values/uuid_generator.h"

TEST(UUID, HasATextForm) {
  const char* text = "6ba7b810-9dad-11d1-80b4-00c04fd430c8";
  UUID id = UUIDFromString("6BA7B810-9DAD-11D1-80B4-00C04FD430C8 and more");
  EXPECT_EQ(id.time_low, 0x6ba7b810u);
  EXPECT_EQ(UUIDToString(id), text);
  // Short groups are filled from the left, but the last two are read in pairs of digits: "80b"
  // gives the bytes 80 and 0b.
  EXPECT_EQ(UUIDToString(UUIDFromString("a-b-c-80b-00c04fd430c")), "0000000a-000b-000c-800b-00c04fd4300c");
  for (const char* bad :
       {"", "6ba7b810", "6ba7b810-9dad-11d1-80b4-00c04fd430xx", "6ba7b810x9dad-11d1-80b4-00c04fd430c8"}) {
    EXPECT_TRUE(UUIDFromString(bad).IsNil()) << bad;
  }
}

TEST(UUID, IsMadeFromNames) {
  UUID dns = UUIDFromString("6ba7b810-9dad-11d1-80b4-00c04fd430c8");
  // Python: uuid.uuid3(uuid.NAMESPACE_DNS, "python.org")
  EXPECT_EQ(UUIDToString(NewNameBasedUuid(dns, "python.org")), "6fa459ea-ee8a-3ca4-894e-db77e160355e");
}

TEST(UUID, IsMadeFromTime) {
  UUID first = NewTimeBasedUuid(), second = NewTimeBasedUuid();
  EXPECT_NE(first, second);
  EXPECT_EQ(first.time_high_and_version >> 12, 1);
  EXPECT_EQ(first.clock_and_node[0] >> 6, 2);
  // Clock and node are the same in both, so it is the time that tells them apart.
  EXPECT_EQ(first.clock_and_node, second.clock_and_node);
}
