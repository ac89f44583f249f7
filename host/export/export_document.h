#pragma once

#include <vector>

#include "api/entry_point.h"
#include "host/export/document_request.h"
#include "host/output_files.h"

struct ExportResult {
  std::vector<WrittenFile> files;
  EditorDescriptor recorded;                   // empty when the plug-in recorded nothing
  bool holds_stored_settings = false;          // the recording: the document's, which nobody has asked for in this run
  std::string other_settings = {};             // whose settings it lacks, as a sentence; empty for none
  std::vector<std::string> lost_choices = {};  // what else it lacks
};

// Exports the document through the plug-in. Either all files are written, or none and a Failure says why; Canceled
// when the watcher said so. What the plug-in stores in the document is in its records afterwards.
ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output);
