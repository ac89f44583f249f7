#pragma once

#include "api/export_record.h"
#include "plugin/editor/host_image_source.h"

class LProgressScope;

// Repeats the recorded export of a record on the open document, without a question: saves as it says and records the
// new save, or only stores its settings in the document. Whatever isn't done is a failure.
void ReplayExport(const VDExportRecord& record, HostImageSource& source, LProgressScope& progress);
