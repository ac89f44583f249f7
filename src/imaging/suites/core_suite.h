// What the loops of all suites share: the way out of an inner loop, and hooks for interruptions. Nothing interrupts
// loops here: work on pixels is cancelled between its pieces.
#pragma once

#include <cstdint>

#include "imaging/suites/suite_table.h"

namespace CoreSuite {

// `kind` 1 is a failure of paged memory.
[[noreturn]] void InnerLoopError(int16_t code, int16_t kind);

// Code "core", 15 slots.
SuiteTable Table();

}  // namespace CoreSuite
