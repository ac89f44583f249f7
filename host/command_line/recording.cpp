#include "host/command_line/recording.h"

#include <algorithm>
#include <span>

#include "host/actions/term_values.h"
#include "host/command_line/action_file.h"
#include "host/command_line/destination.h"
#include "host/command_line/option_effects.h"
#include "host/command_line/terminal_text.h"
#include "host/export/plugin_call.h"
#include "host/names.h"

namespace fs = std::filesystem;

namespace {

// The name that the user gave; empty for the document's own. The plug-in fits it for other systems, but records it as
// it was typed. A replay is to replace this file, not to write another one beside it.
std::string GetWrittenName(const Document& document, const ExportResult& result) {
  if (result.recorded.Get<bool>(kVDKeyDestinationIsFolder)) return "";
  const fs::path typed = GetPath(result.recorded.Get<Alias>(kVDKeyDestination));
  const bool names_file = !IsCut(document) || IsPageName(typed);
  for (const WrittenFile& file : result.files) {
    const fs::path name = file.path.filename();
    const bool is_beside = file.path == (result.folder / name).lexically_normal();
    if (names_file && is_beside && name.extension() == typed.extension()) return name;
  }
  return typed.filename();
}

// Chosen slices that were drawn in this run.
std::string ListNewSlices(const std::vector<Slice>& slices, const EditorDescriptor& recorded) {
  std::vector<std::string> names;
  for (const ActionValue& number : recorded.Get<ActionList>(kVDKeySelectedSlices))
    for (const Slice& slice : slices)
      if (slice.said.empty() && number == ActionValue(slice.id)) names.push_back(GetLabel(slice));
  return JoinNames(names);
}

}  // namespace

Recording::Recording(const CommandLine& command) : command_(command), missing_(ListUnrecordedOptions(command)) {}

void Recording::AddWindow(const Document& document, const DocumentRequest& request, const WindowResult& result) {
  if (command_.record.empty() || result.recorded.size() == 0) return;
  Begin(document, request, result, result.recorded);
  const auto keeps_them = [&](const fs::path& source) {
    return request.asked.UpdatesFile(source, source == command_.sources[0]);
  };
  if (!std::ranges::all_of(command_.sources, keeps_them)) {
    if (result.chosen_loops) missing_.insert("loops");
    if (result.has_changed_output) missing_.insert("output settings");
    if (settings_.Find(kVDKeyHorizontalScale) != nullptr && !IsResampledAsInReplay(document))
      missing_.insert("resampling method");
  }
  // A replay converts what won't carry its profile.
  const bool is_unusual = result.convert_to_srgb == int(settings_.Get<bool>(kVDKeyEmbedProfile));
  if (is_unusual && !request.asked.convert_to_srgb && !document.profile.empty()) missing_.insert("choice about sRGB");
  const bool is_updated = request.updates_file && result.has_changed_document;
  const std::string lost_slices = is_updated || !IsCut(document) ? "" : ListNewSlices(document.slices, settings_);
  if (!lost_slices.empty())
    remarks_.insert(document.GetSource().string() + ": its file doesn't get the slice " + lost_slices +
                    ", and a replay won't find it");
  if (!result.recorded_slices.empty())
    remarks_.insert("the recording holds the settings of " + result.recorded_slices[0] + ", and not those of " +
                    JoinNames(std::span(result.recorded_slices).subspan(1)));
}

void Recording::Add(const Document& document, const DocumentRequest& request, const ExportResult& result) {
  if (command_.record.empty() || result.recorded.size() == 0) return;
  using enum ExportResult::Settings;
  const ExportSettings& asked = request.asked.settings;
  const ActionValue* format = asked.Find(kVDKeyFormat);
  // Each document got the format that suits it, and is to get it again. "png" is either kind.
  const bool is_open = asked.LeavesFormatOpen() && (command_.HasSeveralDocuments() || format != nullptr);
  EditorDescriptor own = result.recorded;
  if (result.settings == kMixed || (is_open && result.settings == kAsked)) asked.ReduceToNamed(document, own);
  if (is_open && format != nullptr) own.Put(kTextKeyFormat, *format);
  if (asked.ChoosesSlices())  // which a picture without slices can't name
    own.Put(kVDKeySelectedSlices, *asked.Find(kVDKeySelectedSlices));
  if (settings_.size() == 0) Begin(document, request, result, own);
  if (result.settings != kMixed && HaveSameTargetSettings(settings_, own)) return;
  asked.ReduceToNamed(document, settings_);
  remarks_.insert("the recording holds only what was asked for, and not the settings that documents have stored");
}

void Recording::Begin(const Document& document, const DocumentRequest& request, const ExportResult& result,
                      EditorDescriptor settings) {
  settings_ = std::move(settings);
  if (result.has_edited_colors) missing_.insert("edited colours");
  if (result.files.empty()) return;
  for (Key key : {kVDKeyDestinationIsFolder, kVDKeyDestination}) settings_.Remove(key);
  const ExportRequest& asked = request.asked;
  if (!command_.has_window && GetDestination(asked).empty()) return;  // a replay takes the current folder
  const std::string name = GetWrittenName(document, result);
  // A name that is kept for another document stays in that folder.
  const bool is_for_other = name.empty() && result.folder == asked.folder && asked.IsNameOfOther(document.name);
  // Only text can say whose a name is.
  const bool is_for_any = command_.record.extension() == ".bin" && (is_for_other || command_.HasSeveralDocuments());
  const std::string file = is_for_any ? "" : is_for_other ? asked.file_name : name;
  settings_.Put(kVDKeyDestinationIsFolder, file.empty());
  settings_.Put(kVDKeyDestination, MakeAlias((result.folder / file).lexically_normal().native()));
  if (!file.empty()) settings_.Put(kTextKeyDestinationOwner, is_for_other ? asked.name_owner : document.name);
}

void Recording::Write(const OutputFiles& output, std::ostream& errors) const {
  if (settings_.size() == 0) return;
  const fs::path& file = command_.record;
  if (output.IsResult(file)) throw Failure("--record would replace " + file.string() + ", which is a result");
  EditorDescriptor action = settings_;
  RecordColorsOfPalette(action);
  const std::string change = WriteActionFile(file, action);
  if (!change.empty()) Tell(errors, file.string() + ": " + change);
  for (const std::string& remark : remarks_) Tell(errors, remark);
  if (!missing_.empty()) Tell(errors, file.string() + " doesn't hold what these say: " + JoinNames(missing_));
}
