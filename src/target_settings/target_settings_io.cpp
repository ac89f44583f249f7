// How target settings are stored: as a descriptor with the keys that their format uses, and as bytes. The bytes hold
// fixed fields first, as older readers know them, then the descriptor, which tells everything.
#include <algorithm>

#include "foundation/values/descriptor.h"
#include "foundation/values/descriptor_stream.h"
#include "target_settings/settings_comparison.h"
#include "target_settings/settings_format.h"
#include "target_settings/settings_names.h"
#include "target_settings/target_settings.h"

namespace {

// What is no number is no blur.
float LimitBlur(double blur) { return blur > 0 ? float(std::min(blur, 2.0)) : 0; }

FileFormat ToWritableFormat(int32_t code) {
  return HasSettings(FileFormat(code)) ? FileFormat(code) : FileFormat::kGIF;
}

// The stored fields that a format uses, for reading and writing alike: calls `visit(key, field)`, with the highest
// value for a number that isn't a percentage.
template <class Fields, class Visit>
void VisitFields(Fields& fields, const FormatCapabilities& uses, const Visit& visit) {
  if (uses.indexed && !uses.fixed_color_table) {
    visit("numColors", fields.num_colors, ColorTable::kMaxCount);
    visit("reductionAlgorithm", fields.reduction_algorithm);
    visit("colorTable", fields.color_table);
    visit("colorTableControl", fields.color_table_control);
    if (fields.reduction_algorithm == ReductionAlgorithm::kCustom) {
      visit("reductionBeforeCustom", fields.before_custom.algorithm);
      visit("numColorsBeforeCustom", fields.before_custom.num_colors, ColorTable::kMaxCount);
      visit("autoReduceBeforeCustom", fields.before_custom.auto_reduce);
      visit("isPaletteShared", fields.is_palette_shared);
    }
    if (fields.reduction_algorithm == ReductionAlgorithm::kFileBased ||
        fields.before_custom.algorithm == ReductionAlgorithm::kFileBased)
      visit("namedPalette", fields.named_palette);
    visit("autoReduce", fields.auto_reduce);
    visit("webShiftPercent", fields.web_shift_percent);
  }
  if (uses.rollover_master_palette) visit("rolloverMasterPalette", fields.rollover_master_palette);
  if (uses.HasZone(Zone::kHistogramWeight)) visit("zonedHistogramWeight", fields.zones[Zone::kHistogramWeight]);
  if (uses.dither) {
    visit("ditherAlgorithm", fields.dither_algorithm);
    visit("ditherPercent", fields.dither_percent);
  }
  if (uses.HasZone(Zone::kDither)) visit("zonedDither", fields.zones[Zone::kDither]);
  if (uses.transparency) {
    visit("transparency", fields.transparency);
    visit("transparencyDitherAlgorithm", fields.transparency_dither_algorithm);
    visit("transparencyDitherAmount", fields.transparency_dither_amount);
  }
  if (uses.matte) {
    visit("matteColor", fields.matte_color);
    visit("noMatteColor", fields.no_matte_color);
  }
  // The writer of an added format may go by either number.
  if (uses.lossy_or_quality && fields.file_format != FileFormat::kJPEG) visit("lossy", fields.lossy);
  if (uses.HasZone(Zone::kLossiness)) visit("zonedLossy", fields.zones[Zone::kLossiness]);
  if (uses.lossy_or_quality && fields.file_format != FileFormat::kGIF) visit("quality", fields.quality);
  if (uses.optimized) visit("optimized", fields.optimized);
  if (uses.progressive) visit("progressive", fields.progressive);
  if (uses.blur) visit("blurAmount", fields.blur_amount);
  if (uses.color_profile) visit("embedICCProfile", fields.embed_icc_profile);  // the host looks for its bytes
  if (uses.HasZone(Zone::kQuality)) visit("zonedQuality", fields.zones[Zone::kQuality]);
  if (uses.interlaced) visit("interlaced", fields.interlaced);
  visit("addMetadata", fields.add_metadata);
}

template <class Type>
concept Enumeration = std::is_enum_v<Type>;
template <class Type>
concept Record = requires(Type record) {
  record.ToDescriptor();
};

struct FieldWriter {
  ValueDictionary& descriptor;

