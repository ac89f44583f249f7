/*
 * Tests that parallel loops run each piece once, nested loops included, and pass exceptions from
 * pieces and watchers to the caller. Watchers run on the calling thread, and one that throws stops
 * the remaining pieces. Small jobs stay on the caller's thread.
 */
#include "foundation/parallel.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>
#include <vector>

TEST(ParallelFor, RunsEachPieceOnce) {
  std::vector<int> runs(1000);
  // The three inner pieces of one i raise the same plain int, so the count of 3 relies on them
  // running one after another.
  ParallelFor(1000, [&](int64_t i) { ParallelFor(3, [&](int64_t) { ++runs[size_t(i)]; }); });
  EXPECT_EQ(runs, std::vector<int>(1000, 3));
}

TEST(ParallelFor, PassesAFailureOn) {
  EXPECT_THROW(ParallelFor(100,
                           [](int64_t i) {
                             if (i == 40) throw std::runtime_error("piece");
                           }),
               std::runtime_error);
}

TEST(ParallelFor, AWatcherThatGivesUpEndsThePiecesThatRun) {
  const std::thread::id caller = std::this_thread::get_id();
  std::atomic<int> begun{0};
  const auto endless = [&](int64_t) {
    // Such a piece ends only through EndPieceIfGivenUp; without that way out the loop would never
    // return.
    for (++begun;; std::this_thread::yield()) EndPieceIfGivenUp();
  };
  const auto watch = [&](double) {
    EXPECT_EQ(std::this_thread::get_id(), caller);
    if (begun > 0) throw std::runtime_error("given up");
  };
  EXPECT_THROW(ParallelForWatched(100000, endless, watch), std::runtime_error);
  EXPECT_LT(begun, 100000);
}

// Each of many small slices would else start threads that take far longer than its pixels.
TEST(ParallelFor, FewPixelsAreDoneWhereTheyAre) {
  const std::thread::id caller = std::this_thread::get_id();
  std::vector<double> told;
  const auto work = [&](int64_t) { EXPECT_EQ(std::this_thread::get_id(), caller); };
  ParallelForWatched(
      2, work, [&](double done) { told.push_back(done); }, 100);
  // The watcher hears the share done before each of the two pieces, 0/2 and 1/2, and gets no final
  // 1.
  EXPECT_EQ(told, (std::vector{0.0, 0.5}));
}

TEST(ParallelRows, AWatcherCanGiveUpFewPixelsAndMany) {
  for (const int64_t width : {1, 1 << 20}) {
    std::atomic<int> begun{0};
    const auto row = [&](int64_t) {
      ++begun;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    const auto watch = [&](double done) {
      if (done > 0) throw std::runtime_error("given up");
    };
    EXPECT_THROW(ParallelRows(30000, width, row, watch), std::runtime_error);
    EXPECT_LT(begun, 30000);
  }
}
