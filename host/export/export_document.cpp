#include "host/export/export_document.h"

#include "host/actions/term_values.h"
#include "host/export/recording.h"
#include "host/export/replay_run.h"
#include "host/export/stored_settings.h"

namespace fs = std::filesystem;

namespace {

// The plug-in records the settings of one slice. Unless they are those of all, only what was asked for is meant for
// further documents.
void FitRecordedSettings(const Document& document, const DocumentRequest& request, const PluginAnswer& answer,
                         const ExportWatcher& watcher, ExportResult& done) {
  const bool are_alike =
      request.passes_over_recording ? AreAsReplayed(document, request, answer) : answer.recorded_slices.empty();
  if (are_alike) {
    if (answer.has_edited_colors) done.lost_choices.push_back("edited colours");
    return;
  }
  const ExportSettings& asked = request.asked.settings;
  done.recorded = asked.MakeAction(document);
  for (const export_terms::Term& term : export_terms::kSaveTerms)
    if (const ActionValue* value = answer.recorded.Find(term.key)) done.recorded.Put(term.key, *value);
  done.holds_stored_settings = false;
  if (request.passes_over_recording) {
    const bool is_of_window = !request.asked.model.records.empty();  // and nobody's file
    if (!is_of_window) WarnOfKeptSettings(request.asked, watcher);
  } else if (!asked.NamesFormat()) {
    done.other_settings = "the recording holds only what was asked for: the slices have different settings";
  }
}

// The document's own place, or the one that is kept for another.
void RecordAsAsked(const Document& document, const DocumentRequest& request, EditorDescriptor& recorded) {
  const ExportRequest& asked = request.asked;
  RecordSize(document, request.settings, recorded);
  if (asked.out.empty() && asked.settings.GetRecordedDestination().empty()) return RemovePlace(recorded);
  const bool is_for_other = asked.IsNameOfOther(document.name);
  RecordPlace(asked.folder, is_for_other ? asked.file_name : request.file_name,
              asked.name_owner.empty() ? document.name : asked.name_owner, recorded);
}

// Slices that are exported alone get the names that they have on a page of such images. What the export has stored is
// therefore for all slices.
void KeepForChosenSlices(VDEntryPoint plugin, Document& document, DocumentRequest request, const ExportWatcher& watcher,
                         OutputFiles& output) {
  if (!request.settings.ChoosesSlices() || !request.settings.HasTargetSettings()) return;
  DropStoredSettings(document);
  request.settings.Ask(*FindTerm(kVDKeyOperation), Enumerated{kVDTypeOperation, kVDOperationRemember});
  ExportDocument(plugin, document, request, watcher, output);
}

// A format that was chosen for another picture, or before this one had frames or transparent parts, can lose them.
void WarnOfLosses(const Document& document, const DocumentRequest& request, const std::vector<WrittenFile>& files,
                  const ExportWatcher& watcher) {
  if (request.settings.AsksForFormat()) return;
  bool has_gif = false, has_png = false;
  for (const WrittenFile& file : files) {
    has_gif |= file.path.extension() == ".gif" && file.path.stem() != "spacer";  // which every page may have
    has_png |= file.path.extension() == ".png";
  }
  if (document.frames.size() > 1 && !has_gif)
    watcher.show_warning("only its first frame is saved: GIF alone keeps the others");
  else if (document.has_transparency && !has_gif && !has_png)
    watcher.show_warning("its transparent parts are filled with the matte: GIF and PNG keep them");
}

}  // namespace

ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  const ExportRequest& asked = request.asked;
  // The window's output settings began as those of the command line, and the user has had the last word.
  const bool follows_window = AddMissingRecords(document, asked.model.records);
  PutOutputSettings(document, follows_window ? OutputChoices() : asked.output);

  const EditorDescriptor settings = request.settings.MakeAction(document);
  if (HasStoredSettings(document) || !request.settings.WritesFiles())
    if (const auto change = PrepareChange(plugin, document, request, watcher, settings))
      Replay(plugin, document, asked, watcher, *change);
  if (!request.settings.WritesFiles()) return {{}, settings};  // the plug-in records only what it has saved

  EditorDescriptor action = settings;
  const bool has_stored_settings = HasStoredSettings(document);
  if (has_stored_settings) RemoveTargetSettings(action);
  PutDestination(action, asked.folder, request.file_name);
  SaveSession save{.output = output, .rules = request.rules, .usual_folder = asked.folder};
  save.rules.is_image_folder_chosen |= follows_window;
  const PluginAnswer answer = Replay(plugin, document, asked, watcher, action, &save);
  if (save.files.empty()) throw Failure(document.GetSource().string() + ": nothing was saved");
  WarnOfLosses(document, request, save.files, watcher);
  if (!has_stored_settings && request.updates_file) KeepForChosenSlices(plugin, document, request, watcher, output);
  ExportResult done{
      .files = std::move(save.files), .recorded = answer.recorded, .holds_stored_settings = has_stored_settings};
  if (done.recorded.size() == 0) return done;
  FitRecordedSettings(document, request, answer, watcher, done);
  RecordAsAsked(document, request, done.recorded);
  return done;
}
