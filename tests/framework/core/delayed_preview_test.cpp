/*
 * Runs a delayed preview on a clock held in a global, so that the time of firing is exact and
 * nothing really sleeps.
 */
#include "framework/core/delayed_preview.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

int64_t now_in_milliseconds = 0;

struct Preview : DelayedPreview {
  Preview() : DelayedPreview([] { return now_in_milliseconds * 1'000'000; }) { now_in_milliseconds = 0; }
  void Fire() override { fired_at.push_back(now_in_milliseconds); }

  std::vector<int64_t> fired_at;
};

void Wait(int milliseconds) {
  for (; milliseconds > 0; milliseconds -= 100) {
    now_in_milliseconds += 100;
    PumpRepeaters();
  }
}

TEST(DelayedPreview, FiresOnceAfterTheLastRequestUnlessCancelled) {
  Preview preview;
  for (int request = 0; request < 3; ++request) {
    preview.Schedule(1000);
    Wait(300);
  }
  Wait(3000);
  preview.Schedule(1000);
  preview.Cancel();
  Wait(3000);
  // The requests fall at 0, 300 and 600 ms, and the last one counts: 600 + 1000 = 1600.
  EXPECT_EQ(preview.fired_at, std::vector<int64_t>{1600});
}

}  // namespace
