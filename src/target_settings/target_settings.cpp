#include "target_settings/target_settings.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "target_settings/added_formats.h"
#include "target_settings/color_tables/built_in_color_tables.h"

namespace {

TargetSettingsCLUTProvider* g_palette_provider = nullptr;

// A value out of its range becomes the default one; so does what is no number.
template <class Number>
void Limit(Number& number, Number minimum, Number maximum, Number otherwise) {
  if (!(number >= minimum && number <= maximum)) number = otherwise;
}

void LimitPercent(int32_t& percent, int32_t otherwise) { Limit(percent, 0, 100, otherwise); }

void LimitDither(DitherAlgorithm& algorithm, DitherAlgorithm last) {
  constexpr DitherAlgorithm kRecordedNoise{3};  // what recorded actions call noise
  if (algorithm == kRecordedNoise) algorithm = DitherAlgorithm::kNoise;
  Limit(algorithm, DitherAlgorithm::kNone, last, DitherAlgorithm::kDiffusion);
}

void LimitReduction(ReductionAlgorithm& algorithm, ReductionAlgorithm otherwise) {
  Limit(algorithm, ReductionAlgorithm::kAdaptive, ReductionAlgorithm::kFast, otherwise);
  if (algorithm == ReductionAlgorithm::kBlackWhite) algorithm = otherwise;
}

void NormalizeIndexed(TargetSettings& settings, ReductionAlgorithm default_reduction) {
  LimitReduction(settings.reduction_algorithm, default_reduction);
  if (settings.reduction_algorithm != ReductionAlgorithm::kCustom) {
    settings.before_custom = {};
    settings.is_palette_shared = true;
  }
  Limit(settings.num_colors, 0, ColorTable::kMaxCount, ColorTable::kMaxCount);
  LimitPercent(settings.web_shift_percent, 0);
  LimitDither(settings.dither_algorithm, DitherAlgorithm::kFastDiffusion);
  LimitPercent(settings.dither_percent, 100);
  LimitDither(settings.transparency_dither_algorithm, DitherAlgorithm::kNoise);
  LimitPercent(settings.transparency_dither_amount, 100);
}

void NormalizeJPEG(TargetSettings& settings) {
  LimitReduction(settings.reduction_algorithm, ReductionAlgorithm::kSelective);
  LimitDither(settings.dither_algorithm, DitherAlgorithm::kFastDiffusion);
  LimitPercent(settings.quality, 60);
  Limit(settings.blur_amount, 0.0f, 2.0f, 0.0f);
}

void NormalizeWBMP(TargetSettings& settings) {
  settings.reduction_algorithm = ReductionAlgorithm::kBlackWhite;
  Limit(settings.num_colors, 2, ColorTable::kMaxCount, 2);
  LimitDither(settings.dither_algorithm, DitherAlgorithm::kFastDiffusion);
  LimitPercent(settings.dither_percent, 100);
  settings.color_table_control.ClearLockedColors();
  settings.color_table_control.ClearShiftEntries();
}

}  // namespace

TargetSettings MakeDefaultSettings(FileFormat format) {
  constexpr int32_t kUnused = -1;
  TargetSettings settings;
  settings.file_format = format;
  settings.lossy = kUnused;
  settings.quality = kUnused;
  switch (format) {
    case FileFormat::kGIF:
    case FileFormat::kPNG8:
      settings.transparency = true;
      settings.num_colors = ColorTable::kMaxCount;
      settings.lossy = 0;
      settings.reduction_algorithm =
          format == FileFormat::kGIF ? ReductionAlgorithm::kSelective : ReductionAlgorithm::kPerceptual;
      return settings;
    case FileFormat::kJPEG:
      settings.optimized = true;
      settings.quality = 60;
      settings.reduction_algorithm = ReductionAlgorithm::kSelective;
      settings.web_shift_percent = kUnused;
      break;
    case FileFormat::kPNG24:
      settings.transparency = true;
      settings.reduction_algorithm = ReductionAlgorithm::kAdaptive;
      break;
    case FileFormat::kWBMP:
      settings.num_colors = 2;
      settings.reduction_algorithm = ReductionAlgorithm::kBlackWhite;
      settings.web_shift_percent = kUnused;
      settings.transparency_dither_amount = kUnused;
      return settings;
    default:
      if (const AddedFormat* added = FindAddedFormat(format)) return added->default_settings;
      return {};
  }
  settings.num_colors = kUnused;
  settings.dither_percent = kUnused;
  settings.transparency_dither_amount = kUnused;
  return settings;
}

void TargetSettings::Normalize() {
  switch (file_format) {
    case FileFormat::kGIF:
      NormalizeIndexed(*this, ReductionAlgorithm::kSelective);
      return LimitPercent(lossy, 0);
    case FileFormat::kPNG8:
      return NormalizeIndexed(*this, ReductionAlgorithm::kPerceptual);
    case FileFormat::kJPEG:
      return NormalizeJPEG(*this);
    case FileFormat::kWBMP:
      return NormalizeWBMP(*this);
    default:
      return;
  }
}

bool TargetSettings::IsDithering() const {
  if (dither_algorithm == DitherAlgorithm::kDiffusion) return dither_percent != 0;
  return dither_algorithm != DitherAlgorithm::kNone;
}

int TargetSettings::GetColorLimit() const {
  if (reduction_algorithm != ReductionAlgorithm::kCustom) return ColorTable::kMaxCount;
  return std::max(2, color_table.GetCount());
}

ColorTable TargetSettings::GetFixedColorTable() const {
  switch (reduction_algorithm) {
    case ReductionAlgorithm::kMacOSSystem:
      return MakeMacOSSystemColorTable();
    case ReductionAlgorithm::kWindowsSystem:
      return MakeWindowsSystemColorTable();
    case ReductionAlgorithm::kWeb:
      return MakeWebColorTable();
    case ReductionAlgorithm::kBlackWhite:
      return MakeBlackWhiteColorTable();
    case ReductionAlgorithm::kCustom:
      return color_table;
    case ReductionAlgorithm::kFileBased:
      return IsKnownPalette(named_palette) ? g_palette_provider->GetPalette(named_palette) : color_table;
    default:
      return {};
  }
}

void TargetSettings::SetPaletteChoice(const PaletteChoice& choice) {
  reduction_algorithm = choice.algorithm;
  num_colors = choice.num_colors;
  auto_reduce = choice.auto_reduce;
}

void TargetSettings::EditPalette() {
  if (reduction_algorithm == ReductionAlgorithm::kCustom) return;
  before_custom = GetPaletteChoice();
  is_palette_shared = false;
  reduction_algorithm = ReductionAlgorithm::kCustom;
}

TargetSettings TargetSettings::WithoutPaletteEdits() const {
  TargetSettings settings = *this;
  settings.color_table_control = {};
  if (reduction_algorithm == ReductionAlgorithm::kCustom && !is_palette_shared)
    settings.SetPaletteChoice(before_custom);
  settings.Normalize();
  return settings;
}

void TargetSettings::SetTransparency(bool on) {
  transparency = on;
  if (on) return color_table_control.RestoreTransparentShifts();
  color_table_control.SuspendTransparentShifts();
  transparency_dither_algorithm = DitherAlgorithm::kNone;
}

TargetSettingsCLUTProvider::TargetSettingsCLUTProvider() { g_palette_provider = this; }

TargetSettingsCLUTProvider::~TargetSettingsCLUTProvider() {
  if (g_palette_provider == this) g_palette_provider = nullptr;
}

bool IsKnownPalette(const NanoTrellis::UnicodeString& name) {
  return g_palette_provider && g_palette_provider->HasPalette(name);
}
