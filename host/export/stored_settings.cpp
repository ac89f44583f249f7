#include "host/export/stored_settings.h"

#include <algorithm>
#include <tuple>

#include "api/descriptor_suite.h"
#include "host/export/replay_run.h"

namespace {

// The change is for all slices, unless some are chosen that the document has.
EditorDescriptor MakeChange(EditorDescriptor action, bool is_for_some) {
  action.Put(kVDKeyOperation, Enumerated{kVDTypeOperation, kVDOperationRemember});
  action.Put(kVDKeySelectedSlicesOnly, is_for_some);
  return action;
}

}  // namespace

bool HasStoredSettings(const Document& document) { return document.records.contains(kOptimizationRecord); }

void DropStoredSettings(Document& document) { document.records.erase(kOptimizationRecord); }

std::string TakeSettingsOfSlices(Document& document, const ModelDocument& model) {
  const auto stored = model.records.find(kOptimizationRecord);
  if (model.slices.empty() || stored == model.records.end() || HasStoredSettings(document)) return "";
  const auto area = [](const Slice& slice) { return std::tuple(slice.top, slice.left, slice.width, slice.height); };
  const Slice& first = *std::ranges::min_element(model.slices, {}, area);  // whose settings the recording holds
  std::string others;
  if (IsCut(document)) {
    document.records.insert(*stored);
    for (Slice& slice : document.slices) {
      const auto same = std::ranges::find(model.slices, area(slice), area);
      const bool is_there = same != model.slices.end();
      slice.group = is_there ? same->group : first.group;  // under which they are stored
      if (!is_there) others += (others.empty() ? " for slices that lie elsewhere: " : ", ") + GetLabel(slice);
    }
    if (others.empty()) return "";
  }
  if (!model.has_different_slices) return "";
  return "it gets the settings of the slice " + GetLabel(first) + " of " + model.name + others;
}

std::optional<EditorDescriptor> PrepareChange(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                                              const ExportWatcher& watcher, const EditorDescriptor& action) {
  const ExportSettings& settings = request.settings;
  if (!settings.HasTargetSettings()) return std::nullopt;
  const bool is_for_some = settings.ChoosesSlices() && !document.slices.empty();
  if (!is_for_some && settings.NamesFormat()) DropStoredSettings(document);
  if (is_for_some && !HasStoredSettings(document))  // or all slices would take what is meant for a few
    Replay(plugin, document, request, watcher, MakeChange(ExportSettings().MakeAction(document), false));
  if (settings.WritesFiles() && !HasStoredSettings(document)) return std::nullopt;
  EditorDescriptor change = MakeChange(action, is_for_some);
  if (change.Find(kVDKeyFormat) == nullptr) change.Put(kVDKeyAnyFormat, settings.ListFormats(document));
  return change;
}
