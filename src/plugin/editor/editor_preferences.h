#pragma once

#include "foundation/values/value.h"
#include "plugin/editor/host_document_records.h"

class CImageDocument;

// Takes over what the editor decides about every export: how the frames of an animation are cut down, and whether
// colours are converted to sRGB. What it doesn't know stays as it was. Slices are drawn as it draws them, and as lines
// alone when it doesn't tell.
void TakeOverEditorPreferences(const HostDocumentRecords& editor);

// Where neither editor nor user decides, colours are converted to sRGB unless the images carry their profile.
void FitConversionToSettings(const VDExportRecord& record, const CImageDocument& document);

// How the window resamples and cuts frames down is the user's choice: what the editor and the document say of it holds
// only within this block.
class StKeepUserChoices {
 public:
  StKeepUserChoices();
  ~StKeepUserChoices();
  StKeepUserChoices(const StKeepUserChoices&) = delete;
  StKeepUserChoices& operator=(const StKeepUserChoices&) = delete;

 private:
  ValueDictionary stored_;
};
