#pragma once

#include "imaging/suites/suite_table.h"

namespace FilterSuite {

// Code "filt", 187 slots: the kernels of `kernels/`.
SuiteTable Table();

}  // namespace FilterSuite
