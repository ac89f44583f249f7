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

}  // namespace

void ReplayExport(const VDExportRecord& record, HostImageSource& source, LProgressScope& progress) {
  const RecordedExport recorded = ReadBeforeDocument(record, source);
  if (recorded.only_remembers && !recorded.applies) throw CancelException();
  if (!recorded.only_remembers) {
    CheckDestination(recorded.destination);
    source.SetScale(recorded.scale);
  }

  CImageDocument document(source, GetFirstSettings(recorded, source));
  PrepareDocument(record, false, document);
  const StHostEmphasisChannel emphasis(record, document);
  LProgressScope loading(&progress, 0.5);
  document.ReloadFromHost(loading, true);
  if (!recorded.selected_slices.empty())  // none when they are gone, while a window would select others
    document.SetSelectedSlices(FindNamedSlices(recorded.selected_slices, document.GetSliceLists()));
  const bool has_changed = ApplySettings(record, recorded, document);
  if (recorded.only_remembers) {
    if (!recorded.selected_slices.empty()) RequireSelectedSlices(document.GetSelectedSlices());
    if (has_changed) document.WriteBackResourcesOrFail();
    return;
  }

  document.SetSaveChoices(recorded.choices);
  const FilePath target = ChooseTarget(recorded.destination, document);
  LProgressScope saving(&progress);
  SaveTargets(document, target, saving);
  RecordIfPossible([&] { RecordExportDescriptor(document, target, record); });
}
