#pragma once

#include "host/export/export_document.h"

struct WindowResult : ExportResult {
  std::filesystem::path folder;  // that the user saved into
  bool is_canceled = false;      // the user left without saving or keeping anything
  bool has_changed_document = false;
  std::optional<int> chosen_loops;  // of the frames, where the user has changed them
  std::string lost_slices = {};     // those that are chosen in the recording, but not in the document's file
};

// Opens the document in the plug-in's window, until the user ends it. The window module must be loaded. The request's
// settings, if it has any, are those to start from, and its folder is the one that Save proposes. What goes wrong in
// the window is shown there; a Failure is thrown only when the run itself fails.
WindowResult ExportInWindow(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output);

// What is asked of further documents after a save in the window: the same as of this one.
ExportRequest FollowWindow(const ExportRequest& request, const Document& document, const WindowResult& result);
