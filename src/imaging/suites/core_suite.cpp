/*
 * Builds the suite's table of 15 procedures and the hooks for interruptions, which reach one
 * another through its slots. CheckAbort asks one slot for a code and hands any but 0 to another,
 * which throws if a check is due. With the table as built the code is 0, so nothing is raised
 * until a slot is replaced.
 */
#include "imaging/suites/core_suite.h"

#include <array>

#include "foundation/exceptions.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/suite_directory.h"
#include "imaging/suites/support_error.h"

namespace CoreSuite {
namespace {

std::array<SuiteProcedure, 15> MakeTable() {
  std::array<SuiteProcedure, 15> slots;
  // Slots without a procedure of their own can still be called, as LoopHook does with slot 4.
  slots.fill(&DoNothingProcedure);
  slots[0] = AsSuiteProcedure(&LoopHook);
  slots[1] = AsSuiteProcedure(&LoopHookIfDue);
  slots[2] = AsSuiteProcedure(&InnerLoopError);
  slots[3] = AsSuiteProcedure(&SetNoiseTable);
  slots[5] = AsSuiteProcedure(&GetBottleneckProperty);
  slots[8] = AsSuiteProcedure(&CheckAbort);
  slots[kTestAbort] = AsSuiteProcedure(&TestAbort);
  slots[kRaiseSuiteError] = AsSuiteProcedure(&RaiseSuiteError);
  slots[kIsCheckDue] = AsSuiteProcedure(&FixedAnswer<true>);
  slots[12] = AsSuiteProcedure(&FixedAnswer<int32_t{0}>);
  slots[13] = slots[14] = AsSuiteProcedure(&FixedAnswer<int32_t{1}>);
  return slots;
}

template <class Result, class... Argument>
Result Call(Slot slot, Argument... arguments) {
  // The cast is unchecked, so the result and argument types must match the procedure's exactly.
  // CheckAbort therefore widens its code to int32_t before passing it on.
  return reinterpret_cast<Result (*)(Argument...)>(Table()[slot])(arguments...);
}

}  // namespace

void LoopHook() { Call<void>(kIdleProc); }

void LoopHookIfDue() {
  if (!Call<bool>(kIsCheckDue)) return;
  LoopHook();
  LoopHook();
}

int16_t TestAbort() {
  if (Call<bool>(kIsCheckDue)) LoopHookIfDue();
  return 0;
}

void CheckAbort() {
  if (const int32_t code = Call<int16_t>(kTestAbort); code != 0) Call<void>(kRaiseSuiteError, code);
}

void RaiseSuiteError(int32_t code) {
  if (Call<bool>(kIsCheckDue)) ThrowVDSupportError(int16_t(code));
}

void InnerLoopError(int16_t code, int16_t kind) {
  if (kind == 1) {
    NanoTrellis::ThrowOperationFailedText("$$$/VDSupport/Err/InnerLoop/VMError=A fatal VM error occurred.");
  }
  NanoTrellis::ThrowOperationFailed({"$$$/VDSupport/Err/InnerLoop/FatalError=A fatal error of type ^0 occurred.",
                                     NanoTrellis::StringKeyParam(int64_t{code})});
}

SuiteTable Table() { return WritableTable(); }

std::span<SuiteProcedure> WritableTable() {
  // Built on the first call and then shared, so a replaced slot takes effect for all later calls.
  static auto table = MakeTable();
  return table;
}

}  // namespace CoreSuite
