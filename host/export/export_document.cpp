#include "host/export/export_document.h"

#include <algorithm>

#include "api/descriptor_suite.h"
#include "host/actions/term_values.h"
#include "host/export/plugin_call.h"

namespace {

// Only the plug-in knows the settings that the document has stored, and so whether the profile would get lost.
std::optional<int> ChooseConversion(const Document& document, const ExportRequest& request) {
  if (request.convert_to_srgb) return *request.convert_to_srgb;
  if (!request.model_records.empty()) return std::nullopt;  // as in the window that came before
  return document.profile.empty() ? 0 : kVDConvertUnlessEmbedded;
}

// Images of slices have names of their own.
std::string GetTypedName(const Document& document, const ExportRequest& request) {
  const bool is_named = request.settings.WritesPage() || document.slices.empty();
  return is_named && !request.output.IsChosen("name-rules") ? request.file_name : "";
}

// Plays the action without a window, and throws what the plug-in complains of. Without a save it changes what the
// document has stored.
PluginAnswer Play(VDEntryPoint plugin, Document& document, const ExportRequest& request, const ExportWatcher& watcher,
                  const EditorDescriptor& action, SaveSession* save = nullptr) {
  std::string errors;
  Session session{.document = document,
                  .save = save,
                  .crop_frames = request.crop_frames.value_or(true),
                  .remove_redundant_pixels = request.remove_redundant_pixels.value_or(true),
                  .convert_to_srgb = ChooseConversion(document, request),
                  .is_canceled = watcher.is_canceled};
  session.show_progress = [&](int64_t done, int64_t total) {
    if (total > 0 && save != nullptr) watcher.show_progress(double(done) / double(total));
  };
  session.show_message = [&](int32_t kind, std::string text) {
    std::ranges::replace(text, '\n', ' ');  // written for a window
    if (kind != kVDMessageError) return watcher.show_warning(text);
    errors += (errors.empty() ? "" : " ") + text;
  };
  PluginAnswer answer = CallPlugin(plugin, session, action);
  if (answer.result == kVDResultCanceled && watcher.is_canceled()) throw Canceled();
  if (save != nullptr && !save->refusal.empty()) throw Failure(save->refusal);
  if (answer.result != kVDResultDone && errors.empty()) errors = DescribeResult(answer.result);
  if (!errors.empty()) throw Failure(document.name + ": " + errors);
  return answer;
}

// For all slices, unless some are chosen that the document has.
EditorDescriptor MakeChange(EditorDescriptor action, bool is_for_some) {
  action.Put(kVDKeyOperation, Enumerated{kVDTypeOperation, kVDOperationRemember});
  action.Put(kVDKeySelectedSlicesOnly, is_for_some);
  return action;
}

// Slices that are exported alone get the names that they have on a page of such images. What the export has stored is
// therefore for all slices.
void KeepForChosenSlices(VDEntryPoint plugin, Document& document, ExportRequest request, const ExportWatcher& watcher,
                         OutputFiles& output) {
  if (!request.settings.ChoosesSlices() || !request.settings.HasTargetSettings()) return;
  DropStoredSettings(document);
  request.settings.Ask(*FindTerm(kVDKeyOperation), Enumerated{kVDTypeOperation, kVDOperationRemember});
  ExportDocument(plugin, document, request, watcher, output);
}

}  // namespace

std::optional<EditorDescriptor> PrepareChange(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                                              const ExportWatcher& watcher, const EditorDescriptor& action) {
  const ExportSettings& settings = request.settings;
  if (!settings.HasTargetSettings()) return std::nullopt;
  const bool is_for_some = settings.ChoosesSlices() && !document.slices.empty();
  if (!is_for_some && settings.NamesFormat()) DropStoredSettings(document);
  if (is_for_some && !HasStoredSettings(document))  // or all slices would take what is meant for a few
    Play(plugin, document, request, watcher, MakeChange(ExportSettings().MakeAction(document), false));
  if (settings.WritesFiles() && !HasStoredSettings(document)) return std::nullopt;
  EditorDescriptor change = MakeChange(action, is_for_some);
  if (change.Find(kVDKeyFormat) == nullptr) change.Put(kVDKeyAnyFormat, settings.ListFormats(document));
  return change;
}

ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  // The window's output settings began as those of the command line, and the user has had the last word.
  const bool follows_window = AddMissingRecords(document, request.model_records);
  PutOutputSettings(document, follows_window ? OutputChoices() : request.output);

  EditorDescriptor action = request.settings.MakeAction(document);
  const EditorDescriptor asked = action;
  if (HasStoredSettings(document) || !request.settings.WritesFiles())
    if (const auto change = PrepareChange(plugin, document, request, watcher, action))
      Play(plugin, document, request, watcher, *change);
  if (!request.settings.WritesFiles()) return {{}, asked};  // the plug-in records only what it has saved

  const bool has_stored_settings = HasStoredSettings(document);
  if (has_stored_settings) RemoveTargetSettings(action);
  PutDestination(action, request.folder, request.file_name);
  SaveSession save{.output = output,
                   .is_image_folder_chosen = follows_window || request.output.IsChosen("image-folder"),
                   .typed_name = GetTypedName(document, request),
                   .usual_folder = request.folder};
  const PluginAnswer answer = Play(plugin, document, request, watcher, action, &save);
  if (save.files.empty()) throw Failure(document.name + ": nothing was saved");
  if (!has_stored_settings && request.updates_document) KeepForChosenSlices(plugin, document, request, watcher, output);
  // The plug-in records the settings of one slice, which would replace those of all others.
  const bool records_one_of_many = has_stored_settings && !document.slices.empty();
  ExportResult done{std::move(save.files), records_one_of_many ? asked : answer.recorded};
  if (done.recorded.size() > 0) PutDestination(done.recorded, request.folder, request.file_name);
  return done;
}
