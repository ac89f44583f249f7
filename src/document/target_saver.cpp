#include "document/target_saver.h"

#include <new>

#include "document/document_export.h"
#include "document/image_document.h"
#include "document/recorded_slices.h"
#include "document/staged_save.h"
#include "foundation/files/file_system.h"
#include "foundation/memory/purgeable.h"
#include "framework/core/error_reporter.h"
#include "framework/core/framework_host.h"
#include "framework/core/progress_scope.h"
#include "html/builders/page_body.h"
#include "html/page/side_files.h"
#include "webdoc/slices/slice_iterator.h"

namespace {

std::vector<SliceID> CollectUserSlices(const Vireo::SliceList& slices) {
  std::vector<SliceID> ids;
  constexpr uint32_t kAllButAutomatic = SliceMask::kNotSets & ~SliceMask::kAutomatic;
  for (const Vireo::Slice& slice : SliceIterator(slices, SliceDepth::kAll, kAllButAutomatic))
    ids.push_back(slice.GetSliceID());
  return ids;
}

// An empty list would stand for all slices.
std::vector<SliceID> ChooseSlices(const CImageDocument& document) {
  std::vector<SliceID> slices;
  switch (document.GetSaveChoices().slices) {
    case WhichSlices::kSelected:
      slices = document.GetSelectedSlices();
      std::erase_if(slices, [&](SliceID id) { return !document.GetSliceLists().ContainsSlice(id); });
      RequireSelectedSlices(slices);
      break;
    case WhichSlices::kUser:
      slices = CollectUserSlices(document.GetSliceLists());
      if (slices.empty())
        NanoTrellis::ThrowOperationFailedText("$$$/Err/SaveOptimized/NoUserSlices=There are no user slices.");
      break;
    case WhichSlices::kAll:
      break;
  }
  return slices;
}

// The files are there by now, whatever the document remembers of them.
void StoreSettings(CImageDocument& document) {
  try {
    document.WriteBackResources();
  } catch (...) {
    DisplayWarning(
        "$$$/Err/Trimwell/NotRemembered=The export is done, but its settings could not be stored in the document.");
  }
}

void AnnouncePlans(ExportJob& job, CImageDocument& document, const FilePath& target, Vireo::TargetSaverUIHook* hook,
                   LProgressScope& progress) {
  LProgressScope announcing(&progress, progress.GetProgress() + 0.1, progress.GetMessage());
  for (size_t i = 0; i < job.GetDocumentCount(); ++i) {
    if (hook) hook->DidPlanFiles(job.GetPlan(i), job.GetSettings());
    if (document.GetSaveChoices().images)
      document.GetImageSource().WillSaveImages(target, document.GetOutputSettings(), job.GetDocument(i), job.GetPlan(i),
                                               announcing);
  }
}

// A page may consist of texts alone.
void RequireFiles(const ExportJob& job, const ExportChoice& choice) {
  bool has_files = choice.write_html;
  for (size_t i = 0; i < job.GetDocumentCount(); ++i) has_files |= !job.GetPlan(i).GetFilesToWrite().empty();
  if (!has_files)
    NanoTrellis::ThrowOperationFailedText("$$$/Err/SaveOptimized/NoImages=The chosen slices have no images.");
}

FilePath FindBackgroundCopy(const OutputFilePlan& plan) {
  const auto copy = plan.GetFilesToWrite().find(BackgroundFileKey());
  return copy == plan.GetFilesToWrite().end() ? FilePath() : copy->second.path;
}

bool IsLoneImage(const ExportJob& job, const ExportChoice& choice) {
  return !choice.write_html && job.GetDocumentCount() == 1 && job.GetPlan().GetFilesToWrite().size() == 1;
}

// What has stood in the document since it was opened may be a stranger's.
bool HasTypedImageFolder(const CImageDocument& document) {
  const auto get_folder = [](const OutputSettings& output) { return output.html.file_saving.image_subfolder_name; };
  const OutputSettings opened = document.GetStoredRecords().output.value_or(OutputSettings());
  return !document.IsNoDialog() && get_folder(document.GetOutputSettings()) != get_folder(opened);
}

// An editor that puts files in their places takes all of them or none.
void Write(ExportJob& job, const VDSaveProcs* editor, const FilePath& target, LProgressScope& progress) {
  if (!editor) return job.Write(progress);
  StagedSave save(*editor, target.GetParentDirectory());
  try {
    job.WriteInto(save.GetStandIn(), progress);
  } catch (NanoTrellis::StringException& failure) {
    failure.SetMessageKey(save.WithRealPaths(failure.GetMessageKey()));
    throw;
  }
  save.Commit();
}

}  // namespace

bool SaveTargets(CImageDocument& document, const FilePath& target, LProgressScope& progress,
                 const ReplaceQuestion& question, Vireo::TargetSaverUIHook* hook) {
  const SaveChoices& choices = document.GetSaveChoices();
  const ExportChoice choice{choices.images, choices.html, ChooseSlices(document)};
  try {
    DocumentExport planned(document, target, choice, DocumentExport::Metadata::kOfEachImage, progress);
    ExportJob& job = planned.GetJob();
    RequireFiles(job, choice);
    job.SetTargetSaverHook(hook);
    AnnouncePlans(job, document, target, hook, progress);
    const VDSaveProcs* editor = document.GetImageSource().GetSaveProcs();
    // Among several files the user may leave out one that the editor would refuse; about a lone one we'd ask in vain.
    if (editor && IsLoneImage(job, choice))
      RequireEditorLetsWrite(*editor, job.GetPlan().GetFilesToWrite().begin()->second.path);
    if (!ConfirmReplaceExistingFiles(job, question)) return false;
    const OutputSettings& output = document.GetOutputSettings();
    document.GetImageSource().WillSavePage(FindBackgroundImage(output.background), HasTypedImageFolder(document),
                                           output != document.GetOpenedOutputSettings());
    Write(job, editor, target, progress);
    if (job.GetBytesWritten() == 0) return false;  // the user keeps all that is there
    StoreSettings(document);
    if (choice.write_html && !Vireo::IsBackgroundPage(job.GetDocument(0)))
      WarnOfBackground(document.GetOutputSettings(), target, FindBackgroundCopy(job.GetPlan()));
    return true;
  } catch (const std::bad_alloc&) {
    document.ReleaseOptimizationCaches();  // so that there is memory to report it
    TossAll();
    throw;
  }
}

bool SaveTargetsOrReport(CImageDocument& document, const FilePath& target, LProgressScope& progress,
                         const ReplaceQuestion& question, Vireo::TargetSaverUIHook* hook) {
  try {
    return SaveTargets(document, target, progress, question, hook);
  } catch (...) {
    try {
      progress.SetProgress(1);  // so that no bar stands behind the message
    } catch (const CancelException&) {
    }
    UErrorDialog().ReportCurrentException();
    return false;
  }
}
