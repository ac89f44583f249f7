#include "optimise/targets/palettes/color_table_maker.h"

#include <algorithm>

#include "foundation/perf_timer.h"
#include "foundation/rounding.h"
#include "framework/core/progress_scope.h"
#include "optimise/palette/octree_palette.h"
#include "optimise/palette/palette_refinement.h"
#include "target_settings/color_tables/color_table_edits.h"
#include "target_settings/color_tables/color_table_search.h"
#include "target_settings/settings_comparison.h"

namespace {

int FindNearestOpaque(const ColorTable& table, NativeQuad color, int transparent) {
  int nearest = kNoColorIndex;
  for (int i = 0; i < table.GetCount(); ++i)
    if (i != transparent && (nearest == kNoColorIndex || SquaredDistance(table.GetColor(i), color) <
                                                             SquaredDistance(table.GetColor(nearest), color)))
      nearest = i;
  return nearest;
}

// Gives each entry the number of pixels that it stands for, and one more.
void WeighColorTableByHistogram(ColorTable& table, const CHistogram& histogram) {
  for (int i = 0; i < table.GetCount(); ++i) table.SetWeight(i, 1);
  const int transparent = FindTransparentColorIndex(table);
  for (const ColorCount& sample : histogram.GetColors())
    if (const int nearest = FindNearestOpaque(table, sample.color, transparent); nearest != kNoColorIndex)
      table.SetWeight(nearest, table.GetWeight(nearest) + sample.count);
  if (transparent != kNoColorIndex) table.SetWeight(transparent, histogram.GetTransparentCount());
}

void RemoveUnusedColors(ColorTable& table, const std::vector<NativeQuad>& locked) {
  constexpr uint64_t kUnusedWeight = 5;
  for (int i = 0; i < table.GetCount() && table.GetCount() > 2;) {
    const bool is_needed =
        table.GetWeight(i) > kUnusedWeight || std::ranges::find(locked, table.GetColor(i)) != locked.end();
    is_needed ? void(++i) : RemoveColorAt(i, table);
  }
}

// A full table gives up the colour that is used least.
void AddTransparentEntry(ColorTable& table) {
  if (table.GetCount() == ColorTable::kMaxCount) {
    int rarest = 0;
    for (int i = 1; i < table.GetCount(); ++i)
      if (table.GetWeight(i) < table.GetWeight(rarest)) rarest = i;
    RemoveColorAt(rarest, table);
  }
  table.Append({});
}

// Keeps those entries that a palette made for the picture would have, and takes over its transparent entry when the
// table has none.
void RestrictToGenerated(ColorTable generated, ColorTable& table) {
  const int transparent = FindTransparentColorIndex(generated);
  if (transparent == kNoColorIndex || FindTransparentColorIndex(table) != kNoColorIndex)
    return RestrictToColors(generated, table);
  const NativeQuad entry = generated.GetColor(transparent);
  RemoveColorAt(transparent, generated);
  RestrictToColors(generated, table);
  table.Append(entry);
}

// Viewers that don't know transparency show the matte colour; so does a picture that has none.
void SettleTransparentEntry(ColorTable& table, const PaletteParams& params) {
  const int transparent = FindTransparentColorIndex(table);
  if (transparent == kNoColorIndex) return;
  NativeQuad entry = params.matte.value_or(params.keeps_transparency ? table.GetColor(transparent) : kWhiteQuad);
  entry.alpha = params.keeps_transparency ? 0 : 255;
  table.SetColor(transparent, entry);
}

// Stored palettes may have entries between opaque and transparent, which no indexed picture can show.
void MakeTranslucentColorsOpaque(ColorTable& table) {
  for (int i = 0; i < table.GetCount(); ++i)
    if (const NativeQuad color = table.GetColor(i); color.alpha != 0 && color.alpha != 255)
      table.SetColor(i, {color.blue, color.green, color.red, 255});
}

// Pixels need entries to be matched with, also when a palette that the settings name is gone.
EditedColorTable ApplyEdits(const ColorTable& generated, const TargetSettings& settings) {
  EditedColorTable tables = ApplyColorTableControl(generated.IsEmpty() ? ColorTable{kBlackQuad, kWhiteQuad} : generated,
                                                   settings.color_table_control, settings.web_shift_percent);
  MakeTranslucentColorsOpaque(tables.final_table);
  for (NativeQuad color : {kBlackQuad, kWhiteQuad})
    if (tables.final_table.GetCount() < 2 && !ContainsColor(tables.final_table, color))
      tables.final_table.Append(color, 1);
  return tables;
}

// Pinned colours get half the share of the entries that they have of the picture: the rows of a gradient leave room for
// the text on it.
void LimitPinnedColors(uint64_t pixel_count, int color_count, ColorTable& pinned) {
  pinned.SetPinnedCount(std::min(pinned.GetPinnedCount(), color_count));
  uint64_t covered = 0;
  const ColorTable::Range range = pinned.GetPinnedRange();
  for (int i = range.begin; i < range.end; ++i) covered += pinned.GetWeight(i);
  if (covered == 0) return;
  const uint64_t entries = DivideUp(uint64_t(color_count) * covered, 2 * pixel_count);
  pinned.SetPinnedCount(std::min(pinned.GetPinnedCount(), int(entries)));
}

}  // namespace

