// From what is asked of every document to what that means for one of them.
#pragma once

#include "host/export/export_request.h"

// What one document is exported by.
struct DocumentRequest {
  const ExportRequest& asked;
  ExportSettings settings;    // with the document's own scale, and without recorded ones that its slices pass over
  OutputChoices output;       // with what the names of results say about their save alone
  std::string file_name;      // of its picture or page; empty for its own
  SaveRules rules;            // of its save
  bool updates_file = false;  // what is stored in the document will be kept
  bool passes_over_recording = false;  // its slices keep what they have stored
  // Its output settings are those of this run's window, where the user has had the last word.
  bool follows_window = false;
};

// How its pictures are opened.
DeepColors GetDeepColors(const ExportRequest& request);

// Gives the document what the request says about it, and the page's background that lies beside it. Shows what it had
// to complain of when it was opened.
void PrepareDocument(Document& document, const ExportRequest& request, const ExportWatcher& watcher);

// Adds to a recorded save the size in pixels that was asked for, unless the user has changed it in the window.
void RecordPixels(const Document& document, const ExportSettings& settings, EditorDescriptor& recorded);

// What the plug-in's window begins with. Throws a Failure for a size or slices that the document can't have.
DocumentRequest MakeWindowRequest(const ExportRequest& asked, const Document& document, const ExportWatcher& watcher);

// What is exported without a window, where the user would see to the names. Throws a Failure for what can't be written.
DocumentRequest MakeDocumentRequest(const ExportRequest& asked, const Document& document, const OutputFiles& output,
                                    const ExportWatcher& watcher);
