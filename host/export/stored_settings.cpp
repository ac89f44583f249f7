#include "host/export/stored_settings.h"

#include <algorithm>
#include <tuple>

#include "api/descriptor_suite.h"
#include "host/actions/term_values.h"
#include "host/export/replay_run.h"

namespace {

// The change is for all slices, unless some are chosen that the document has.
EditorDescriptor MakeChange(EditorDescriptor action, bool is_for_some) {
  action.Put(kVDKeyOperation, Enumerated{kVDTypeOperation, kVDOperationRemember});
  // Save in a window begins with a few slices where these were to be saved, but not where they only were changed.
  if (!is_for_some || action.Find(kVDKeySelectedSlicesOnly) != nullptr)
    action.Put(kVDKeySelectedSlicesOnly, is_for_some);
  return action;
}

std::tuple<int, int, int, int> GetArea(const Slice& slice) {
  return {slice.top, slice.left, slice.width, slice.height};
}

// Gives each slice the number of the model's in its place, under which its settings are stored. Answers those that lie
// elsewhere: they get free numbers, since slices with the same one share their colours.
std::vector<const Slice*> TakeGroups(std::vector<Slice>& slices, const std::vector<Slice>& model) {
  std::vector<const Slice*> others;
  int free = 1;
  for (Slice& slice : slices) {
    const auto same = std::ranges::find(model, GetArea(slice), GetArea);
    if (same == model.end()) {
      while (std::ranges::count(model, free, &Slice::group) > 0) ++free;
      others.push_back(&slice);
    }
    slice.group = same == model.end() ? free++ : same->group;
  }
  return others;
}

}  // namespace

void TakeSettingsOfSlices(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                          const ExportWatcher& watcher) {
  const ModelDocument& model = request.model;
  if (!model.has_different_slices || HasStoredSettings(document)) return;
  std::string names;
  if (IsCut(document)) {
    ActionList others;
    for (const Slice* slice : TakeGroups(document.slices, model.slices)) {
      others.emplace_back(slice->id);
      names += (names.empty() ? " for slices that lie elsewhere: " : ", ") + GetLabel(*slice);
    }
    document.records[kOptimizationRecord] = model.records.at(kOptimizationRecord);
    document.has_copied_settings = true;
    if (!others.empty()) {
      EditorDescriptor change = MakeChange(request.settings.MakeAction(document), true);
      change.Put(kVDKeySelectedSlices, std::move(others));
      Replay(plugin, document, request, watcher, change);
    }
    if (names.empty()) return;
  }
  const Slice& first = *std::ranges::min_element(model.slices, {}, GetArea);  // whose settings the recording holds
  watcher.show_warning("it gets the settings of the slice " + GetLabel(first) + " of " + model.name + names);
}

bool AreAsRecorded(const Document& document, const DocumentRequest& request, const EditorDescriptor& recorded,
                   const SaveSession& save) {
  if (!save.recorded_slices.empty()) return false;
  if (!request.passes_over_recording) return true;
  ExportSettings replayed = request.asked.settings, saved;
  replayed.Ask(*FindTerm(kVDKeyFormat), replayed.GetFormat(document));  // what it leaves out is then as by default
  saved.Replay(recorded);
  return HaveSameTargetSettings(replayed.MakeAction(document), saved.MakeAction(document));
}

void WarnOfKeptSettings(const Document& document, const ExportRequest& asked, const ExportWatcher& watcher) {
  const DocumentRecords& model = asked.model.records;  // of this run's window
  const auto chosen = model.find(kOptimizationRecord);
  const bool has_chosen = chosen != model.end() && chosen->second == document.records.at(kOptimizationRecord);
  if (has_chosen || document.has_copied_settings) return;
  const std::string remedy =
      model.empty() ? "--remember gives them those of " + asked.replay.string() : "open it alone to change them";
  watcher.show_warning("its slices keep the settings that they have stored; " + remedy);
}

std::optional<EditorDescriptor> PrepareChange(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                                              const ExportWatcher& watcher, const EditorDescriptor& action) {
  const ExportSettings& settings = request.settings;
  if (!settings.HasTargetSettings()) return std::nullopt;
  const bool is_for_some = settings.ChoosesSlices() && !document.slices.empty();
  if (!is_for_some && settings.NamesFormat()) document.records.erase(kOptimizationRecord);
  if (is_for_some && !HasStoredSettings(document))  // or all slices would take what is meant for a few
    Replay(plugin, document, request.asked, watcher, MakeChange(ExportSettings().MakeAction(document), false));
  if (settings.WritesFiles() && !HasStoredSettings(document)) return std::nullopt;
  EditorDescriptor change = MakeChange(action, is_for_some);
  if (change.Find(kVDKeyFormat) == nullptr) change.Put(kVDKeyAnyFormat, settings.ListFormats(document));
  return change;
}
