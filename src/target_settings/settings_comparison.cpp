#include "target_settings/settings_comparison.h"

namespace {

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
  if (uses.indexed && !uses.fixed_color_table) CopyIndexedFields(settings, result);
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
  if (settings.file_format == FileFormat::kGIF) result.lossy = settings.lossy;
  if (settings.file_format == FileFormat::kJPEG) result.quality = settings.quality;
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
