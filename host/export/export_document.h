#pragma once

#include <vector>

#include "api/entry_point.h"
#include "host/export/document_request.h"
#include "host/output_files.h"

struct ExportResult {
  std::vector<WrittenFile> files;
  EditorDescriptor recorded;  // empty when the plug-in recorded nothing
};

// Exports the document through the plug-in. Either all files are written, or none and a Failure says why; Canceled
// when the watcher said so. What the plug-in stores in the document is in its records afterwards.
ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output);
