#include "plugin/action/export_descriptor_writer.h"

#include <optional>

#include "document/recorded_slices.h"
#include "foundation/files/file_name_rules.h"
#include "foundation/rounding.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/editor/host_errors.h"
#include "imaging/core/image/image.h"
#include "plugin/action/action_descriptor.h"
#include "plugin/action/recorded_terms.h"
#include "plugin/editor/host_document_records.h"
#include "plugin/editor/host_suites.h"
#include "target_settings/settings_comparison.h"
#include "webdoc/slices/slice_iterator.h"

using namespace export_terms;

namespace {

// Writes the settings that their format uses, in the order in which editors show them.
class SettingsRecorder {
 public:
  SettingsRecorder(const TargetSettings& settings, const CImage& image, ActionDescriptor& recording)
      : settings_(settings), image_(image), recording_(recording) {}

  void Record() {
    using enum FileFormat;
    const FileFormat format = settings_.file_format;
    PutCode(kVDKeyFormat, int32_t(format), kVDFormatGIF);
    recording_.PutBoolean(kVDKeyInterlaced, settings_.interlaced);
    if (format == kGIF || format == kPNG8) RecordIndexed();
    if (format == kGIF) RecordLossy();
    if (format == kGIF || format == kPNG8 || format == kPNG24)
      recording_.PutBoolean(kVDKeyTransparency, settings_.transparency);
    if (format == kJPEG) RecordJPEG();
    recording_.PutBoolean(kVDKeyMatte, !settings_.no_matte_color);
    if (format == kWBMP) RecordDither();
    for (const MatteTerm& term : kMatteTerms) recording_.PutInteger(term.key, settings_.matte_color.*term.component);
  }

 private:
  void PutCode(uint32_t key, int32_t code, uint32_t otherwise) {
    const EnumType& enumeration = FindSetting(key).enumeration;
    recording_.PutEnumerated(key, enumeration.type, LookupEnumID(enumeration.values, code, otherwise));
  }

  void RecordIndexed() {
    RecordPalette();
    RecordZone(Zone::kHistogramWeight);
    recording_.PutBoolean(kVDKeyAutoReduce, settings_.auto_reduce);
    recording_.PutInteger(kVDKeyColors, settings_.num_colors);
    RecordDither();
    recording_.PutInteger(kVDKeyWebShift, settings_.web_shift_percent);
    PutCode(kVDKeyTransparencyDither, int32_t(GetSupportedTransparencyDither(settings_)), kVDDitherDiffusion);
    recording_.PutInteger(kVDKeyTransparencyDitherAmount, settings_.transparency_dither_amount);
  }

  void RecordPalette() {
    const bool is_named = settings_.reduction_algorithm == ReductionAlgorithm::kFileBased;
    PutCode(kVDKeyReduction, int32_t(settings_.reduction_algorithm), kVDReductionSelective);
    if (is_named) recording_.PutString(kVDKeyNamedPalette, settings_.named_palette.UTF8());
    if (!is_named && settings_.reduction_algorithm != ReductionAlgorithm::kCustom) return;
    MemBlockPort port;
    SWriteStream stream(port, std::endian::big);
    settings_.GetFixedColorTable().Write(stream);
    stream.Finish();
    recording_.PutData(kVDKeyCustomPalette, port.GetBlock()->GetBytes());
  }

  void RecordDither() {
    PutCode(kVDKeyDither, int32_t(settings_.dither_algorithm), kVDDitherDiffusion);
    recording_.PutInteger(kVDKeyDitherAmount, settings_.dither_percent);
    RecordZone(Zone::kDither);
  }

  void RecordLossy() {
    recording_.PutInteger(kVDKeyLossy, settings_.lossy);
    RecordZone(Zone::kLossiness);
  }

  void RecordJPEG() {
    recording_.PutInteger(kVDKeyQuality, settings_.quality);
    RecordZone(Zone::kQuality);
    recording_.PutBoolean(kVDKeyOptimized, settings_.optimized);
    recording_.PutInteger(kVDKeyPasses, settings_.progressive ? 3 : 1);
    recording_.PutFloat(kVDKeyBlur, double(settings_.blur_amount));
    recording_.PutBoolean(kVDKeyEmbedProfile, settings_.embed_icc_profile);
  }

