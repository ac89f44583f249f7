// What the loops of all suites share: the alignment of rows, the way out of an inner loop, and hooks for interruptions.
// Nothing interrupts loops here: work on pixels is cancelled between its pieces.
#pragma once

#include <cstdint>
#include <span>

#include "imaging/suites/suite_table.h"

inline constexpr int kRowAlignment = 16;  // bytes

constexpr int64_t RoundDownToAlignment(int64_t bytes) { return bytes & -int64_t{kRowAlignment}; }
constexpr int64_t RoundUpToAlignment(int64_t bytes) { return RoundDownToAlignment(bytes + kRowAlignment - 1); }

namespace CoreSuite {

// The hooks call each other through the table, so that a client may replace one of them.
enum Slot { kIdleProc = 4, kTestAbort = 9, kRaiseSuiteError = 10, kIsCheckDue = 11 };

void LoopHook();       // runs the idle procedure
void LoopHookIfDue();  // runs it twice when a check is due
int16_t TestAbort();   // the reason for an interruption: always 0
void CheckAbort();     // raises that reason, if there is one
void RaiseSuiteError(int32_t code);

// `kind` 1 is a failure of paged memory.
[[noreturn]] void InnerLoopError(int16_t code, int16_t kind);

// Code "core", 15 slots.
SuiteTable Table();
std::span<SuiteProcedure> WritableTable();

}  // namespace CoreSuite
