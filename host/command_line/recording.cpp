#include "host/command_line/recording.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "host/actions/term_values.h"
#include "host/command_line/action_file.h"
#include "host/command_line/option_effects.h"
#include "host/command_line/terminal_text.h"

namespace fs = std::filesystem;

namespace {

double GetScaledSide(int side, const EditorDescriptor& settings, Key scale) {
  const double percent = settings.Get<UnitNumber>(scale).value;
  return percent == 0 ? side : std::max(1.0, side * percent / 100);
}

// Adds the size in pixels that was asked for, unless it was changed in the window.
void RecordSize(const Document& document, const ExportSettings& settings, EditorDescriptor& recorded) {
  constexpr double kRounding = 0.51;  // to whole pixels
  const auto is_changed = [&](int side, Key scale) {
    const double asked = GetScaledSide(side, settings.GetAsked(), scale);
    return std::abs(asked - GetScaledSide(side, recorded, scale)) > kRounding;
  };
  if (is_changed(document.width, kVDKeyHorizontalScale) || is_changed(document.height, kVDKeyVerticalScale)) return;
  for (Key key : {kTextKeyWidth, kTextKeyHeight})
    if (const ActionValue* pixels = settings.Find(key)) recorded.Put(key, *pixels);
}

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
  std::string names;
  for (const ActionValue& number : recorded.Get<ActionList>(kVDKeySelectedSlices))
    for (const Slice& slice : slices)
      if (slice.said.empty() && number == ActionValue(slice.id)) names += (names.empty() ? "" : ", ") + GetLabel(slice);
  return names;
}

}  // namespace

void Recording::AddWindow(const Document& document, const DocumentRequest& request, const WindowResult& result) {
  if (result.recorded.size() == 0) return;
  is_final_ = true;
  settings_ = result.recorded;
  RecordSizeAndPlace(document, request, result, settings_);
  if (command_.record.empty()) return;
  const bool is_updated = request.updates_file && result.has_changed_document;
  const std::string lost_slices = is_updated || !IsCut(document) ? "" : ListNewSlices(document.slices, settings_);
  if (!lost_slices.empty())
    Tell(errors_, document.GetSource().string() + ": its file doesn't get the slice " + lost_slices +
                      ", and a replay won't find it");
  Write();
  const std::vector<std::string>& slices = result.recorded_slices;
  const bool is_one = slices.size() == 2 && slices[1] != kAutomaticSlices;
  if (!slices.empty())
    Tell(errors_, "the recording holds the settings of " + slices[0] + "; " + JoinNames(std::span(slices).subspan(1)) +
                      (is_one ? " has others" : " have others"));
  TellOfMissing(result.has_edited_colors, result.chosen_loops && !request.updates_file);
}

void Recording::Add(const Document& document, const DocumentRequest& request, const ExportResult& result) {
  if (command_.record.empty() || is_final_ || result.recorded.size() == 0) return;
  const ExportSettings& asked = request.asked.settings;
  // What this document would say alone.
  EditorDescriptor own = result.holds_for_all ? result.recorded : asked.MakeAction(document);
  for (const export_terms::Term& term : export_terms::kSaveTerms)
    if (const ActionValue* value = result.recorded.Find(term.key)) own.Put(term.key, *value);
  RecordSizeAndPlace(document, request, result, own);
  // Each document got the format that suits it, and is to get it again. "png" is either kind.
  const ActionValue* format = asked.Find(kVDKeyFormat);
  const bool is_open = asked.LeavesFormatOpen() && (command_.sources.size() > 1 || format != nullptr);
  if (is_open && !result.holds_stored_settings) asked.RemoveUnnamed(own);
  if (is_open && format != nullptr) own.Put(kTextKeyFormat, *format);

  const bool is_first = settings_.size() == 0;
  const bool has_stored = are_stored_ || result.holds_stored_settings;
  std::string different;
  if (!result.holds_for_all && !request.passes_over_recording && !asked.NamesFormat()) different = "slices";
  if (!is_first && has_stored && !HaveSameTargetSettings(settings_, own)) different = "documents";
  if (!is_first && different.empty()) return;
  if (is_first) settings_ = std::move(own);
  are_stored_ = has_stored;
  is_final_ = !different.empty();
  if (is_final_) asked.RemoveUnnamed(settings_);
  Write();
  if (is_final_)
    Tell(errors_, "the recording holds only what was asked for: the " + different + " have different settings");
  if (is_first) TellOfMissing(result.has_edited_colors && result.holds_for_all, false);
}

void Recording::RecordSizeAndPlace(const Document& document, const DocumentRequest& request, const ExportResult& result,
                                   EditorDescriptor& recorded) const {
  if (result.files.empty()) return;
  const ExportRequest& asked = request.asked;
  RecordSize(document, request.settings, recorded);
  for (Key key : {kVDKeyDestinationIsFolder, kVDKeyDestination}) recorded.Remove(key);
  const bool has_place = command_.has_window || !asked.out.empty() || !asked.settings.GetRecordedDestination().empty();
  if (!has_place) return;  // a replay takes the current folder
  const std::string name = GetWrittenName(document, result);
  // A name that is kept for another document stays in that folder.
  const bool is_for_other = name.empty() && result.folder == asked.folder && asked.IsNameOfOther(document.name);
  const std::string& file = is_for_other ? asked.file_name : name;
  recorded.Put(kVDKeyDestinationIsFolder, file.empty());
  recorded.Put(kVDKeyDestination, MakeAlias((result.folder / file).lexically_normal().native()));
  if (!file.empty()) recorded.Put(kTextKeyDestinationOwner, is_for_other ? asked.name_owner : document.name);
}

void Recording::Write() const {
  const fs::path& file = command_.record;
  if (output_.IsResult(file)) throw Failure("--record would replace " + file.string() + ", which is a result");
  EditorDescriptor action = settings_;
  RecordColorsOfPalette(action);
  const std::string change = WriteActionFile(file, action);
  if (!change.empty()) Tell(errors_, file.string() + ": " + change);
}

void Recording::TellOfMissing(bool has_edited_colors, bool has_chosen_loops) const {
  std::vector<std::string> missing = ListUnrecordedOptions(command_);
  if (has_edited_colors) missing.push_back("edited colours");
  if (has_chosen_loops) missing.push_back("loops");
  if (!missing.empty()) Tell(errors_, command_.record.string() + " doesn't hold what these say: " + JoinNames(missing));
}
