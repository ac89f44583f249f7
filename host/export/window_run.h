#pragma once

#include "host/export/export_document.h"

struct WindowResult : ExportResult {
  std::filesystem::path folder;  // that the user saved into
  bool is_canceled = false;      // the user left without saving or keeping anything
  bool has_changed_document = false;
};

// Opens the document in the plug-in's window, until the user ends it. The window module must be loaded. The request's
// settings, if it has any, are those to start from, and its folder is the one that Save proposes. What goes wrong in
// the window is shown there; a Failure is thrown only when the run itself fails.
WindowResult ExportInWindow(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output);
