#include "imaging/suites/suite_directory.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "foundation/value_restorer.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/block_handle.h"
#include "imaging/suites/core_suite.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/shared_tables.h"
#include "imaging/suites/support_error.h"

namespace {

TEST(SuiteDirectory, AnswersKnownKeysOnly) {
  SetRandomTableCursor(nullptr);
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

TEST(SuiteDirectory, OnlySlotsWithoutAProcedureAreEmpty) {
  const std::map<uint32_t, std::set<size_t>> empty_slots = {
      {FourCC("core"), {}}, {FourCC("memo"), {37, 55}}, {FourCC("disp"), {}}, {FourCC("file"), {}},
      {FourCC("blnd"), {}}, {FourCC("sele"), {44}},     {FourCC("pntg"), {}}, {FourCC("conv"), {}},
      {FourCC("rast"), {}}, {FourCC("rsmp"), {}}};
  for (const auto& [code, expected] : empty_slots) {
    const SuiteTable table = FindSuite(code)->procedures;
    std::set<size_t> empty;
    for (size_t slot = 0; slot < table.size(); ++slot) {
      if (table[slot] == nullptr) empty.insert(slot);
    }
    EXPECT_EQ(empty, expected) << std::hex << code;
  }
  for (const uint32_t code :
       {FourCC("prss"), FourCC("vide"), FourCC("vm  "), FourCC("prnt"), FourCC("curs"), FourCC("strm")}) {
    for (const SuiteProcedure procedure : FindSuite(code)->procedures) EXPECT_EQ(procedure, nullptr);
  }
}

TEST(SuiteDirectory, TakesTablesFromOtherFolders) {
  static const SuiteTable before = FindSuite(FourCC("hilv"))->procedures;
  RegisterSuiteTable(FourCC("hilv"), CoreSuite::Table);
  EXPECT_EQ(FindSuite(FourCC("hilv"))->procedures.data(), CoreSuite::Table().data());
  RegisterSuiteTable(FourCC("hilv"), [] { return before; });
}

TEST(CoreSuite, HooksCallThroughTheTable) {
  static int idle_calls;
  idle_calls = 0;
  const StValueRestorer<SuiteProcedure> idle(CoreSuite::WritableTable()[CoreSuite::kIdleProc], [] { ++idle_calls; });
  CoreSuite::Table()[0]();
  CoreSuite::CheckAbort();
  EXPECT_EQ(idle_calls, 3);

  const StValueRestorer abort(CoreSuite::WritableTable()[CoreSuite::kTestAbort],
                              AsSuiteProcedure(&FixedAnswer<SupportError::kOutOfMemory>));
  EXPECT_THROW(CoreSuite::CheckAbort(), std::bad_alloc);
  EXPECT_THROW(CheckOSError(SupportError::kCancelled), CancelException);
}

TEST(CoreSuite, ReadersStayInsideAReplacedNoiseTable) {
  const uint8_t noise[] = {1, 2, 3, 4};
  SetNoiseTable(noise, 4, 3);
  NoiseReader reader;
  EXPECT_EQ(reader.WordAt(3), 0x0204);
  reader.Advance(6);
  reader.WrapBeyondEnd();
  EXPECT_EQ(reader[0], 4);
  reader.WrapAtEnd();
  EXPECT_EQ(reader[0], 1);
  SetNoiseTable(kNoise.data(), kNoise.size(), kNoiseWrap);
}

TEST(BlockHandle, PointsAtItsBytes) {
  const auto block = AllocateBlock(3);
  std::fill_n(static_cast<uint8_t*>(*block), 3, 0xFF);
  EXPECT_EQ(static_cast<uint8_t*>(*block)[2], 0xFF);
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