PaletteParams::PaletteParams(const TargetSettings& settings)
    : algorithm(settings.reduction_algorithm), color_count(std::clamp(settings.num_colors, 2, ColorTable::kMaxCount)) {
  is_given = IsFixedPaletteAlgorithm(algorithm) || algorithm == ReductionAlgorithm::kBlackWhite;
  if (!is_given) return;
  given = settings.GetFixedColorTable();
  auto_reduce = settings.auto_reduce;
  if (auto_reduce) locked = settings.color_table_control.GetLockedColors();
  keeps_transparency = GetFormatCapabilities(settings.file_format).transparency && settings.transparency;
  if (!settings.no_matte_color) matte = settings.matte_color;
}

EditedColorTable ColorTableMaker::MakeColorTable(const HistogramKey& key, const TargetSettings& settings,
                                                 LProgressScope* progress) {
  const PaletteParams params(settings);
  return ApplyEdits(generated_.GetOrMake({key, params}, [&] { return Generate(key, params, progress); }), settings);
}

std::optional<EditedColorTable> ColorTableMaker::PeekColorTable(const HistogramKey& key,
                                                                const TargetSettings& settings) const {
  const ColorTable* generated = generated_.Find({key, PaletteParams(settings)});
  if (!generated) return {};
  return ApplyEdits(*generated, settings);
}

void ColorTableMaker::Invalidate(const ChangeTest& is_touched) {
  generated_.EraseIf([&](const ColorTableKey& key) { return is_touched(key.first.GetDependence()); });
}

void ColorTableMaker::Trim() {
  constexpr size_t kTablesToKeep = 10000;  // four panes of the most groups that a page can have
  generated_.Trim(kTablesToKeep);
}

ColorTable ColorTableMaker::Generate(const HistogramKey& key, const PaletteParams& params, LProgressScope* progress) {
  switch (params.algorithm) {
    case ReductionAlgorithm::kAdaptive:
    case ReductionAlgorithm::kSelective:
    case ReductionAlgorithm::kPerceptual:
    case ReductionAlgorithm::kFast:
      return MakeAlgorithmicCLUT(key, params, progress);
    default:
      return params.is_given ? AdaptGivenTable(key, params, progress) : ColorTable();
  }
}

ColorTable ColorTableMaker::MakeAlgorithmicCLUT(const HistogramKey& key, const PaletteParams& params,
                                                LProgressScope* progress) {
  PerfTimer timer("MakeAlgorithmicCLUT");
  LProgressScope counting(progress, 0.3);
  const CHistogram& histogram = histograms_.MakeHistogram(key, &counting);
  LProgressScope pinning(progress, 0.5);
  ColorTable pinned;
  if (params.algorithm == ReductionAlgorithm::kSelective) {
    pinned = pinned_colors_.MakePinned(key, &pinning);
    LimitPinnedColors(histogram.GetTotalCount(), params.color_count, pinned);
  }

  const bool weighted = params.algorithm != ReductionAlgorithm::kAdaptive;
  ColorTable table = AdaptiveCLUT::GenerateWithOctree(histogram, params.color_count, weighted, pinned);
  if (params.algorithm == ReductionAlgorithm::kFast) return table;
  LProgressScope refining(progress);
  return JQM::RefineWithJQM(table, histogram, weighted, &refining);
}

ColorTable ColorTableMaker::AdaptGivenTable(const HistogramKey& key, const PaletteParams& params,
                                            LProgressScope* progress) {
  LProgressScope counting(progress, 0.3);
  const CHistogram& histogram = histograms_.MakeHistogram(key, &counting);
  ColorTable table = params.given.IsEmpty() ? ColorTable{kBlackQuad, kWhiteQuad} : params.given;
  table.SetExact(false);
  WeighColorTableByHistogram(table, histogram);

  if (params.auto_reduce) RemoveUnusedColors(table, params.locked);
  const bool lacks_transparency = params.keeps_transparency && FindTransparentColorIndex(table) == kNoColorIndex &&
                                  AdaptiveCLUT::NeedsTransparentEntry(histogram);
  const bool stays_whole =
      params.auto_reduce || (params.algorithm == ReductionAlgorithm::kCustom && table.GetCount() <= params.color_count);
  if (lacks_transparency && stays_whole)
    AddTransparentEntry(table);
  else if (!stays_whole && (lacks_transparency || table.GetCount() > params.color_count))
    RestrictToGenerated(MakeAlgorithmicCLUT(key, params, progress), table);
  SettleTransparentEntry(table, params);
  WeighColorTableByHistogram(table, histogram);
  return table;
}
