#include "plugin/action/replay.h"

#include <algorithm>

#include "document/target_saver.h"
#include "foundation/files/file_system.h"
#include "foundation/rounding.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/framework_host.h"
#include "framework/core/progress_scope.h"
#include "html/text/output_paths.h"
#include "imaging/core/image/image.h"
#include "plugin/action/export_descriptor_reader.h"
#include "plugin/action/export_descriptor_writer.h"
#include "plugin/editor/editor_preferences.h"
#include "plugin/editor/host_emphasis_channel.h"
#include "target_settings/last_used_settings.h"

namespace {

int32_t ScaleSide(int32_t side, double scale) {
  return scale == 1 ? side : std::clamp(RoundToLong(side * scale), 1, kMaxImageSide);
}

void SetScale(const RecordedExport& recorded, ImageSource& source) {
  const ImageSize size = source.GetSize();
  source.SetScaledSize({ScaleSide(size.width, recorded.scale_x), ScaleSide(size.height, recorded.scale_y)});
}

bool AppliesToDocument(const VDExportRecord& record) {
  intptr_t applies = 0;
  record.properties->Get(kVDSignature, kVDPropertyPlaying, 0, &applies, nullptr);
  return applies != 0;
}

// A document that holds settings for its slices keeps them; any other takes the recorded ones for all of them.
void ApplySettings(const TargetSettings& settings, CImageDocument& document) {
  if (!document.GetStoredRecords().optimization)
    document.SetOptimizationSettings(COptimizationSettings(settings));
  else if (!document.HasSeveralSlices())
    document.SetCurrentTargetSettings(settings);
}

void RememberSettings(const TargetSettings& settings, CImageDocument& document) {
  const std::set<SliceGroupID> selected = document.GetSelectedTargetKeys();
  if (selected.empty()) return;
  for (SliceGroupID key : selected) document.SetTargetSettings(settings, key);
  document.WriteBackResourcesOrFail();
}

void CheckDestination(const FilePath& destination) {
  if (destination.IsEmpty() || (destination.IsFolder() && !Exists(destination)))
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Actions/Playback/DestinationNotFoundWarning=Could not complete the Action, since the destination folder "
        "does not exist.");
}

// With several slices the page is the file that is named, and the images get their names from it.
FilePath ChooseTarget(const FilePath& destination, const CImageDocument& document) {
  FilePath target = destination;
  if (destination.IsFolder())
    target = FilePath(DirectoryPath(MakeDirectoryPath(destination.GetText())), document.GetDefaultOutputName());
  if (!document.GetSaveChoices().html || !document.HasSeveralSlices()) return target;
  const std::u16string name = NativeToWString(target.GetName());
  const std::u16string extension = GetHTMLExtension(document.GetOutputSettings().html.use_long_html_extension);
  target.SetName(NanoTrellis::UTF16ToUTF8(StripExtension(name) + u'.' + extension));
  return target;
}

}  // namespace

void ReplayExport(const VDExportRecord& record, HostImageSource& source, LProgressScope& progress) {
  VDDescriptorParameters& parameters = *record.descriptor_parameters;
  const auto read = [&](const TargetSettings& settings) {
    return ReadExportDescriptor(parameters.descriptor, source, settings);
  };
  // A new document starts with the settings used last, so they are the recorded ones before it is made.
  const RecordedExport recorded = read(GetLastUsedTargetSettings());
  StoreLastUsedTargetSettings(recorded.settings);
  for (const NanoTrellis::StringKey& complaint : recorded.complaints)
    DisplayAlert(NanoTrellis::LocalizeStringKey(complaint), false);
  if (!recorded.only_remembers) {
    CheckDestination(recorded.destination);
    SetScale(recorded, source);
  }

  CImageDocument document(source);
  document.SetNoDialog(true);
  const StHostEmphasisChannel emphasis(record);
  const TargetSettings settings = read(document.GetCurrentTargetSettings()).settings;
  LProgressScope loading(&progress, 0.5);
  document.ReloadFromHost(loading, true);
  if (!recorded.selected_slices.empty()) document.SetSelectedSlices(recorded.selected_slices);
  if (recorded.only_remembers) return RememberSettings(settings, document);

  document.SetSaveChoices(recorded.choices);
  if (AppliesToDocument(record)) ApplySettings(settings, document);
  FitConversionToSettings(record, document);
  const FilePath target = ChooseTarget(recorded.destination, document);
  LProgressScope saving(&progress);
  SaveTargets(document, target, saving);
  RecordExportDescriptor(document, target, parameters);
}
