#include "host/export/export_document.h"

#include <algorithm>

#include "api/descriptor_suite.h"
#include "host/actions/term_values.h"
#include "host/export/plugin_call.h"

namespace {

// Only the plug-in knows the settings that the document has stored, and so whether the profile would get lost.
int ChooseConversion(const Document& document, const ExportRequest& request) {
  if (request.convert_to_srgb) return *request.convert_to_srgb;
  return document.profile.empty() ? 0 : kVDConvertUnlessEmbedded;
}

// A document that holds nothing yet would take the settings of a few slices for all of them. Stores what the others
// have by themselves.
void StoreUsualSettings(VDEntryPoint plugin, Document& document, const ExportWatcher& watcher, OutputFiles& output) {
  ExportRequest request;
  request.settings.Replay(ExportSettings().MakeAction(document));
  request.settings.Ask(*FindTerm(kVDKeyOperation), Enumerated{kVDTypeOperation, kVDOperationRemember});
  ExportDocument(plugin, document, request, watcher, output);
}

// Without settings those hold that the document has stored.
EditorDescriptor MakeActionFor(const Document& document, const ExportSettings& settings) {
  EditorDescriptor action = settings.MakeAction(document);
  if (!settings.HasTargetSettings() && (!settings.WritesFiles() || HasStoredSettings(document)))
    for (const export_terms::Term& term : export_terms::kSettings) action.Remove(term.key);
  return action;
}

// Stored settings step back when the command line asks for others, or when others are to be stored for all slices.
bool ReplacesStoredSettings(const ExportSettings& settings) {
  return settings.WritesFiles() ? settings.AsksForTargetSettings()
                                : settings.HasTargetSettings() && !settings.ChoosesSlices();
}

// Images of slices have names of their own.
std::string GetTypedName(const Document& document, const ExportRequest& request) {
  const bool is_named = request.settings.WritesPage() || document.slices.empty();
  return is_named && !request.output.IsChosen("name-rules") ? request.file_name : "";
}

}  // namespace

ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  const ExportSettings& settings = request.settings;
  const bool must_write_files = settings.WritesFiles(), has_settings = settings.HasTargetSettings();
  if (!must_write_files && has_settings && settings.ChoosesSlices() && !HasStoredSettings(document))
    StoreUsualSettings(plugin, document, watcher, output);
  EditorDescriptor action = MakeActionFor(document, settings);
  // The window's output settings began as those of the command line, and the user has had the last word.
  const bool follows_window = AddMissingRecords(document, request.model_records);
  PrepareRecords(document, follows_window ? OutputChoices() : request.output, ReplacesStoredSettings(settings));
  if (!must_write_files && !has_settings) return {{}, std::move(action)};  // the page's are in the records
  const EditorDescriptor remembered = action;
  PutDestination(action, request.folder, request.file_name);

  std::string errors;
  SaveSession save{.output = output,
                   .is_image_folder_chosen = follows_window || request.output.IsChosen("image-folder"),
                   .typed_name = GetTypedName(document, request),
                   .usual_folder = request.folder};
  Session session{.document = document,
                  .save = must_write_files ? &save : nullptr,
                  .crop_frames = request.crop_frames.value_or(true),
                  .remove_redundant_pixels = request.remove_redundant_pixels.value_or(true),
                  .convert_to_srgb = ChooseConversion(document, request),
                  .is_canceled = watcher.is_canceled};
  session.show_progress = [&](int64_t done, int64_t total) {
    if (total > 0) watcher.show_progress(double(done) / double(total));
  };
  session.show_message = [&](int32_t kind, std::string text) {
    std::ranges::replace(text, '\n', ' ');  // written for a window
    if (kind != kVDMessageError) return watcher.show_warning(text);
    errors += (errors.empty() ? "" : " ") + text;
  };
  const PluginAnswer answer = CallPlugin(plugin, session, action);
  const int16_t result = answer.result;

  if (result == kVDResultCanceled && watcher.is_canceled()) throw Canceled();
  if (!save.refusal.empty()) throw Failure(save.refusal);
  if (result != kVDResultDone && errors.empty()) errors = DescribeResult(result);
  if (!errors.empty()) throw Failure(document.name + ": " + errors);
  if (must_write_files && save.files.empty()) throw Failure(document.name + ": nothing was saved");
  if (!must_write_files) return {{}, remembered};  // the plug-in records only what it has saved
  ExportResult done{std::move(save.files), answer.recorded};
  if (done.recorded.size() > 0) PutDestination(done.recorded, request.folder, request.file_name);
  return done;
}
