#pragma once

#include "api/export_record.h"

// One export, from the editor's record to its result. Failures are shown to the user and then passed on; only a record
// that no export can be made of is refused without a word.
void RunExport(VDExportRecord& record);