  void RecordZone(Zone which) {
    const ZoneTerms& terms = *std::ranges::find(kZoneTerms, which, &ZoneTerms::zone);
    const ZonedInfo& zone = settings_.zones[which];
    const int32_t channel = zone.HasChannel() ? image_.FindChannelByID(zone.channel_id) : -1;
    if (channel >= 0) recording_.PutString(terms.channel, image_.GetChannelInfo(channel).name.UTF8());
    if (terms.floor) recording_.PutInteger(terms.floor, zone.floor);
    if (terms.strength) recording_.PutInteger(terms.strength, GetStrength(terms.zone, zone.floor));
    recording_.PutBoolean(terms.emphasize_text, zone.emphasize_text);
    recording_.PutBoolean(terms.emphasize_vectors, zone.emphasize_vectors);
  }

  // The value that holds where the channel is dark, as the user sees it.
  int32_t GetStrength(Zone zone, int32_t floor) const {
    switch (zone) {
      case Zone::kQuality:
        return RoundToLong(floor * settings_.quality / 100.0);
      case Zone::kLossiness:
        return RoundToLong(100 - floor * (100 - settings_.lossy) / 100.0);
      default:
        return RoundToLong(floor * settings_.dither_percent / 100.0);
    }
  }

  const TargetSettings& settings_;
  const CImage& image_;
  ActionDescriptor& recording_;
};

bool WasSaved(const Vireo::Slice& slice, const CImageDocument& document) {
  const bool only_selected = document.GetSaveChoices().slices == WhichSlices::kSelected;
  return slice.GetType() == ESliceType::kImage && (!only_selected || document.IsSliceSelected(slice.GetSliceID()));
}

// A recording holds the settings of one slice: the first one on the page that the user made.
class FirstUserSlice {
 public:
  void Offer(const Vireo::Slice& slice) {
    if (slice.IsAutomatic() || (first_ && first_->GetSliceNumber() <= slice.GetSliceNumber())) return;
    first_ = slice;
  }
  const std::optional<Vireo::Slice>& Get() const { return first_; }
  SliceGroupID GetKey() const { return first_ ? first_->GetGroupID() : kDefaultSliceGroup; }

