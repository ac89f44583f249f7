#include "optimise/size_search.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "formats/format_helper.h"
#include "target_settings/settings_comparison.h"

namespace {

constexpr int32_t kBestQuality = 100;

// The answer is at least `low`, and less than `high`.
struct Range {
  int32_t low;
  int32_t high;
};

int32_t& GetSearchedNumber(TargetSettings& settings) {
  return settings.file_format == FileFormat::kJPEG ? settings.quality : settings.num_colors;
}

Range GetWholeRange(const TargetSettings& settings) {
  if (settings.file_format == FileFormat::kJPEG) return {0, kBestQuality + 1};
  const int32_t fewest = settings.transparency ? 3 : 2;  // transparency takes an entry of its own
  return {fewest, std::max(fewest, settings.GetColorLimit()) + 1};
}

// False when the settings have the format that suits the picture already, or any will do.
bool ChangeFormatFor(const std::optional<CPhotoAnalyzer::Result>& picture, TargetSettings& settings) {
  if (!picture) return false;
  const FileFormat format = picture->is_photo && !picture->has_transparency ? FileFormat::kJPEG : FileFormat::kGIF;
  if (format == settings.file_format) return false;
  settings = MakeDefaultSettings(format);
  settings.transparency = picture->has_transparency;
  return true;
}

// A palette that reduces itself pays no heed to the number of colours.
void HeedNumberOfColors(TargetSettings& settings) {
  if (IsIndexed(settings) && IsFixedPaletteAlgorithm(settings.reduction_algorithm)) settings.auto_reduce = false;
}

// Only upwards or only downwards from what the user has chosen.
Range NarrowRange(TargetSettings settings, int64_t budget, const SizeMeasure& measure) {
  const Range whole = GetWholeRange(settings);
  int32_t& number = GetSearchedNumber(settings);
  number = std::clamp(number, whole.low, whole.high - 1);
  return measure(settings) < budget ? Range{number, whole.high} : Range{whole.low, number + 1};
}

TargetSettings Bisect(TargetSettings settings, Range range, int64_t budget, const SizeMeasure& measure) {
  int32_t& number = GetSearchedNumber(settings);
  while (range.high - range.low > 1) {
    number = (range.low + range.high) / 2;
    const int64_t size = measure(settings);
    if (size == budget) return settings;
    (size < budget ? range.low : range.high) = number;
  }
  number = range.low;
  return settings;
}

}  // namespace

bool CanSearchFileSize(const TargetSettings& settings) {
  if (!CanWriteFormat(settings.file_format)) return false;
  const FormatCapabilities& format = GetFormatCapabilities(settings.file_format);
  return settings.file_format == FileFormat::kJPEG || (format.indexed && !format.fixed_color_table);
}

TargetSettings SearchFileSize(TargetSettings settings, const std::optional<CPhotoAnalyzer::Result>& picture,
                              int64_t budget, const SizeMeasure& measure) {
  const bool is_new = ChangeFormatFor(picture, settings);
  if (!CanSearchFileSize(settings)) return settings;
  HeedNumberOfColors(settings);
  TargetSettings smallest;
  int64_t fewest_bytes = std::numeric_limits<int64_t>::max();
  const auto measure_and_note = [&](const TargetSettings& tried) {
    const int64_t size = measure(tried);
    if (size <= fewest_bytes) std::tie(fewest_bytes, smallest) = std::tie(size, tried);
    return size;
  };
  const Range range = is_new ? GetWholeRange(settings) : NarrowRange(settings, budget, measure_and_note);
  settings = Bisect(settings, range, budget, measure_and_note);
  return measure_and_note(settings) > budget ? smallest : settings;
}

TargetSettings GetSmallestSettings(TargetSettings settings, const std::optional<CPhotoAnalyzer::Result>& picture) {
  ChangeFormatFor(picture, settings);
  if (!CanSearchFileSize(settings)) return settings;
  HeedNumberOfColors(settings);
  GetSearchedNumber(settings) = GetWholeRange(settings).low;
  return settings;
}
