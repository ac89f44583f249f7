/*
 * Checks that blocks of two by two samples reduce to a sum, an average or a table entry, and that
 * small planes repeat into larger ones.
 */
#include "imaging/suites/raster/raster_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

namespace {

using namespace RasterSuite;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

TEST(RasterSuite, ReducesAndRepeatsBlocks) {
  const Bytes covered{1, 1, 0, 0, 1, 0, 0, 0}, plane{10, 20, 255, 255, 30, 255, 255, 255};
  Bytes counts(2), result{7, 7}, repeated(12);
  RastBlockSum(covered.data(), counts.data(), 1, 2, 4, 2, 2, 2);
  EXPECT_THAT(counts, ElementsAre(3, 0));
  // Samples of 255 are left out: (10 + 20 + 30) / 3 = 20. A count of 0 leaves the 7.
  RastMaskedBlockAverage(plane.data(), result.data(), counts.data(), 1, 2, 4, 2, 2, 2, 2);
  EXPECT_THAT(result, ElementsAre(20, 7));
  // The sum 3 lies past the table of three entries and takes the last one, 1.
  RastBlockSumLookup(covered.data(), result.data(), 1, 2, 4, 2, 2, 2, Bytes{2, 9, 1});
  RastReplicate(result.data(), repeated.data(), 1, 2, 2, 6, 3, 2);
  EXPECT_THAT(repeated, ElementsAre(1, 1, 1, 2, 2, 2, 1, 1, 1, 2, 2, 2));
}

}  // namespace
