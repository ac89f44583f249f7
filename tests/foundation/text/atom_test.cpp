/*
 * Checks that equal texts give equal atoms even after a thousand others were made, that case
 * matters, and that a null text has id 0.
 */
#include "foundation/text/atom.h"

#include <gtest/gtest.h>

#include <vector>

TEST(Atom, StaysTheSame) {
  Atom layer("Layer");
  EXPECT_NE(layer, Atom("layer"));
  EXPECT_EQ(Atom(nullptr).GetId(), 0u);
  std::vector<Atom> others;
  for (int i = 0; i < 1000; ++i) others.push_back(Atom("other " + std::to_string(i)));
  for (int i = 0; i < 1000; ++i) EXPECT_EQ(Atom("other " + std::to_string(i)), others[i]);
  EXPECT_EQ(Atom("Layer"), layer);
  EXPECT_EQ(layer.GetText(), "Layer");
  EXPECT_LT(layer, others[0]);
}
