#include "plugin/action/replay.h"

#include "document/recorded_slices.h"
#include "document/target_saver.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/progress_scope.h"
#include "html/text/output_paths.h"
#include "plugin/action/export_descriptor_writer.h"
#include "plugin/action/recorded_run.h"
#include "plugin/editor/host_emphasis_channel.h"

namespace {

void CheckDestination(const FilePath& destination) {
  if (destination.IsEmpty() || (destination.IsFolder() && !Exists(destination)))
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Actions/Playback/DestinationNotFoundWarning=Could not complete the Action, since the destination folder "
        "does not exist.");
}

// With several slices the page is the file that is named, and the images get their names from it.
FilePath ChooseTarget(const FilePath& destination, const CImageDocument& document) {
  FilePath target = GetTargetFile(destination, document);
  if (!document.GetSaveChoices().html || !document.HasSeveralSlices()) return target;
  const std::u16string name = NativeToWString(target.GetName());
  const std::u16string extension = GetHTMLExtension(document.GetOutputSettings().html.use_long_html_extension);
  target.SetName(NanoTrellis::UTF16ToUTF8(StripExtension(name) + u'.' + extension));
  return target;
}

// A document that holds settings for its slices keeps them.
void ApplySave(const RecordedExport& recorded, const TargetSettings& settings, CImageDocument& document) {
  document.SetSaveChoices(recorded.choices);
  if (!ApplyToNewDocument(settings, document) && !document.HasSeveralSlices())
    document.SetCurrentTargetSettings(settings);
}

}  // namespace

void ReplayExport(const VDExportRecord& record, HostImageSource& source, LProgressScope& progress) {
  const RecordedExport recorded = ReadBeforeDocument(record, source);
  const bool applies = AppliesToDocument(record);
  if (recorded.only_remembers && !applies) throw CancelException();
  if (!recorded.only_remembers) {
    CheckDestination(recorded.destination);
    if (applies) source.SetScale(recorded.scale);
  }

  CImageDocument document(source, GetFirstSettings(recorded.settings, source));
  PrepareDocument(record, false, document);
  const StHostEmphasisChannel emphasis(record, document);
  LProgressScope loading(&progress, 0.5);
  document.ReloadFromHost(loading, true);
  if (applies && !recorded.selected_slices.empty())
    document.SetSelectedSlices(FindNamedSlices(recorded.selected_slices, document.GetSliceLists()));
  if (recorded.only_remembers) {
    if (!recorded.selected_slices.empty()) RequireSelectedSlices(document.GetSelectedSlices());
    if (ApplyToSlices(record, recorded, document)) document.WriteBackResourcesOrFail();
    return;
  }

  if (applies) ApplySave(recorded, ReadOverDocument(record, document), document);
  const FilePath target = ChooseTarget(recorded.destination, document);
  LProgressScope saving(&progress);
  SaveTargets(document, target, saving);
  RecordIfPossible([&] { RecordExportDescriptor(document, target, record); });
}
