#pragma once

#include <compare>
#include <optional>
#include <utility>
#include <vector>

#include "optimise/keyed_cache.h"
#include "optimise/targets/palettes/histogram_cache.h"
#include "optimise/targets/palettes/pinned_colors.h"
#include "target_settings/color_tables/apply_color_table_control.h"
#include "target_settings/target_settings.h"

// What a generated palette depends on besides the pixels.
struct PaletteParams {
  explicit PaletteParams(const TargetSettings& settings);

  ReductionAlgorithm algorithm;
  int color_count;  // 2 to 256

  // The rest counts only for a palette that is given.
  bool is_given = false;
  ColorTable given;
  bool auto_reduce = false;
  std::vector<NativeQuad> locked;  // which auto_reduce leaves alone
  bool keeps_transparency = false;
  std::optional<NativeQuad> matte;

  friend auto operator<=>(const PaletteParams&, const PaletteParams&) = default;
};

// Makes the palettes of a document's indexed targets. What the user changes in a palette is applied afresh with each
// call; everything before is worked out once.
class ColorTableMaker {
 public:
  ColorTableMaker(HistogramCache& histograms, PinnedColorCache& pinned_colors)
      : histograms_(histograms), pinned_colors_(pinned_colors) {}

  // The final table has at least two colours.
  EditedColorTable MakeColorTable(const HistogramKey& key, const TargetSettings& settings,
                                  LProgressScope* progress = nullptr);
  // Nothing unless the palette was generated before.
  std::optional<EditedColorTable> PeekColorTable(const HistogramKey& key, const TargetSettings& settings) const;

  void Invalidate(const ChangeTest& is_touched);
  void Trim();
  void Clear() { generated_.Clear(); }

 private:
  using ColorTableKey = std::pair<HistogramKey, PaletteParams>;

  ColorTable Generate(const HistogramKey& key, const PaletteParams& params, LProgressScope* progress);
  ColorTable MakeAlgorithmicCLUT(const HistogramKey& key, const PaletteParams& params, LProgressScope* progress);
  ColorTable AdaptGivenTable(const HistogramKey& key, const PaletteParams& params, LProgressScope* progress);

  HistogramCache& histograms_;
  PinnedColorCache& pinned_colors_;
  KeyedCache<ColorTableKey, ColorTable> generated_;
};
