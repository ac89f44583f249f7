#include "foundation/parallel.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

TEST(ParallelFor, RunsEachPieceOnce) {
  std::vector<int> runs(1000);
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
