#pragma once

#include <vector>

#include "api/entry_point.h"
#include "host/export/document_request.h"
#include "host/output_files.h"

struct ExportResult {
  enum class Settings {
    kAsked,   // what was asked for
    kStored,  // what the document has stored, the same for all slices
    kMixed,  // those of one slice: others have kept different ones, or all have kept theirs before a replayed recording
  };

  std::vector<WrittenFile> files;
  std::filesystem::path folder;          // that they were saved into
  EditorDescriptor recorded;             // by the plug-in; empty when it recorded nothing
  bool has_edited_colors = false;        // that the recording doesn't hold
  Settings settings = Settings::kAsked;  // in the recording
};

// Exports the document through the plug-in. Either all files are written, or none and a Failure says why; Canceled
// when the watcher said so. What the plug-in stores in the document is in its records afterwards.
ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output);
