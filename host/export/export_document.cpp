#include "host/export/export_document.h"

#include "host/export/plugin_call.h"

namespace fs = std::filesystem;

namespace {

// Only the plug-in knows the settings that the document has stored, and so whether the profile would get lost.
int ChooseConversion(const Document& document, const ExportRequest& request) {
  if (request.convert_to_srgb) return *request.convert_to_srgb;
  return document.profile.empty() ? 0 : kVDConvertUnlessEmbedded;
}

// Messages speak of the place that the user knows.
std::string Replace(std::string text, const std::string& from, const std::string& to) {
  for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
  return text;
}

}  // namespace

ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  EditorDescriptor action = request.settings.MakeAction(document);
  const bool must_write_files = IsSave(*action.Find(kVDKeyOperation));
  if (must_write_files && !request.settings.HasTargetSettings() && HasStoredSettings(document))
    for (const export_terms::Term& term : export_terms::kSettings) action.Remove(term.key);  // the document's own hold
  std::optional<StagingFolder> staging;
  if (must_write_files) staging.emplace(fs::absolute(request.folder));
  const fs::path folder = staging ? staging->path() : request.folder;
  // The window's output settings began as those of the command line, and the user has had the last word.
  const bool follows_window = AddMissingRecords(document, request.model_records);
  // Stored settings step back when the command line asks for others, unless these are to be stored as well.
  PrepareRecords(document, follows_window ? OutputChoices() : request.output,
                 request.settings.AsksForTargetSettings() && must_write_files);
  PutDestination(action, folder, request.file_name);

  std::string errors;
  Session session{.document = document,
                  .crop_frames = request.crop_frames.value_or(true),
                  .remove_redundant_pixels = request.remove_redundant_pixels.value_or(true),
                  .convert_to_srgb = ChooseConversion(document, request),
                  .is_canceled = watcher.is_canceled};
  session.show_progress = [&](int64_t done, int64_t total) {
    if (total > 0) watcher.show_progress(double(done) / double(total));
  };
  session.show_message = [&](int32_t kind, const std::string& message) {
    const std::string text = Replace(message, folder, request.folder);
    if (kind != kVDMessageError) return watcher.show_warning(text);
    errors += (errors.empty() ? "" : " ") + text;
  };
  const PluginAnswer answer = CallPlugin(plugin, session, action);
  const int16_t result = answer.result;

  if (result == kVDResultCanceled && watcher.is_canceled()) throw Canceled();
  if (result != kVDResultDone && errors.empty()) errors = DescribeResult(result);
  if (!errors.empty()) throw Failure(document.name + ": " + errors);
  ExportResult done{{}, answer.recorded};
  if (staging)
    done.files = output.Accept(*staging, request.folder, follows_window || request.output.IsChosen("image-folder"));
  if (staging && done.files.empty()) throw Failure(document.name + ": nothing was saved");
  if (done.recorded.size() > 0) PutDestination(done.recorded, request.folder, request.file_name);
  return done;
}
