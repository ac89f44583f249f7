#pragma once

#include "api/export_record.h"
#include "document/image_document.h"
#include "foundation/files/file_path.h"

// Records a save, so that the editor can repeat it on other documents: the settings of one slice, the size, what was
// saved, and where to. Puts the recording into the record's parameters; the old one stays the editor's, who is told of
// slices that have other settings, and of edits of colours.
void RecordExportDescriptor(const CImageDocument& document, const FilePath& saved, const VDExportRecord& record);

// Records a run that stored settings in the document and saved nothing. With `jump`, the editor goes on to hand the
// document to the web-graphics editor.
void RecordRememberDescriptor(const CImageDocument& document, const VDExportRecord& record, bool jump);

// Records only that the document was handed to the web-graphics editor.
void RecordJumpDescriptor(VDDescriptorParameters& parameters);
