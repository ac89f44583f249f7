#include "plugin/action/export_descriptor_reader.h"

#include <algorithm>
#include <cmath>

#include "document/settings/plugin_folders.h"
#include "foundation/rounding.h"
#include "foundation/streams/read_stream.h"
#include "foundation/text/native_text.h"
#include "plugin/action/action_descriptor.h"
#include "plugin/action/recorded_terms.h"
#include "plugin/editor/host_document_records.h"
#include "target_settings/last_used_settings.h"

using namespace export_terms;

namespace {

template <class Code>
void ReadEnumerated(const ActionDescriptor& recorded, uint32_t key, Code unknown, Code& setting) {
  if (const auto value = recorded.GetEnumerated(key))
    setting = Code(LookupEnumCode(FindSetting(key).enumeration.values, *value, int32_t(unknown)));
}

// White noise has no pattern of its own.
void ReadDither(const ActionDescriptor& recorded, uint32_t key, DitherAlgorithm unknown, DitherAlgorithm& setting) {
  constexpr DitherAlgorithm kWhiteNoise{3};
  ReadEnumerated(recorded, key, unknown, setting);
  if (setting == kWhiteNoise) setting = DitherAlgorithm::kNoise;
}

void ReadColorTable(const ActionDescriptor& recorded, ColorTable& colors) {
  const auto data = recorded.GetData(kVDKeyCustomPalette);
  if (!data) return;
  try {
    SReadStream stream(*data, std::endian::big);
    colors = ColorTable::Read(stream);
  } catch (const NanoTrellis::BaseException&) {  // damaged: the colours stay
  }
}

void ReadReduction(const ActionDescriptor& recorded, RecordedExport& result) {
  TargetSettings& settings = result.settings;
  ReadEnumerated(recorded, kVDKeyReduction, ReductionAlgorithm::kSelective, settings.reduction_algorithm);
  if (recorded.GetEnumerated(kVDKeyReduction)) settings.is_palette_shared = true;
  ReadColorTable(recorded, settings.color_table);
  const auto name = recorded.GetString(kVDKeyNamedPalette);
  if (!name) return;
  const NanoTrellis::UnicodeString palette = UnicodeStringFromNative(*name);
  if (IsKnownPalette(palette)) {
    settings.named_palette = palette;
    return;
  }
  settings.reduction_algorithm = ReductionAlgorithm::kSelective;
  const DirectoryPath folder = GetOptimizedColorsFolder(false);
  result.complaints.push_back(
      {"$$$/Actions/Playback/ColorTableNotFound=There is no color table \"^0\" in \"^1\"; the colors were selected.",
       {palette, folder.GetUnicodePath()}});
}

void ReadZone(const ActionDescriptor& recorded, const ImageSource& source, const ZoneTerms& terms,
              RecordedExport& result) {
  ZonedInfo& zone = result.settings.zones[terms.zone];
  if (const auto name = recorded.GetString(terms.channel)) {
    const int32_t channel = source.FindAlphaChannel(UnicodeStringFromNative(*name));
    if (channel != ZonedInfo::kNoChannel || name->empty())
      zone.channel_id = channel;
    else
      result.complaints.emplace_back("$$$/Actions/Playback/ChannelNotFound=The document has no channel \"^0\".",
                                     UnicodeStringFromNative(*name));
  }
  if (terms.floor) zone.floor = std::clamp(recorded.GetInteger(terms.floor).value_or(zone.floor), 0, 100);
  zone.emphasize_text = recorded.GetBoolean(terms.emphasize_text).value_or(zone.emphasize_text);
  zone.emphasize_vectors = recorded.GetBoolean(terms.emphasize_vectors).value_or(zone.emphasize_vectors);
}

void ReadFormat(const ActionDescriptor& recorded, TargetSettings& settings) {
  auto format = recorded.GetEnumerated(kVDKeyFormat);
  if (const auto any = recorded.GetIntegers(kVDKeyAnyFormat); !format && any && !any->empty()) {
    const auto own = int32_t(LookupEnumID(kFormats, int32_t(settings.file_format), 0));
    if (std::ranges::count(*any, own) == 0) format = VDCode(any->front());
  }
  if (!format && !GetLastFileFormat()) format = recorded.GetEnumerated(kVDKeyFirstFormat);
  if (format) ConvertTargetSettingsToFormat(settings, FileFormat(LookupEnumCode(kFormats, *format, kFormats[0].code)));
}

// The format comes first, since another one changes all that both don't share.
void ReadSettings(const ActionDescriptor& recorded, const ImageSource& source, RecordedExport& result) {
  TargetSettings& settings = result.settings;
  ReadFormat(recorded, settings);
  for (const BooleanTerm& term : kBooleanTerms)
    settings.*term.field = recorded.GetBoolean(term.key).value_or(settings.*term.field);
  for (const NumberTerm& term : kNumberTerms) {
    const auto [smallest, largest] = std::pair(FindSetting(term.key).smallest, FindSetting(term.key).largest);
    if (const auto number = recorded.GetInteger(term.key))
      settings.*term.field = std::clamp(*number, int32_t(smallest), int32_t(largest));
  }
  for (const MatteTerm& term : kMatteTerms)
    if (const auto component = recorded.GetInteger(term.key))
      settings.matte_color.*term.component = uint8_t(*component);
  for (const ZoneTerms& terms : kZoneTerms) ReadZone(recorded, source, terms, result);

  ReadReduction(recorded, result);
  ReadDither(recorded, kVDKeyDither, DitherAlgorithm::kDiffusion, settings.dither_algorithm);
  ReadDither(recorded, kVDKeyTransparencyDither, DitherAlgorithm::kNone, settings.transparency_dither_algorithm);
  if (const auto transparency = recorded.GetBoolean(kVDKeyTransparency)) {
    settings.SetTransparency(*transparency);
    if (!*transparency) settings.transparency_dither_algorithm = DitherAlgorithm::kNone;
  }
  if (const auto matte = recorded.GetBoolean(kVDKeyMatte)) settings.no_matte_color = !*matte;
  if (const auto passes = recorded.GetInteger(kVDKeyPasses)) settings.progressive = *passes > 1;
  if (const auto blur = recorded.GetFloat(kVDKeyBlur); blur && std::isfinite(*blur))
    settings.blur_amount = float(std::clamp(*blur, FindSetting(kVDKeyBlur).smallest, FindSetting(kVDKeyBlur).largest));
}

double ReadScale(const ActionDescriptor& recorded, uint32_t key) {
  const double percent = recorded.GetUnitFloat(key).value_or(100);
  return percent > 0 ? std::clamp(percent, kSmallestScale, kLargestScale) : 100;
}

// A folder is recorded as such, so that it is one also when it is gone.
FilePath ReadDestination(const ActionDescriptor& recorded) {
  const std::string path = recorded.GetAlias(kVDKeyDestination).value_or("");
  return recorded.GetBoolean(kVDKeyDestinationIsFolder).value_or(false) ? FilePath(MakeDirectoryPath(path))
                                                                        : MakeFilePath(path);
}

void ReadSaveChoices(const ActionDescriptor& recorded, RecordedExport& result) {
  const auto html = recorded.GetBoolean(kVDKeySaveHTML), images = recorded.GetBoolean(kVDKeySaveImages);
  const auto only_selected = recorded.GetBoolean(kVDKeySelectedSlicesOnly);
  SaveChoices& choices = result.choices;
  choices.html = html.value_or(choices.html);
  choices.images = images.value_or(choices.images);
  if (only_selected.value_or(false)) choices.slices = WhichSlices::kSelected;
  result.chooses_files = html || images;
  result.chooses_slices = only_selected.has_value();
}

}  // namespace

RecordedExport ReadExportDescriptor(const VDExportRecord& record, const ImageSource& source,
                                    const TargetSettings& settings) {
  RecordedExport result;
  result.settings = settings;
  if (!record.descriptor_parameters || !record.descriptor_parameters->descriptor) return result;
  const ActionDescriptor recorded(record.descriptor_parameters->descriptor);
  result.only_remembers = recorded.GetEnumerated(kVDKeyOperation) == kVDOperationRemember;
  ReadSettings(recorded, source, result);
  result.destination = ReadDestination(recorded);
  result.asks_for_name = recorded.GetBoolean(kVDKeyDestinationIsAsked).value_or(false);
  result.applies = GetHostNumber(record, kVDPropertyPlaying).value_or(0) != 0;
  if (!result.applies) return result;
  result.scale = {ReadScale(recorded, kVDKeyHorizontalScale), ReadScale(recorded, kVDKeyVerticalScale)};
  ReadSaveChoices(recorded, result);
  result.selected_slices = recorded.GetIntegers(kVDKeySelectedSlices).value_or(std::vector<int32_t>());
  result.remembers_for_all = result.only_remembers && recorded.GetBoolean(kVDKeySelectedSlicesOnly) == false;
  return result;
}
