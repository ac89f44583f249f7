/*
 * Checks that one TossAll reaches each unprotected object exactly once, even when handlers throw
 * and call TossAll from inside, while an object held by StKeepMemory is passed over.
 */
#include "foundation/memory/purgeable.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

struct Cache : CTossable {
  void Toss() override {
    ++tossed;
    TossAll();  // must not come round again
    throw std::runtime_error("can't");
  }
  int tossed = 0;
};

TEST(TossAllTest, CallsThoseThatAllowItWhateverTheOthersDo) {
  Cache first, kept, last;
  for (Cache* cache : {&first, &kept, &last}) cache->SetTossable(true);
  StKeepMemory keep(kept);
  TossAll();
  EXPECT_EQ(first.tossed, 1);
  EXPECT_EQ(kept.tossed, 0);
  EXPECT_EQ(last.tossed, 1);
}

}  // namespace