 private:
  std::optional<Vireo::Slice> first_;
};

FirstUserSlice ChooseAmongSaved(const CImageDocument& document) {
  FirstUserSlice first;
  for (const Vireo::Slice& slice : SliceIterator(document.GetSliceLists(), SliceDepth::kAll, SliceMask::kNotSets))
    if (WasSaved(slice, document)) first.Offer(slice);
  return first;
}

SliceGroupID ChooseAmongSelected(const CImageDocument& document) {
  FirstUserSlice first;
  for (SliceID id : document.GetSelectedSlices())
    if (const Vireo::Slice* slice = document.GetSliceLists().FindSlice(id)) first.Offer(*slice);
  return first.GetKey();
}

// Edits of colours are for this picture alone.
void RecordSettings(const CImageDocument& document, SliceGroupID key, const VDExportRecord& record,
                    ActionDescriptor& recording) {
  const TargetSettings& settings = document.GetTargetSettings(key);
  const TargetSettings recorded = settings.WithoutPaletteEdits();
  SettingsRecorder(recorded, document.GetDocData().GetImage(), recording).Record();
  if (ReduceToFormat(recorded) != ReduceToFormat(settings))
    record.properties->Set(kVDSignature, kVDPropertyEditedColors, 0, 1, nullptr);
}

// A replay gives all images that were saved the recorded settings.
void TellOfOtherSettings(const CImageDocument& document, const Vireo::Slice& recorded, const VDExportRecord& record) {
  const auto get_settings = [&](const Vireo::Slice& slice) {
    return ReduceToFormat(document.GetTargetSettings(slice.GetGroupID()));
  };
  std::vector<SliceID> slices = {recorded.GetSliceID()};
  for (const Vireo::Slice& slice : document.GetAllSlices())
    if (WasSaved(slice, document) && get_settings(slice) != get_settings(recorded))
      slices.push_back(slice.GetSliceID());
  if (slices.size() > 1) TellHost(record, kVDPropertyRecordedSlices, NameSlices(slices, document.GetSliceLists()));
}

void RecordScale(ImageScale scale, ActionDescriptor& recording) {
  if (scale.width != 100) recording.PutPercent(kVDKeyHorizontalScale, scale.width);
  if (scale.height != 100) recording.PutPercent(kVDKeyVerticalScale, scale.height);
}

void RecordChoices(const CImageDocument& document, ActionDescriptor& recording) {
  const SaveChoices& choices = document.GetSaveChoices();
  const bool only_selected = choices.slices == WhichSlices::kSelected;
  recording.PutBoolean(kVDKeySaveHTML, choices.html);
  recording.PutBoolean(kVDKeySaveImages, choices.images);
  recording.PutBoolean(kVDKeySelectedSlicesOnly, only_selected);
  const std::vector<SliceID> selected = only_selected ? document.GetSelectedSlices() : std::vector<SliceID>();
  recording.PutIntegers(kVDKeySelectedSlices, NameSlices(selected, document.GetSliceLists()));
}

// What was remembered for a few slices isn't meant for the others of a page.
void RecordRememberedSlices(const CImageDocument& document, ActionDescriptor& recording) {
  const std::vector<SliceID>& selected = document.GetSelectedSlices();
  const auto is_left_out = [&](const Vireo::Slice& slice) {
    return !slice.IsNull() && !document.IsSliceSelected(slice.GetSliceID());
  };
  if (selected.empty() || std::ranges::none_of(document.GetAllSlices(), is_left_out)) return;
  recording.PutIntegers(kVDKeySelectedSlices, NameSlices(selected, document.GetSliceLists()));
}

std::string CleanBaseName(std::string_view file_name) {
  const std::string clean = SanitizeWebName(SanitizeName(SanitizeShortName(file_name)));
  return WStringToNativeString(StripExtension(NativeToWString(clean)));
}

// A file that is named after its document is recorded as its folder: other documents are then saved there under their
// own names.
FilePath MakeRecordedDestination(const FilePath& saved, const std::string& default_name) {
  const bool named_after_document = !saved.IsFolder() && CleanBaseName(saved.GetName()) == CleanBaseName(default_name);
  return named_after_document ? saved.GetParentDirectory() : saved;
}

void RecordDestination(const FilePath& destination, ActionDescriptor& recording) {
  recording.PutBoolean(kVDKeyDestinationIsFolder, destination.IsFolder());
  recording.PutAlias(kVDKeyDestination, destination.GetText());
}

void RecordJump(ActionDescriptor& recording) {
  const auto get_code = [](const char* name) {
    VDCode code = 0;
    CheckHostError(GetActionControlSuite()->TypeIDFromStringID(name, &code));
    return code;
  };
  recording.PutEnumerated(get_code(kVDJumpKeyName), get_code(kVDJumpTypeName), get_code(kVDJumpValueName));
}

}  // namespace

void RecordExportDescriptor(const CImageDocument& document, const FilePath& saved, const VDExportRecord& record) {
  ActionDescriptor recording;
  recording.PutEnumerated(kVDKeyOperation, kVDTypeOperation, kVDOperationSave);
  const FirstUserSlice recorded = ChooseAmongSaved(document);
  RecordSettings(document, recorded.GetKey(), record, recording);
  RecordScale(document.GetImageSource().GetScale(), recording);
  RecordChoices(document, recording);
  RecordDestination(MakeRecordedDestination(saved, document.GetDefaultOutputName()), recording);
  record.descriptor_parameters->descriptor = recording.MakeHandle();
  if (recorded.Get()) TellOfOtherSettings(document, *recorded.Get(), record);
}

void RecordRememberDescriptor(const CImageDocument& document, const VDExportRecord& record, bool jump) {
  ActionDescriptor recording;
  recording.PutEnumerated(kVDKeyOperation, kVDTypeOperation, kVDOperationRemember);
  RecordSettings(document, ChooseAmongSelected(document), record, recording);
  RecordRememberedSlices(document, recording);
  if (jump) RecordJump(recording);
  record.descriptor_parameters->descriptor = recording.MakeHandle();
}

void RecordJumpDescriptor(VDDescriptorParameters& parameters) {
  ActionDescriptor recording;
  RecordJump(recording);
  parameters.descriptor = recording.MakeHandle();
}
