// From what is asked of every document to what that means for one of them.
#pragma once

#include "host/export/export_request.h"

// How its pictures are opened.
DeepColors GetDeepColors(const ExportRequest& request);

// Gives the document what the request says about it, and the page's background that lies beside it. Shows what it had
// to complain of when it was opened.
void PrepareDocument(Document& document, const ExportRequest& request, const ExportWatcher& watcher);

// What the plug-in's window begins with. Throws a Failure for a size or slices that the document can't have.
ExportRequest MakeWindowRequest(const ExportRequest& request, const Document& document, const ExportWatcher& watcher);

// What is exported without a window, where the user would see to the names. Throws a Failure for what can't be written.
ExportRequest MakeDocumentRequest(const ExportRequest& request, const Document& document, const OutputFiles& output,
                                  const ExportWatcher& watcher);
