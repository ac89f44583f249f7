#pragma once

#include <functional>
#include <optional>
#include <string>

#include "host/documents/document.h"
#include "host/export/export_settings.h"
#include "host/export/output_settings.h"
#include "host/output_files.h"

// What the command line asks of every document.
struct ExportRequest {
  ExportSettings settings;
  OutputChoices output;
  DocumentRecords model_records;                // of the document that was saved in this run's window
  std::filesystem::path folder = ".";           // where the files go; it exists
  std::string file_name;                        // of the picture or page; empty for the document's own
  bool updates_document = false;                // what is stored in it will be kept
  std::optional<bool> crop_frames;              // empty crops
  std::optional<bool> remove_redundant_pixels;  // empty removes
  // Empty converts what won't carry its colour profile; in a window, as the user prefers.
  std::optional<bool> convert_to_srgb;
  // What the files may replace.
  Replaceable replaceable = Replaceable::kEarlierResults;
};

// What a run tells and asks while it works.
struct ExportWatcher {
  std::function<bool()> is_canceled = [] { return false; };
  std::function<void(double fraction)> show_progress = [](double) {};
  std::function<void(const std::string& text)> show_warning = [](const std::string&) {};
};
