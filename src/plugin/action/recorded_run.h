#pragma once

#include <functional>

#include "api/export_record.h"
#include "plugin/action/export_descriptor_reader.h"

// What a run with a dialog and one without do alike with the recording that the editor hands over. It is read twice:
// before the document is made and with it. A record without one counts as a recording that says nothing.

// What the recording leaves open is as it was used last. Tells the user of what it names and isn't there.
RecordedExport ReadBeforeDocument(const VDExportRecord& record, const ImageSource& source);
// What a document without records of its own begins with: the recorded settings as far as they suit its picture, and
// the user's choices.
FirstSettings GetFirstSettings(const RecordedExport& recorded, const ImageSource& source);

// What the editor tells a new document, beyond its picture and records. Warns of slices that couldn't be read.
void PrepareDocument(const VDExportRecord& record, bool has_dialog, CImageDocument& document);

// Lays the recorded settings over those of each slice that they are for; false when there is none. A save goes over
// what a document has stored only for a lone slice, and without a window.
bool ApplySettings(const VDExportRecord& record, const RecordedExport& recorded, CImageDocument& document);

// Records what is done and stays so: when that fails, the user is warned and the old recording holds.
void RecordIfPossible(const std::function<void()>& record);

// A file as it is; for a folder, the file of the document's name in it.
FilePath GetTargetFile(const FilePath& destination, const CImageDocument& document);
