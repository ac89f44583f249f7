/*
 * Writes one slice's image by handing a context without a destination and a new target manager to
 * TargetExporter.
 */
#include "export/single_target_export.h"

#include "export/target_exporter.h"
#include "framework/core/progress_scope.h"
#include "webdoc/image_doc_data.h"

uint64_t ExportSingleTargetToPort(CImageDocData& document, FilePort& port, SliceID slice, FrameSetID frame_set) {
  const Vireo::Slice* found = document.GetSliceLists().FindSlice(slice);
  // The slice is dereferenced below, so an unknown one throws before the port is touched.
  if (!found) NanoTrellis::ThrowNullPointerException();
  Vireo::TargetGenerationContext context(document, FilePath(), u"");
  CTargetManager manager(document);
  LProgressScope progress;
  return TargetExporter(context, manager).ExportToPort({*found, frame_set}, port, progress);
}
