/*
 * Checks that a root timer prints the long phases within it, indented by depth.
 */
#include "foundation/perf_timer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>
#include <thread>

namespace {

TEST(PerfTimerTest, ReportsLongPhasesWhereTheyHappened) {
  const auto work = [](const char* name, int milliseconds) {
    PerfTimer phase(name);
    PerfTimer inner("inner");
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
  };
  std::ostringstream report;
  work("outside", 3);
  {
    PerfTimer root("root", PerfTimer::kRoot);
    work("short", 0);
    work("long", 3);
    root.Print(report);
  }
  // "outside" ended before the root began and "short" took too little time, so neither appears;
  // the "inner" within "long" lasts as long as its parent and is listed below it.
  EXPECT_THAT(report.str(), testing::MatchesRegex("\nTime:    0\\.0.. seconds, root\n"
                                                  "  Time:    0\\.0.. seconds, long\n"
                                                  "    Time:    0\\.0.. seconds, inner\n"));
}

}  // namespace
