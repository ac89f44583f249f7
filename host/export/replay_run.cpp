#include "host/export/replay_run.h"

#include <algorithm>

PluginAnswer Replay(VDEntryPoint plugin, Document& document, const ExportRequest& request, const ExportWatcher& watcher,
                    const EditorDescriptor& action, SaveSession* save) {
  std::string errors;
  Session session{.document = document,
                  .save = save,
                  .crop_frames = request.crop_frames,
                  .remove_redundant_pixels = request.remove_redundant_pixels,
                  .convert_to_srgb = request.model.convert_to_srgb.value_or(
                      request.convert_to_srgb.value_or(kVDConvertUnlessEmbedded)),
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
  if (save != nullptr && !save->refusal.empty()) throw Failure(document.GetSource().string() + ": " + save->refusal);
  if (answer.result != kVDResultDone && errors.empty()) errors = DescribeResult(answer.result);
  if (errors.empty()) return answer;
  const std::string text = document.GetSource().string() + ": " + errors;
  if (answer.result == kVDResultMemoryFull) throw OutOfMemory(text);
  throw Failure(text);
}
