#include "host/export/window_run.h"

#include <algorithm>

#include "api/export_keys.h"
#include "host/documents/slices_property.h"
#include "host/export/plugin_call.h"
#include "host/export/stored_settings.h"
#include "host/suites/window_library.h"

namespace fs = std::filesystem;

namespace {

template <typename Suite>
const Suite& GetSuite(const char* name, int32_t version) {
  const void* table = FindSuiteOfWindow(name, version);
  if (table == nullptr) throw Failure("the window module doesn't belong to this program");
  return *static_cast<const Suite*>(table);
}

int32_t ToAlertKind(int32_t message_kind) {
  return message_kind == kVDMessageError     ? kKVXAlertError
         : message_kind == kVDMessageWarning ? kKVXAlertWarning
                                             : kKVXAlertNote;
}

// Recordings name slices by their numbers, and in a document file these are their places. The plug-in has numbered
// those that were automatic before in its own way.
void NumberByPlace(std::vector<Slice>& slices, EditorDescriptor& recorded) {
  ActionList chosen = recorded.Get<ActionList>(kVDKeySelectedSlices);
  for (ActionValue& number : chosen) {
    const auto slice = std::ranges::find(slices, number, [](const Slice& each) { return ActionValue(each.id); });
    if (slice != slices.end()) number = int32_t(slice - slices.begin()) + 1;
  }
  if (!chosen.empty()) recorded.Put(kVDKeySelectedSlices, std::move(chosen));
  for (int place = 0; Slice & slice : slices) slice.id = ++place;
}

}  // namespace

WindowResult ExportInWindow(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  const ExportRequest& asked = request.asked;
  EditorDescriptor action = request.settings.MakeProposal(document);
  // Until the user chooses a format, each picture gets the one that suits it, and a document, which keeps the format
  // but not the size, the one that suits it whole. Animations need theirs in any case, or they would come out still.
  if (!request.settings.HasTargetSettings() && !HasStoredSettings(document))
    action.Put(document.frames.size() > 1 ? kVDKeyFormat : kVDKeyFirstFormat,
               (request.updates_file ? ExportSettings() : request.settings).GetFormat(document));
  action = PrepareChange(plugin, document, request, watcher, action).value_or(action);
  PutDestination(action, asked.folder, request.file_name);
  action.Put(kVDKeyDestinationIsAsked, !asked.out.empty() || !asked.name_owner.empty());
  PutOutputSettings(document, request.output);

  SaveSession save{.output = output, .rules = request.rules, .usual_folder = asked.folder};
  WindowSession window{.desktop = GetSuite<KVXBasicSuite>(kKVXBasicSuiteName, kKVXBasicSuiteVersion),
                       .drawers = GetSuite<KVXDrawerSuite>(kKVXDrawerSuiteName, kKVXDrawerSuiteVersion)};
  Session session{.document = document,
                  .save = &save,
                  .window = &window,
                  .crop_frames = asked.crop_frames,
                  .remove_redundant_pixels = asked.remove_redundant_pixels,
                  .convert_to_srgb = asked.convert_to_srgb,
                  .is_canceled = watcher.is_canceled};
  session.show_message = [&](int32_t kind, const std::string& text) {
    window.desktop.Alert(ToAlertKind(kind), text.c_str());
  };
  PluginAnswer answer = CallPlugin(plugin, session, action);

  if (answer.result != kVDResultDone && answer.result != kVDResultCanceled)
    throw Failure(document.GetSource().string() + ": " + DescribeResult(answer.result));
  if (!save.files.empty()) {
    if (request.passes_over_recording && !AreAsRecorded(document, request, answer.recorded, save))
      WarnOfKeptSettings(document, asked, watcher);
    RecordPixels(document, request.settings, answer.recorded);
  }
  if (!session.stored_slices.empty()) TakeSlicesProperty(session.stored_slices, document);
  WindowResult result{{save.files, save.folder, answer.recorded, save.has_edited_colors},
                      answer.has_changed_document,
                      save.has_changed_output,
                      session.chosen_loops,
                      session.convert_to_srgb,
                      NameSlices(document, save.recorded_slices)};
  if (request.updates_file && result.has_changed_document) NumberByPlace(document.slices, result.recorded);
  return result;
}

ExportRequest FollowWindow(const ExportRequest& request, const Document& document, const WindowResult& result) {
  ExportRequest next = request;
  next.settings = {};
  next.settings.Replay(result.recorded);
  if (result.folder != request.folder) next.out.clear();  // nobody has agreed to replace what lies there
  next.folder = result.folder;
  if (result.folder != request.folder || !request.IsNameOfOther(document.name)) {  // or it may be for one of these
    next.file_name.clear();
    next.name_owner.clear();
  }
  if (result.chosen_loops) next.loops = result.chosen_loops;
  next.model = {document.name,
                document.records,
                IsCut(document) ? document.slices : std::vector<Slice>(),
                HasStoredSettings(document) && !result.recorded_slices.empty(),
                result.has_changed_output,
                result.convert_to_srgb};
  return next;
}
