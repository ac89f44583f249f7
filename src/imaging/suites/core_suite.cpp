#include "imaging/suites/core_suite.h"

#include <array>

#include "foundation/exceptions.h"
#include "imaging/suites/suite_directory.h"
#include "imaging/suites/support_error.h"

namespace CoreSuite {
namespace {

void DoNothing() {}

template <auto kAnswer>
auto Answer() {
  return kAnswer;
}

std::array<SuiteProcedure, 15> MakeTable() {
  std::array<SuiteProcedure, 15> slots;
  slots.fill(&DoNothing);
  slots[2] = AsSuiteProcedure(&InnerLoopError);
  slots[3] = nullptr;  // the noise can't be replaced
  slots[5] = AsSuiteProcedure(&GetBottleneckProperty);
  slots[9] = AsSuiteProcedure(&Answer<int16_t{0}>);  // no interruption
  slots[10] = AsSuiteProcedure(&ThrowVDSupportError);
  slots[11] = AsSuiteProcedure(&Answer<true>);
  slots[12] = AsSuiteProcedure(&Answer<int32_t{0}>);
  slots[13] = slots[14] = AsSuiteProcedure(&Answer<int32_t{1}>);
  return slots;
}

}  // namespace

void InnerLoopError(int16_t code, int16_t kind) {
  if (kind == 1) {
    NanoTrellis::ThrowOperationFailedText("$$$/VDSupport/Err/InnerLoop/VMError=A fatal VM error occurred.");
  }
  NanoTrellis::ThrowOperationFailed({"$$$/VDSupport/Err/InnerLoop/FatalError=A fatal error of type ^0 occurred.",
                                     NanoTrellis::StringKeyParam(int64_t{code})});
}

SuiteTable Table() {
  static const auto table = MakeTable();
  return table;
}

}  // namespace CoreSuite
