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

bool TakeSettingsOfSlices(Document& document, const ModelDocument& model) {
  const auto found = model.records.find(kOptimizationRecord);
  const auto lie_together = [](const Slice& a, const Slice& b) {
    return std::tie(a.left, a.top, a.width, a.height) == std::tie(b.left, b.top, b.width, b.height);
  };
  if (found == model.records.end() || !std::ranges::equal(document.slices, model.slices, lie_together)) return false;
  for (size_t i = 0; i < model.slices.size(); ++i)
    document.slices[i].group = model.slices[i].group;  // under which they are stored
  document.records.insert(*found);
  return true;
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
