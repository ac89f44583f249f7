#include "host/export/window_run.h"

#include <algorithm>

#include "api/export_keys.h"
#include "host/documents/slices_property.h"
#include "host/export/plugin_call.h"
#include "host/export/recording.h"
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

// The name that the user gave; empty for the document's own. The plug-in fits it for other systems, but records it as
// it was typed. A replay is to replace this file, not to write another one beside it.
std::string GetWrittenName(const Document& document, const EditorDescriptor& recorded, const SaveSession& save) {
  if (recorded.Get<bool>(kVDKeyDestinationIsFolder)) return "";
  const fs::path typed = GetPath(recorded.Get<Alias>(kVDKeyDestination));
  const bool names_file = !IsCut(document) || IsPageName(typed);
  for (const WrittenFile& file : save.files) {
    const fs::path name = file.path.filename();
    const bool is_beside = file.path == (save.folder / name).lexically_normal();
    if (names_file && is_beside && name.extension() == typed.extension()) return name;
  }
  return typed.filename();
}

// A place that was left as proposed stays as it was recorded, also where its name is kept for another document.
void RecordWindowPlace(const Document& document, const ExportRequest& asked, const SaveSession& save,
                       EditorDescriptor& recorded) {
  const std::string name = GetWrittenName(document, recorded, save);
  const bool is_for_other = name.empty() && save.folder == asked.folder && asked.IsNameOfOther(document.name);
  RecordPlace(save.folder, is_for_other ? asked.file_name : name, is_for_other ? asked.name_owner : document.name,
              recorded);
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

// Chosen slices that were drawn in this run.
std::string ListNewSlices(const std::vector<Slice>& slices, const EditorDescriptor& recorded) {
  std::string names;
  for (const ActionValue& number : recorded.Get<ActionList>(kVDKeySelectedSlices))
    for (const Slice& slice : slices)
      if (slice.said.empty() && number == ActionValue(slice.id)) names += (names.empty() ? "" : ", ") + GetLabel(slice);
  return names;
}

}  // namespace

WindowResult ExportInWindow(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  const ExportRequest& asked = request.asked;
  EditorDescriptor action = request.settings.MakeProposal(document);
  // Until the user chooses a format, each picture gets the one that suits it. Animations need theirs in any case, or
  // they would come out still.
  if (!request.settings.HasTargetSettings() && !HasStoredSettings(document))
    action.Put(document.frames.size() > 1 ? kVDKeyFormat : kVDKeyFirstFormat, request.settings.GetFormat(document));
  action = PrepareChange(plugin, document, request, watcher, action).value_or(action);
  PutDestination(action, asked.folder, request.file_name);
  action.Put(kVDKeyDestinationIsAsked, !asked.out.empty() || !asked.name_owner.empty());
  PutOutputSettings(document, asked.output);

  SaveSession save{.output = output, .rules = request.rules, .usual_folder = asked.folder};
  WindowSession window{.desktop = GetSuite<KVXBasicSuite>(kKVXBasicSuiteName, kKVXBasicSuiteVersion),
                       .drawers = GetSuite<KVXDrawerSuite>(kKVXDrawerSuiteName, kKVXDrawerSuiteVersion)};
  Session session{.document = document,
                  .save = &save,
                  .window = &window,
                  .crop_frames = asked.crop_frames.value_or(true),
                  .remove_redundant_pixels = asked.remove_redundant_pixels.value_or(true),
                  .convert_to_srgb = asked.convert_to_srgb,
                  .is_canceled = watcher.is_canceled};
  session.show_message = [&](int32_t kind, const std::string& text) {
    window.desktop.Alert(ToAlertKind(kind), text.c_str());
  };
  const int loops = document.loops;
  const PluginAnswer answer = CallPlugin(plugin, session, action);

  const bool is_canceled = answer.result == kVDResultCanceled;
  if (answer.result != kVDResultDone && !is_canceled)
    throw Failure(document.GetSource().string() + ": " + DescribeResult(answer.result));
  WindowResult result{{.files = save.files, .recorded = answer.recorded},
                      save.folder,
                      is_canceled,
                      answer.has_changed_document,
                      document.loops != loops ? std::optional(document.loops) : std::nullopt};
  if (answer.has_edited_colors) result.lost_choices.push_back("edited colours");
  if (result.chosen_loops && !request.updates_file) result.lost_choices.push_back("loops");
  if (!result.files.empty() && result.recorded.size() > 0) {
    if (request.passes_over_recording && !AreAsReplayed(document, request, answer)) WarnOfKeptSettings(asked, watcher);
    RecordSize(document, request.settings, result.recorded);
    RecordWindowPlace(document, asked, save, result.recorded);
  }
  if (!session.stored_slices.empty()) TakeSlicesProperty(session.stored_slices, document);
  result.other_settings = DescribeRecordedSlices(answer.recorded_slices, document);
  if (request.updates_file && result.has_changed_document) {
    NumberByPlace(document.slices, result.recorded);
  } else if (IsCut(document)) {
    result.lost_slices = ListNewSlices(document.slices, result.recorded);
  }
  return result;
}

ExportRequest FollowWindow(const ExportRequest& request, const Document& document, const WindowResult& result) {
  ExportRequest next = request;
  next.settings = {};
  next.settings.Replay(result.recorded);
  if (result.folder != request.folder) next.out.clear();  // nobody has agreed to replace what lies there
  next.folder = result.folder;
  next.file_name.clear();
  next.name_owner.clear();
  if (result.chosen_loops) next.loops = result.chosen_loops;
  next.model = {document.name, document.records, IsCut(document) ? document.slices : std::vector<Slice>(),
                !result.other_settings.empty()};
  return next;
}
