#pragma once

#include "host/export/export_document.h"

struct WindowResult : ExportResult {
  bool has_changed_document = false;
  bool has_changed_output = false;  // its settings, by the user
  std::optional<int> chosen_loops;  // by the user
  std::optional<int> convert_to_srgb;
  // By name: the one whose settings were recorded, then those that have others. Empty when all have the same.
  std::vector<std::string> recorded_slices;
};

// Opens the document in the plug-in's window, until the user ends it. The window module must be loaded. The request's
// settings, if it has any, are those to start from, and its folder is the one that Save proposes. What goes wrong in
// the window is shown there; a Failure is thrown only when the run itself fails.
WindowResult ExportInWindow(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output);

// What is asked of further documents after a save in the window: a replay of its recording.
ExportRequest FollowWindow(const ExportRequest& request, const Document& document, const WindowResult& result);
