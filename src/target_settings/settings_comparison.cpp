#include "target_settings/settings_comparison.h"

namespace {

bool HasOwnPalette(FileFormat format) {
  const FormatCapabilities* uses = FindFormatCapabilities(format);
  return uses && uses->indexed && !uses->fixed_color_table;
}

// What belongs to a palette and how colours are brought to it.
void CopyIndexedFields(const TargetSettings& from, TargetSettings& to) {
  to.num_colors = from.num_colors;
  to.reduction_algorithm = from.reduction_algorithm;
  to.web_shift_percent = from.web_shift_percent;
  to.color_table = from.GetFixedColorTable();
  to.color_table_control = from.color_table_control;
  if (IsFixedPaletteAlgorithm(from.reduction_algorithm)) to.auto_reduce = from.auto_reduce;
}

}  // namespace

TargetSettings ReduceToFormat(const TargetSettings& settings) {
  if (settings.file_format == FileFormat::kNone) return {};
  const FormatCapabilities& uses = GetFormatCapabilities(settings.file_format);
  TargetSettings result = MakeDefaultSettings(settings.file_format);
  result.extra_options = settings.extra_options;
  if (HasOwnPalette(settings.file_format)) CopyIndexedFields(settings, result);
  if (uses.rollover_master_palette) result.rollover_master_palette = settings.rollover_master_palette;
  if (uses.dither) {
    result.dither_algorithm = settings.dither_algorithm;
    result.dither_percent = settings.dither_percent;
  }
  if (uses.transparency) result.transparency = settings.transparency;
  if (uses.transparency_dither) {
    result.transparency_dither_algorithm = settings.transparency_dither_algorithm;
    result.transparency_dither_amount = settings.transparency_dither_amount;
  }
  if (uses.matte) {
    result.matte_color = settings.matte_color;
    result.no_matte_color = settings.no_matte_color;
  }
  if (uses.interlaced) result.interlaced = settings.interlaced;
  if (uses.lossy_or_quality && settings.file_format != FileFormat::kJPEG) result.lossy = settings.lossy;
  if (uses.lossy_or_quality && settings.file_format != FileFormat::kGIF) result.quality = settings.quality;
  if (uses.optimized) result.optimized = settings.optimized;
  if (uses.progressive) result.progressive = settings.progressive;
  if (uses.blur) result.blur_amount = settings.blur_amount;
  if (uses.color_profile) result.embed_icc_profile = settings.embed_icc_profile;
  if (uses.metadata) result.add_metadata = settings.add_metadata;
  for (size_t i = 0; i < settings.zones.zones.size(); ++i)
    if (uses.zones[i]) result.zones.zones[i] = settings.zones.zones[i];
  result.Normalize();
  return result;
}

bool IsIndexed(const TargetSettings& settings) { return GetFormatCapabilities(settings.file_format).indexed; }

bool TargetSettingsEqualForFormat(const TargetSettings& a, const TargetSettings& b) {
  if (a.file_format != b.file_format) return false;
  if (!HasSettings(a.file_format)) return a == b;
  using Fields = TargetSettingsFields;
  const FormatCapabilities& uses = GetFormatCapabilities(a.file_format);
  const bool has_own_palette = HasOwnPalette(a.file_format);
  const auto agree = [&](bool used, auto... fields) { return !used || ((a.*fields == b.*fields) && ...); };
  for (size_t i = 0; i < a.zones.zones.size(); ++i)
    if (uses.zones[i] && a.zones.zones[i] != b.zones.zones[i]) return false;
  return a.extra_options == b.extra_options && (!uses.lossy_or_quality || GetCompression(a) == GetCompression(b)) &&
         agree(uses.transparency, &Fields::transparency) &&
         agree(uses.transparency_dither, &Fields::transparency_dither_algorithm, &Fields::transparency_dither_amount) &&
         agree(uses.matte, &Fields::matte_color, &Fields::no_matte_color) &&
         agree(has_own_palette, &Fields::num_colors, &Fields::reduction_algorithm, &Fields::named_palette,
               &Fields::web_shift_percent) &&
         agree(has_own_palette && IsFixedPaletteAlgorithm(a.reduction_algorithm), &Fields::auto_reduce) &&
         agree(uses.rollover_master_palette, &Fields::rollover_master_palette) &&
         agree(uses.dither, &Fields::dither_algorithm, &Fields::dither_percent) &&
         agree(uses.interlaced, &Fields::interlaced) && agree(uses.optimized, &Fields::optimized) &&
         agree(uses.progressive, &Fields::progressive) && agree(uses.blur, &Fields::blur_amount) &&
         agree(uses.color_profile, &Fields::embed_icc_profile) && agree(uses.metadata, &Fields::add_metadata);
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
