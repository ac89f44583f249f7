#include "optimise/targets/indexed_target.h"

#include <algorithm>
#include <vector>

#include "formats/gif/gif_format.h"
#include "optimise/dither/diffusion_quantizer.h"
#include "optimise/dither/dither_matrices.h"
#include "optimise/dither/ordered_quantizer.h"
#include "optimise/dither/transparency_dither.h"
#include "optimise/palette/exact_color_index.h"
#include "target_settings/color_tables/color_table_search.h"
#include "target_settings/settings_comparison.h"

using Tamarind::Channel;

namespace {

bool KeepsTransparency(const TargetSettings& settings) {
  return GetFormatCapabilities(settings.file_format).transparency && settings.transparency;
}

// None for pixels that become wholly opaque or transparent. Without transparent ones all lie on something.
std::optional<NativeQuad> GetMatte(const TargetSettings& settings) {
  if (!settings.no_matte_color) return settings.matte_color;
  if (!KeepsTransparency(settings)) return kWhiteQuad;
  return {};
}

// The rows of both must run in the same direction, or their patterns disturb each other.
bool IsSerpentine(const TargetSettings& settings) {
  const bool diffuses = settings.dither_algorithm == DitherAlgorithm::kDiffusion ||
                        settings.dither_algorithm == DitherAlgorithm::kFastDiffusion;
  return diffuses && settings.IsDithering() && !UsesLossyGIF(settings);
}

std::shared_ptr<CTransparencyDither> MakeTransparencyDither(const TargetSettings& settings, const MatteSpec& matte,
                                                            int32_t width) {
  switch (GetSupportedTransparencyDither(settings)) {
    case DitherAlgorithm::kDiffusion:
      return std::make_shared<CTransparencyDiffusionDither>(matte, width, settings.transparency_dither_amount,
                                                            IsSerpentine(settings));
    case DitherAlgorithm::kPattern:
      return std::make_shared<CTransparencyOrderedDither>(matte, GetPatternMatrix());
    case DitherAlgorithm::kNoise:
      return std::make_shared<CTransparencyOrderedDither>(matte, GetNoiseMatrix());
    default:
      return nullptr;
  }
}

std::unique_ptr<CQuantizer> MakeQuantizer(const IndexedTargetSource& source) {
  const TargetSettings& settings = source.settings;
  const int32_t width = source.region.GetBounds().Width();
  const int percent = settings.dither_percent;
  QuantizerTarget target = MakeQuantizerTarget(source, width);
  if (source.tables.generated.IsExact() && !target.transparency_dither)
    return std::make_unique<CExactQuantizer>(std::move(target), source.tables.generated);

  switch (settings.IsDithering() ? settings.dither_algorithm : DitherAlgorithm::kNone) {
    case DitherAlgorithm::kDiffusion:
      if (!source.dither_weights)
        return std::make_unique<CDiffusionQuantizer>(std::move(target), source.search, width, percent, true);
      return std::make_unique<CVariableDiffusionQuantizer>(std::move(target), source.search, width, percent,
                                                           settings.zones[Zone::kDither].floor, true);
    case DitherAlgorithm::kFastDiffusion:
      return std::make_unique<CFastDiffusionQuantizer>(std::move(target), source.inverse_map, width);
    case DitherAlgorithm::kPattern:
      return std::make_unique<COrderedQuantizer>(std::move(target), source.search, GetPatternMatrix());
    case DitherAlgorithm::kNoise:
      return std::make_unique<COrderedQuantizer>(std::move(target), source.search, GetNoiseMatrix());
    default:
      return std::make_unique<CNoDitherQuantizer>(std::move(target), source.search);
  }
}

}  // namespace

MatteSpec MakeMatteSpec(const TargetSettings& settings, bool is_animation) {
  const bool keeps_transparency = KeepsTransparency(settings);
  TransparencyMode mode = TransparencyMode::kNone;
  if (keeps_transparency && is_animation && LeavesOutRepetition()) {
    mode = TransparencyMode::kRedundantPixels;
  } else if (keeps_transparency || settings.reduction_algorithm == ReductionAlgorithm::kCustom) {
    mode = TransparencyMode::kTransparent;
  }
  return MatteSpec::Make(GetMatte(settings), mode, UsesTransparencyDither(settings));
}

// Pixels can only become transparent when the table has an entry for them.
MatteSpec MakeQuantizerMatte(const IndexedTargetSource& source) {
  const bool has_transparent = FindTransparentColorIndex(source.tables.generated) != kNoColorIndex;
  const auto mode = has_transparent ? TransparencyMode::kRedundantPixels : TransparencyMode::kNone;
  return MatteSpec::Make(GetMatte(source.settings), mode, has_transparent && UsesTransparencyDither(source.settings));
}

QuantizerTarget MakeQuantizerTarget(const IndexedTargetSource& source, int32_t width) {
  const MatteSpec matte = MakeQuantizerMatte(source);
  return {OutputColors(source.tables.final_table, source.tables.index_map), matte,
          matte.has_transparency_dither ? MakeTransparencyDither(source.settings, matte, width) : nullptr};
}

TargetResult MakeIndexedTarget(const IndexedTargetSource& source, LProgressScope* progress) {
  return {QuantizeToIndexes(source, source.region, *MakeQuantizer(source), progress), source.tables.final_table};
}

Channel QuantizeToIndexes(const IndexedTargetSource& source, const GRegion& region, CQuantizer& quantizer,
                          LProgressScope* progress) {
  const CExactColorIndex entries(source.tables.final_table);
  Channel indexes(region.GetBounds());
  std::vector<uint8_t> buffer;
  const auto store = [&](const GRect& rect, const NativeQuad* pixels, ptrdiff_t row_bytes) {
    const size_t width = size_t(rect.Width());
    buffer.resize(size_t(rect.Area()));
    for (int64_t row = 0; row < rect.Height(); ++row) {
      const auto* from = pixels + row * (row_bytes / ptrdiff_t{sizeof(NativeQuad)});
      std::transform(from, from + width, buffer.data() + size_t(row) * width,
                     [&](NativeQuad pixel) { return uint8_t(entries.FindIndex(pixel)); });
    }
    indexes.WritePixels(rect, buffer.data(), ptrdiff_t(width));
  };
  ProcessPixelRows(
      source.pixels, region, source.dither_weights, [&](const PixelRows& rows) { quantizer.QuantizeRows(rows); }, store,
      progress);
  return indexes;
}
