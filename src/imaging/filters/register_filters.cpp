/*
 * Sets up the built-in filters, then enters the two procedure tables in the suite directory under
 * their four-character codes.
 */
#include "imaging/filters/register_filters.h"

#include "foundation/text/four_char_code.h"
#include "imaging/filters/built_in_filter.h"
#include "imaging/filters/filter_suite.h"
#include "imaging/filters/high_level_suite.h"
#include "imaging/suites/suite_directory.h"

void RegisterFilters() {
  InitBuiltinFilters();
  RegisterSuiteTable(FourCC("filt"), FilterSuite::Table);
  RegisterSuiteTable(FourCC("hilv"), HighLevelSuite::Table);
}
