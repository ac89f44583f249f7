#pragma once

#include <functional>

#include "api/export_record.h"
#include "foundation/files/file_path.h"
#include "ui/output/saving/save_optimized_choices.h"

class ImageSource;
enum class DialogEndCode;

struct DialogEnding {
  DialogEndCode code;
  FilePath saved;  // counts only when the code says so
};

// Lets the user work on the document; `proposed` is where a save begins, or empty, and `wishes` what it begins with.
using DocumentDialog =
    std::function<DialogEnding(CImageDocument& document, const FilePath& proposed, const SaveWishes& wishes)>;

// An export that the user steers: starts from the recording, if there is one, and records what was done. When nothing
// was saved, stored or handed on, it ends as a cancel.
void RunDialogExport(const VDExportRecord& record, ImageSource& source, const DocumentDialog& dialog);

// The same with the main dialog. The dialog manager's suites must be held.
void RunDialogExport(VDExportRecord& record, ImageSource& source);

void* GetHostWindow();         // the editor's main window during such a run; null without one
void* GetAlertParentWindow();  // the main dialog while there is one, else that
