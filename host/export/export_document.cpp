#include "host/export/export_document.h"

#include "host/documents/stored_background.h"
#include "host/export/format_losses.h"
#include "host/export/replay_run.h"
#include "host/export/stored_settings.h"

namespace fs = std::filesystem;

namespace {

// Stores the settings in the document, as far as it keeps any.
void Remember(VDEntryPoint plugin, Document& document, const DocumentRequest& request, const ExportWatcher& watcher,
              const EditorDescriptor& settings) {
  if (const auto change = PrepareChange(plugin, document, request, watcher, settings))
    Replay(plugin, document, request.asked, watcher, *change);
}

// The document keeps what was asked for, and not what the save has stored: a format that suits one size and place, and
// for all slices what was for a few, since these get the names that they have on a page of such images.
void KeepWhatIsAsked(VDEntryPoint plugin, Document& document, DocumentRequest request, const ExportWatcher& watcher) {
  document.records.erase(kOptimizationRecord);
  request.settings.OnlyRemember();
  Remember(plugin, document, request, watcher, request.settings.MakeAction(document));
}

}  // namespace

ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  const ExportRequest& asked = request.asked;
  AddMissingRecords(document.records, asked.model.records);
  if (!request.follows_window) {
    PutOutputSettings(document, asked.output);
    if (asked.model.has_changed_output && document.records.at(kOutputRecord) != asked.model.records.at(kOutputRecord))
      watcher.show_warning("it keeps the output settings that it has stored; open it alone to change them");
  }
  TakeSettingsOfSlices(plugin, document, asked, watcher);  // the plug-in stores the output settings with them

  const EditorDescriptor settings = request.settings.MakeAction(document);
  if (HasStoredSettings(document) || !request.settings.WritesFiles())
    Remember(plugin, document, request, watcher, settings);
  if (!request.settings.WritesFiles()) return {{}, {}, settings};  // the plug-in records only what it has saved

  EditorDescriptor action = settings;
  const bool has_stored_settings = HasStoredSettings(document);
  if (has_stored_settings) RemoveTargetSettings(action);
  PutDestination(action, asked.folder, request.file_name);
  SaveSession save{.output = output, .rules = request.rules, .usual_folder = asked.folder};
  const std::vector<Bytes> own_output = document.records.at(kOutputRecord);
  if (!request.follows_window) PutOutputSettings(document, request.output);  // for this save alone
  PluginAnswer answer = Replay(plugin, document, asked, watcher, action, &save);
  document.records[kOutputRecord] = own_output;
  if (save.files.empty()) throw Failure(document.GetSource().string() + ": nothing was saved");
  if (!request.settings.AsksForFormat()) WarnOfLosses(document, save.image_formats, watcher);
  if (!has_stored_settings && request.updates_file) KeepWhatIsAsked(plugin, document, request, watcher);
  const bool are_alike = AreAsRecorded(document, request, answer.recorded, save);
  if (request.passes_over_recording && !are_alike) WarnOfKeptSettings(document, asked, watcher);
  RecordPixels(document, request.settings, answer.recorded);
  using enum ExportResult::Settings;
  return {save.files, save.folder, answer.recorded, save.has_edited_colors,
          !are_alike            ? kMixed
          : has_stored_settings ? kStored
                                : kAsked};
}
