#include "plugin/action/recorded_run.h"

#include <algorithm>
#include <vector>

#include "document/settings/default_output_settings.h"
#include "framework/core/framework_host.h"
#include "plugin/editor/host_color_picker.h"
#include "plugin/editor/host_document_records.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/stored_channels.h"

namespace {

bool LacksStoredChannel(const VDExportRecord& record, const COptimizationSettings& settings) {
  std::vector<int32_t> channels;
  for (const VDChannel* channel = record.document->alphas; channel; channel = channel->next)
    channels.push_back(channel->alpha_id);
  const auto is_gone = [&](const ZonedInfo& zone) {
    return zone.HasChannel() && FindStoredChannel(channels, zone.channel_id) == ZonedInfo::kNoChannel;
  };
  return std::ranges::any_of(settings.GetEntries(),
                             [&](const auto& entry) { return std::ranges::any_of(entry.second.zones.zones, is_gone); });
}

}  // namespace

RecordedExport ReadBeforeDocument(const VDExportRecord& record, const ImageSource& source) {
  const TargetSettings last = GetLastUsedTargetSettings();
  RecordedExport recorded = ReadExportDescriptor(record, source, last);
  // Another format begins as it was last used itself: its colours aren't those of the format before.
  if (const FileFormat format = recorded.settings.file_format; format != last.file_format)
    recorded = ReadExportDescriptor(record, source, GetLastUsedTargetSettings(format));
  for (const NanoTrellis::StringKey& complaint : recorded.complaints)
    DisplayAlert(NanoTrellis::LocalizeStringKey(complaint), false);
  return recorded;
}

FirstSettings GetFirstSettings(const RecordedExport& recorded, const ImageSource& source) {
  TargetSettings settings = WithoutPicture(recorded.settings);
  if (source.HasTransparency()) {
    if (settings.file_format == FileFormat::kJPEG) ConvertTargetSettingsToFormat(settings, FileFormat::kPNG24);
    settings.SetTransparency(true);
  } else {  // the matte of an earlier picture would only colour the page
    const TargetSettings usual = MakeDefaultSettings(settings.file_format);
    settings.matte_color = usual.matte_color;
    settings.no_matte_color = usual.no_matte_color;
  }
  return {settings, GetDefaultOutputSettings(), GetPreferredInterpolationMethod(), recorded.selected_slices};
}

void PrepareDocument(const VDExportRecord& record, bool has_dialog, CImageDocument& document) {
  document.SetNoDialog(!has_dialog);
  document.SetForegroundColor(GetEditorColor(record.color_services, kVDColorForeground));
  document.SetBackgroundColor(GetEditorColor(record.color_services, kVDColorBackground));
  if (document.GetStoredRecords().has_damaged_slices)
    DisplayWarning("$$$/Err/Trimwell/DamagedSlices=Some slices of this document are damaged and were left out.");
  if (document.GetStoredRecords().has_damaged_settings)
    DisplayWarning(
        "$$$/Err/Trimwell/DamagedSettings=The settings stored in this document are damaged and were left out.");
  if (const auto& stored = document.GetStoredRecords().optimization; stored && LacksStoredChannel(record, *stored))
    DisplayWarning(
        "$$$/Err/Trimwell/StoredChannelNotFound=The document has lost a channel that steers its stored settings.");
  if (GetHostNumber(record, kVDPropertyCopiedSettings).value_or(0) == 0) return;
  TargetSettingsMap settings = document.GetOptimizationSettings().GetEntries();
  for (auto& [key, target] : settings) target = target.WithoutPaletteEdits();
  document.SetTargetSettingsMap(settings);
}

bool ApplySettings(const VDExportRecord& record, const RecordedExport& recorded, CImageDocument& document) {
  if (!recorded.applies) return false;
  const bool is_new = !document.GetStoredRecords().optimization;
  TargetSettingsMap changed;
  if (recorded.only_remembers ? recorded.remembers_for_all : is_new)
    changed = document.GetOptimizationSettings().GetEntries();
  else if (recorded.only_remembers || (document.IsNoDialog() && !document.HasSeveralSlices()))
    for (SliceGroupID key : document.GetSelectedTargetKeys()) changed[key] = document.GetTargetSettings(key);
  for (auto& [key, settings] : changed)
    settings = ReadExportDescriptor(record, document.GetImageSource(), settings).settings;
  document.SetTargetSettingsMap(changed);
  return !changed.empty();
}

void RecordIfPossible(const std::function<void()>& record) {
  try {
    record();
  } catch (...) {
    DisplayWarning("$$$/Err/Trimwell/NotRecorded=The export is done, but could not be recorded.");
  }
}

FilePath GetTargetFile(const FilePath& destination, const CImageDocument& document) {
  return destination.IsFolder() ? FilePath(MakeDirectoryPath(destination.GetText()), document.GetDefaultOutputName())
                                : destination;
}
