#pragma once

#include "foundation/values/value.h"
#include "plugin/editor/host_document_records.h"
#include "webdoc/output/output_settings.h"

class CImageDocument;

// Takes over what the editor decides about every export: how the frames of an animation are cut down, and whether
// colours are converted to sRGB. What it doesn't know stays as it was. Slices are drawn as it draws them, and as lines
// alone when it doesn't tell.
void TakeOverEditorPreferences(const HostDocumentRecords& editor);

// Where neither editor nor user decides, colours are converted to sRGB unless the images carry their profile.
void FitConversionToSettings(const VDExportRecord& record, const CImageDocument& document);

// What the user has chosen for the pictures to come: how they are resampled and frames cut down, whether colours are
// converted to sRGB, and the output settings of new documents. Whatever the editor, a document or a window that is
// given up say of it holds only within this block.
class StKeepUserChoices {
 public:
  StKeepUserChoices();
  ~StKeepUserChoices();
  StKeepUserChoices(const StKeepUserChoices&) = delete;
  StKeepUserChoices& operator=(const StKeepUserChoices&) = delete;

  void TakeNewOnes() { takes_new_ones_ = true; }  // the user means them

 private:
  ValueDictionary stored_;
  OutputSettings output_;
  bool takes_new_ones_ = false;
};
