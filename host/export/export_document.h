#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "api/entry_point.h"
#include "host/documents/document.h"
#include "host/export/export_settings.h"
#include "host/export/output_settings.h"
#include "host/output_files.h"

// What the command line asks of every document.
struct ExportRequest {
  ExportSettings settings;
  OutputChoices output;
  DocumentRecords model_records;       // of the document that was saved in this run's window
  std::filesystem::path folder = ".";  // where the files go; it exists
  std::string file_name;               // of the picture or page; empty for the document's own
  bool updates_document = false;       // what is stored in it will be kept
  // What is left empty of these three, a window takes from the user's preferences.
  std::optional<bool> crop_frames;              // empty crops
  std::optional<bool> remove_redundant_pixels;  // empty removes
  std::optional<bool> convert_to_srgb;          // empty converts what won't carry its colour profile
};

struct ExportResult {
  std::vector<WrittenFile> files;
  EditorDescriptor recorded;  // empty when the plug-in recorded nothing
};

// What a run tells and asks while it works.
struct ExportWatcher {
  std::function<bool()> is_canceled = [] { return false; };
  std::function<void(double fraction)> show_progress = [](double) {};
  std::function<void(const std::string& text)> show_warning = [](const std::string&) {};
};

// The recording that lays the settings of `action` over what the document's slices have stored; nothing when there is
// nothing to keep, and the action can hold for the whole document. Slices that aren't chosen are given the usual
// settings here if they have none.
std::optional<EditorDescriptor> PrepareChange(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                                              const ExportWatcher& watcher, const EditorDescriptor& action);

// Exports the document through the plug-in. Either all files are written, or none and a Failure says why; Canceled
// when the watcher said so. What the plug-in stores in the document is in its records afterwards.
ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output);
