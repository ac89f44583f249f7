/*
 * Checks that writing through a handle keeps the body's address while it has one owner, and gives
 * the writer its own copy once it is shared.
 */
#include "foundation/shared_handle.h"

#include <gtest/gtest.h>

#include <string>

TEST(SharedHandle, CopiesTheBodyOnlyWhenItIsShared) {
  SharedHandle<std::string> first(std::in_place, "one");
  const std::string* body = &first.Read();
  first.Write() += "!";
  EXPECT_EQ(&first.Read(), body);

  SharedHandle<std::string> second = first;
  EXPECT_TRUE(second.SharesBodyWith(first));
  second.Write() = "two";
  EXPECT_EQ(*first, "one!");
  EXPECT_EQ(*second, "two");
  EXPECT_FALSE(first.IsShared());
}
