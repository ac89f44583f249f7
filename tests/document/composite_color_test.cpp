#include "document/composite_color.h"

#include <gtest/gtest.h>

TEST(CompositeColorSample, IsReadBackAndNothingElseIs) {
  PropertyScope scope("Test");
  const CompositeColorSample orange{true, NativeQuad::FromNumber(0x80FF9900)};
  orange.Store(scope);
  EXPECT_EQ(CompositeColorSample::Load(scope), orange);
  for (const Value& other : {Value(), Value(1), Value(ByteArray(std::vector<uint8_t>{1, 2, 3}))}) {
    scope.SetValue("CompositeColor", other);
    EXPECT_FALSE(CompositeColorSample::Load(scope).valid);
  }
}
