#include "target_settings/settings_comparison.h"

namespace {

// Calls `visit` with each field that a format makes use of, but for the palette and its edits. A field that is missing
// here does nothing.
template <typename Visit>
void VisitUsedFields(const TargetSettings& settings, Visit visit) {
  using Fields = TargetSettingsFields;
  const FormatCapabilities& uses = GetFormatCapabilities(settings.file_format);
  const auto visit_if = [&](bool used, auto... fields) {
    if (used) (visit(fields), ...);
  };
  const bool has_own_palette = HasOwnPalette(settings.file_format);
  visit(&Fields::extra_options);
  visit_if(has_own_palette, &Fields::num_colors, &Fields::reduction_algorithm, &Fields::web_shift_percent);
  visit_if(has_own_palette && IsFixedPaletteAlgorithm(settings.reduction_algorithm), &Fields::auto_reduce);
  visit_if(uses.rollover_master_palette, &Fields::rollover_master_palette);
  visit_if(uses.dither, &Fields::dither_algorithm, &Fields::dither_percent);
  visit_if(uses.transparency, &Fields::transparency);
  visit_if(uses.transparency_dither, &Fields::transparency_dither_algorithm, &Fields::transparency_dither_amount);
  visit_if(uses.matte, &Fields::matte_color, &Fields::no_matte_color);
  visit_if(uses.interlaced, &Fields::interlaced);
  // The writer of an added format may go by either number.
  visit_if(uses.lossy_or_quality && settings.file_format != FileFormat::kGIF, &Fields::quality);
  visit_if(uses.lossy_or_quality && settings.file_format != FileFormat::kJPEG, &Fields::lossy);
  visit_if(uses.optimized, &Fields::optimized);
  visit_if(uses.progressive, &Fields::progressive);
  visit_if(uses.blur, &Fields::blur_amount);
  visit_if(uses.color_profile, &Fields::embed_icc_profile);
  visit_if(uses.metadata, &Fields::add_metadata);
}

bool UsedZonesEqual(const TargetSettings& a, const TargetSettings& b) {
  const FormatCapabilities& uses = GetFormatCapabilities(a.file_format);
  for (size_t i = 0; i < a.zones.zones.size(); ++i)
    if (uses.zones[i] && a.zones.zones[i] != b.zones.zones[i]) return false;
  return true;
}

}  // namespace

TargetSettings ReduceToFormat(const TargetSettings& settings) {
  if (settings.file_format == FileFormat::kNone) return {};
  const FormatCapabilities& uses = GetFormatCapabilities(settings.file_format);
  TargetSettings result = MakeDefaultSettings(settings.file_format);
  VisitUsedFields(settings, [&](auto field) { result.*field = settings.*field; });
  if (HasOwnPalette(settings.file_format)) {
    result.color_table = settings.GetFixedColorTable();
    result.color_table_control = settings.color_table_control;
  }
  for (size_t i = 0; i < settings.zones.zones.size(); ++i)
    if (uses.zones[i]) result.zones.zones[i] = settings.zones.zones[i];
  result.Normalize();
  return result;
}

bool HasOwnPalette(FileFormat format) {
  const FormatCapabilities* uses = FindFormatCapabilities(format);
  return uses && uses->indexed && !uses->fixed_color_table;
}

bool IsIndexed(const TargetSettings& settings) { return GetFormatCapabilities(settings.file_format).indexed; }

bool TargetSettingsEqualForFormat(const TargetSettings& a, const TargetSettings& b) {
  if (a.file_format != b.file_format) return false;
  if (!HasSettings(a.file_format)) return a == b;
  bool equal = UsedZonesEqual(a, b) && (!HasOwnPalette(a.file_format) || a.named_palette == b.named_palette);
  VisitUsedFields(a, [&](auto field) { equal = equal && a.*field == b.*field; });
  return equal;
}

bool TargetSettingsAndTablesEqualForFormat(const TargetSettings& a, const TargetSettings& b) {
  return TargetSettingsEqualForFormat(a, b) &&
         (!HasOwnPalette(a.file_format) ||
          (a.color_table == b.color_table && a.color_table_control == b.color_table_control));
}

bool IsIndexedFormatCode(FileFormat format) {
  return format == FileFormat::kGIF || format == FileFormat::kPNG8 || format == FileFormat::kWBMP;
}

bool HasSettings(FileFormat format) { return FindFormatCapabilities(format) != nullptr; }

bool IsFixedPaletteAlgorithm(ReductionAlgorithm algorithm) {
  return algorithm >= ReductionAlgorithm::kMacOSSystem && algorithm <= ReductionAlgorithm::kFileBased;
}

bool AllowsLossyCompression(const TargetSettings& settings) {
  return GetFormatCapabilities(settings.file_format).lossy_or_quality && !settings.interlaced &&
         settings.dither_algorithm <= DitherAlgorithm::kDiffusion &&
         settings.transparency_dither_algorithm <= DitherAlgorithm::kDiffusion;
}

bool UsesLossyGIF(const TargetSettings& settings) {
  return settings.file_format == FileFormat::kGIF && AllowsLossyCompression(settings) &&
         (settings.lossy > 0 || settings.zones[Zone::kLossiness].IsActive());
}

DitherAlgorithm GetSupportedTransparencyDither(const TargetSettings& settings) {
  return GetFormatCapabilities(settings.file_format).transparency_dither ? settings.transparency_dither_algorithm
                                                                         : DitherAlgorithm::kNone;
}

bool UsesTransparencyDither(const TargetSettings& settings) {
  return GetSupportedTransparencyDither(settings) != DitherAlgorithm::kNone;
}

bool EmbedsICCProfile(const TargetSettings& settings) {
  return GetFormatCapabilities(settings.file_format).color_profile && settings.embed_icc_profile;
}

bool UsesZoneChannel(const TargetSettings& settings, int32_t channel_id) {
  const FormatCapabilities& uses = GetFormatCapabilities(settings.file_format);
  for (size_t i = 0; i < settings.zones.zones.size(); ++i)
    if (uses.zones[i] && settings.zones.zones[i].channel_id == channel_id) return true;
  return false;
}

bool HasZoneWithoutChannel(const TargetSettings& settings) { return UsesZoneChannel(settings, ZonedInfo::kNoChannel); }