  void operator()(Atom key, int32_t value, int32_t = 100) const { SetDescriptorInteger(descriptor, key, value); }
  void operator()(Atom key, bool value) const { SetDescriptorBoolean(descriptor, key, value); }
  void operator()(Atom key, float value) const { SetDescriptorDouble(descriptor, key, value); }
  void operator()(Atom key, const NanoTrellis::UnicodeString& value) const {
    SetDescriptorString(descriptor, key, value);
  }
  void operator()(Atom key, NativeQuad value) const { SetDescriptorObject(descriptor, key, ColorToDescriptor(value)); }
  void operator()(Atom key, Enumeration auto value) const {
    SetDescriptorEnum(descriptor, key, GetNames(value), int32_t(value));
  }
  void operator()(Atom key, const Record auto& value) const {
    SetDescriptorObject(descriptor, key, value.ToDescriptor());
  }
};

// Leaves a field as it is when its key is absent.
struct FieldReader {
  const ValueDictionary& descriptor;

  void operator()(Atom key, int32_t& value, int32_t maximum = 100) const {
    const int32_t minimum = std::min(value, 0);  // -1 for a number that the format has no use for
    if (Has(key)) value = GetDescriptorIntegerInRange(descriptor, key, minimum, maximum);
  }
  void operator()(Atom key, bool& value) const { ReadDescriptorKey(descriptor, key, value); }
  void operator()(Atom key, float& value) const {
    if (Has(key)) value = LimitBlur(GetDescriptorDouble(descriptor, key));
  }
  void operator()(Atom key, NanoTrellis::UnicodeString& value) const { ReadDescriptorKey(descriptor, key, value); }
  void operator()(Atom key, NativeQuad& value) const {
    if (Has(key)) value = ColorFromDescriptor(GetDescriptorObject(descriptor, key));
  }
  template <Enumeration Enum>
  void operator()(Atom key, Enum& value) const {
    if (Has(key)) value = Enum(GetDescriptorEnumCode(descriptor, key, GetNames(value)));
  }
  template <Record Type>
  void operator()(Atom key, Type& value) const {
    if (Has(key)) value = Type::FromDescriptor(GetDescriptorObject(descriptor, key));
  }

 private:
  bool Has(Atom key) const { return DescriptorHasKey(descriptor, key); }
};

// Versions of the byte form.
constexpr int32_t kVersion = 7;
constexpr int32_t kFirstVersion = 3;
constexpr int32_t kDitherVersion = 5;           // dither algorithm, blur and master palette
constexpr int32_t kProfileVersion = 6;          // colour profile
constexpr int32_t kZonesVersion = 7;            // zoned settings
constexpr int32_t kDescriptorOnlyVersion = 10;  // a descriptor and nothing else

// Reads the fields from the format to the reduction algorithm.
TargetSettings ReadLeadingFields(SReadStream& stream, int32_t version) {
  TargetSettings settings = MakeDefaultSettings(ToWritableFormat(stream.ReadLong()));
  constexpr uint64_t kFirstVersionGap = 15;
  if (version == kFirstVersion) stream.Skip(kFirstVersionGap);
  settings.transparency = stream.ReadBoolean();
  stream.Skip(1);
  settings.interlaced = stream.ReadBoolean();
  settings.no_matte_color = stream.ReadBoolean();
  settings.auto_reduce = stream.ReadBoolean();
  settings.optimized = stream.ReadBoolean();
  stream.Skip(1);
  if (version >= kDitherVersion) settings.rollover_master_palette = stream.ReadBoolean();
  settings.web_shift_percent = stream.ReadLong();
  settings.num_colors = stream.ReadLong();
  GetCompression(settings) = stream.ReadLong();
  if (version >= kDitherVersion) {
    settings.dither_algorithm = DitherAlgorithm(stream.ReadLong());
    settings.dither_percent = stream.ReadLong();
  } else {
    settings.dither_percent = stream.ReadLong();
    settings.dither_algorithm = settings.dither_percent != 0 ? DitherAlgorithm::kDiffusion : DitherAlgorithm::kNone;
  }
  stream.Skip(4);
  settings.progressive = stream.ReadLong() != 0;
  stream.Skip(4);
  settings.reduction_algorithm = ReductionAlgorithm(stream.ReadLong());
  return settings;
}

void ReadTrailingFields(TargetSettings& settings, SReadStream& stream, int32_t version) {
  if (version >= kDitherVersion) settings.blur_amount = LimitBlur(stream.ReadFloat());
  settings.matte_color = ReadColor(stream);
  if (version >= kProfileVersion) settings.embed_icc_profile = stream.ReadBoolean();
  if (version >= kZonesVersion) settings.zones = ZonedSettings::Read(stream);
  if (settings.reduction_algorithm == ReductionAlgorithm::kFileBased)
    settings.named_palette = stream.ReadUnicodeString();
  settings.color_table = ColorTable::Read(stream);
  settings.color_table_control = ColorTableControl::Read(stream);
}

}  // namespace

