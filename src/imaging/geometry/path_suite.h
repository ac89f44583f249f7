#pragma once

#include "imaging/suites/suite_table.h"

// The procedures of masks, outlines and fills by slot number. Its outlines take their runs from slot 19, which each
// thread sets for itself.
SuiteTable GetPathSuiteTable();

// Hands the table to the directory of suites. Calling it again does no harm.
void RegisterPathSuite();
