#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/documents/document_file.h"
#include "host/export/export_settings.h"
#include "host/export/output_settings.h"
#include "host/output_files.h"
#include "platform/text/text_cutting.h"

// What was saved in this run's window: all further documents follow it.
struct ModelDocument {
  std::string name;
  DocumentRecords records;
  std::vector<Slice> slices;           // empty for one that isn't cut
  bool has_different_slices = false;   // in their settings
  bool has_changed_output = false;     // its settings, by the user
  std::optional<int> convert_to_srgb;  // goes before what the command line says
};

// What the command line asks of every document.
struct ExportRequest {
  // Whether a recording keeps the name of its file for another document. A picture may get another end, but a page
  // often has a picture of its own name beside it. Older recordings leave the end out.
  bool IsNameOfOther(const std::filesystem::path& document) const {
    const std::string_view base = platform::CutExtension(document.native());
    if (name_owner.empty() || name_owner == base) return false;
    return platform::CutExtension(name_owner) != base || IsDocumentFile(name_owner) != IsDocumentFile(document);
  }

  // The name of the document's picture or page; empty for its own.
  std::string GetFileName(const std::filesystem::path& document) const {
    return IsNameOfOther(document) ? "" : file_name;
  }

  // Whether what is stored in the document goes into its file. Where nobody says so, it does from the window, and when
  // nothing is exported.
  bool UpdatesFile(const std::filesystem::path& document, bool is_in_window) const {
    return IsDocumentFile(document) && updates_documents.value_or(is_in_window || !settings.WritesFiles());
  }

  std::filesystem::path out;  // a folder, or a file, where everything gives way; empty for the recorded or current one
  std::filesystem::path replay;  // a recorded action to start from
  ExportSettings settings;
  OutputChoices output;
  std::optional<int> delay;  // of every frame; empty for those of the documents
  std::optional<int> loops;
  std::optional<bool> updates_documents;
  ModelDocument model;
  std::filesystem::path folder = ".";  // where the files go; it exists
  std::string file_name;               // of the picture or page; empty for the document's own
  std::string name_owner;              // the only document that gets this name; empty for any
  std::string page_extension;          // of all pages, since one has a name that ends so; without a dot
  bool crop_frames = true;
  bool remove_redundant_pixels = true;
  // As kVDPropertyConvertToSRGB has it. Empty converts what won't carry its colour profile; in a window, as the user
  // prefers.
  std::optional<int> convert_to_srgb;
  std::vector<std::filesystem::path> followers;  // pictures that will be saved as the one in the window
};

// What a run tells and asks while it works.
struct ExportWatcher {
  std::function<bool()> is_canceled = [] { return false; };
  std::function<void(double fraction)> show_progress = [](double) {};
  std::function<void(const std::string& text)> show_warning = [](const std::string&) {};
};
