// An example of docs/library.md; example_test.cpp runs it, and sees that the page shows this text.
#pragma once

#include "export/layered_web_document.h"
#include "export/target_export_job.h"
#include "foundation/files/native_file_port.h"

// Writes the images of a layered file's slices, and the page around them.
inline void WritePage(const FilePath& layered_file, const FilePath& page) {
  NativeFilePort file(layered_file, FileUse::kReading);
  CImageDocData document;
  ReadLayeredWebDocument(file, document);
  Vireo::TargetGenerationContext context(document, page, u"card");
  TargetExportJob job(context, document.GetOutputSettings().html, {});
  LProgressScope progress;
  job.Write(progress);
}