TargetSettings ReadOldestLeadingFields(SReadStream& stream) { return ReadLeadingFields(stream, kFirstVersion); }

ValueDictionary TargetSettings::ToDescriptor() const {
  const FormatCapabilities uses = HasSettings(file_format) ? GetFormatCapabilities(file_format) : FormatCapabilities();
  ValueDictionary descriptor = NewDescriptor("TargetSettings");
  FieldWriter write{descriptor};
  write("fileFormat", file_format);
  if (const Atom key = FileFormatName(file_format); key != Atom() && extra_options.GetCount() > 0)
    SetDescriptorObject(descriptor, key, extra_options);

  TargetSettingsFields stored = *this;
  if (reduction_algorithm == ReductionAlgorithm::kFileBased) stored.color_table = GetFixedColorTable();
  VisitFields(std::as_const(stored), uses, write);
  return descriptor;
}

TargetSettings TargetSettings::FromDescriptor(const ValueDictionary& descriptor) {
  if (!DescriptorHasClass(descriptor, "TargetSettings")) ThrowUnknownSettingsFormat();
  FieldReader read{descriptor};
  FileFormat format = FileFormat::kGIF;
  read("fileFormat", format);
  TargetSettings settings = MakeDefaultSettings(ToWritableFormat(int32_t(format)));
  if (Atom key = FileFormatName(settings.file_format); DescriptorHasKey(descriptor, key))
    settings.extra_options = GetDescriptorObject(descriptor, key);
  VisitFields(settings, GetFormatCapabilities(settings.file_format), read);
  settings.Normalize();
  return settings;
}

void TargetSettings::Write(SWriteStream& stream) const {
  stream.WriteLong(kVersion);
  stream.WriteLong(int32_t(file_format));
  for (bool flag :
       {transparency, false, interlaced, no_matte_color, auto_reduce, optimized, false, rollover_master_palette})
    stream.WriteBoolean(flag);
  stream.WriteLong(web_shift_percent);
  stream.WriteLong(num_colors);
  stream.WriteLong(GetCompression(*this));
  stream.WriteLong(int32_t(dither_algorithm));
  stream.WriteLong(dither_percent);
  stream.WriteLong(0);
  stream.WriteLong(progressive);
  stream.WriteLong(0);
  stream.WriteLong(int32_t(reduction_algorithm));
  stream.WriteFloat(blur_amount);
  WriteColor(stream, matte_color);
  stream.WriteBoolean(embed_icc_profile);
  zones.Write(stream);
  bool file_based = reduction_algorithm == ReductionAlgorithm::kFileBased;
  if (file_based) stream.WriteUnicodeString(named_palette);
  (file_based ? GetFixedColorTable() : color_table).Write(stream);
  color_table_control.Write(stream);

  StWriteLengthMarker length(stream);
  WriteActionDescriptor(stream, ToDescriptor());
  length.Close();
}

TargetSettings TargetSettings::Read(SReadStream& stream) {
  int32_t version = stream.ReadLong();
  if (version == kDescriptorOnlyVersion) return FromDescriptor(ReadActionDescriptor(stream));
  if (version != kFirstVersion && (version < kDitherVersion || version > kVersion)) ThrowUnknownSettingsFormat();

  TargetSettings settings = ReadLeadingFields(stream, version);
  ReadTrailingFields(settings, stream, version);
  int32_t length = stream.ReadLong();
  if (length > 0) {
    uint64_t end = stream.GetPosition() + uint64_t(length);
    settings = FromDescriptor(ReadActionDescriptor(stream));
    stream.SetPosition(end);
  }
  settings.Normalize();
  return settings;
}
