#include "imaging/suites/suite_directory.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/core_suite.h"
#include "imaging/suites/shared_tables.h"

namespace {

TEST(SuiteDirectory, AnswersKnownKeysOnly) {
  uintptr_t value = 7;
  EXPECT_FALSE(GetBottleneckProperty(FourCC("7QIM"), FourCC("core"), &value));
  EXPECT_FALSE(GetBottleneckProperty(FourCC("7QXM"), FourCC("vers"), &value));
  EXPECT_FALSE(GetBottleneckProperty(FourCC("7QXM"), FourCC(" vm "), &value));
  EXPECT_EQ(value, 7);

  EXPECT_TRUE(GetBottleneckProperty(FourCC("7QIM"), FourCC("nsep"), &value));
  EXPECT_EQ(*reinterpret_cast<const uint8_t* const*>(value), kNoise.data());
  EXPECT_TRUE(GetBottleneckProperty(FourCC("7QXM"), FourCC("vm  "), &value));
  EXPECT_EQ(reinterpret_cast<const BottleneckSuiteRecord*>(value)->procedures.size(), 66);
}

TEST(SuiteDirectory, LeadsToTheProcedures) {
  const BottleneckSuiteRecord* blend = FindSuite(FourCC("blnd"));
  ASSERT_NE(blend, nullptr);
  EXPECT_EQ(blend->procedures.size(), 283);
  const auto scale = reinterpret_cast<decltype(&BlendSuite::ScaleByConstant8)>(blend->procedures[1]);
  uint8_t sample = 200;
  scale(&sample, 1, 1, 1, 128);
  EXPECT_EQ(sample, 100);
}

TEST(CoreSuite, NamesTheFailureOfALoop) {
  try {
    CoreSuite::InnerLoopError(-36, 0);
    FAIL();
  } catch (const NanoTrellis::OperationFailedException& failure) {
    EXPECT_EQ(failure.GetMessageKey().GetParam(0).GetNumber(), -36);
  }
}

}  // namespace
