#include "host/export/export_document.h"

#include <algorithm>

#include "host/export/plugin_call.h"

namespace {

// Only the plug-in knows the settings that the document has stored, and so whether the profile would get lost.
int ChooseConversion(const Document& document, const ExportRequest& request) {
  if (request.convert_to_srgb) return *request.convert_to_srgb;
  return document.profile.empty() ? 0 : kVDConvertUnlessEmbedded;
}

}  // namespace

ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  EditorDescriptor action = request.settings.MakeAction(document);
  const bool must_write_files = IsSave(*action.Find(kVDKeyOperation));
  if (must_write_files && !request.settings.HasTargetSettings() && HasStoredSettings(document))
    for (const export_terms::Term& term : export_terms::kSettings) action.Remove(term.key);  // the document's own hold
  // The window's output settings began as those of the command line, and the user has had the last word.
  const bool follows_window = AddMissingRecords(document, request.model_records);
  // Stored settings step back when the command line asks for others, unless these are to be stored as well.
  PrepareRecords(document, follows_window ? OutputChoices() : request.output,
                 request.settings.AsksForTargetSettings() && must_write_files);
  PutDestination(action, request.folder, request.file_name);

  std::string errors;
  SaveSession save{.output = output,
                   .is_image_folder_chosen = follows_window || request.output.IsChosen("image-folder"),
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
  ExportResult done{std::move(save.files), answer.recorded};
  if (done.recorded.size() > 0) PutDestination(done.recorded, request.folder, request.file_name);
  return done;
}
