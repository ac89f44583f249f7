/*
 * Holds Rotate to exact entries at quarter turns, where a sine taken in radians leaves tiny
 * residues.
 */
#include "imaging/geometry/float_matrix.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(FloatMatrix, QuarterTurnsAreExact) {
  EXPECT_EQ(FloatMatrix::Rotate(270), (FloatMatrix{0, -1, 1, 0}));
  EXPECT_EQ(FloatMatrix::Rotate(-180), FloatMatrix::Scale(-1, -1));
  EXPECT_NEAR(FloatMatrix::Rotate(45).MapY(1, 1), std::sqrt(2), 1e-12);
}
