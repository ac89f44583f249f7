#pragma once

#include <cstdint>

#include "imaging/suites/suite_table.h"

// The procedures of masks, outlines and fills by slot number. Its outlines take their runs from slot 19, which each
// thread sets for itself.
SuiteTable GetPathSuiteTable();

// Gives a block back through the filter suite, which lends the scratch memory of procedures. Without that suite there
// is nothing to give back.
void ReleasePathScratch(void* block, int64_t size);

// Hands the table to the directory of suites. Calling it again does no harm.
void RegisterPathSuite();
