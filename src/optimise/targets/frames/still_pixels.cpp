#include "optimise/targets/frames/still_pixels.h"

#include "formats/format_helper.h"
#include "foundation/parallel.h"
#include "imaging/pixels/tiles/tile_walk.h"
#include "target_settings/settings_comparison.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;

namespace {

std::vector<uint8_t> ReadEntries(const Channel& indexes, const GRect& rect) {
  std::vector<uint8_t> entries(size_t(rect.Area()));
  indexes.ReadPixels(rect, entries.data(), rect.Width());
  return entries;
}

std::vector<NativeQuad> ReadColors(const ImageTileArray& pixels, const GRect& rect) {
  std::vector<NativeQuad> colors(size_t(rect.Area()));
  pixels.ReadInterleaved(rect, colors.data(), rect.Width() * ptrdiff_t{sizeof(NativeQuad)});
  return colors;
}

}  // namespace

bool CanFlicker(const TargetSettings& settings) {
  const bool diffuses_colors = settings.IsDithering() && (settings.dither_algorithm == DitherAlgorithm::kDiffusion ||
                                                          settings.dither_algorithm == DitherAlgorithm::kFastDiffusion);
  return HoldsAllFrames(settings.file_format) && !UsesLossyGIF(settings) &&
         (diffuses_colors || GetSupportedTransparencyDither(settings) == DitherAlgorithm::kDiffusion);
}

void KeepStillPixels(const PreviousFrame& previous, const ImageTileArray& pixels, Channel& indexes) {
  std::vector<GRect> tiles;
  Tamarind::WalkTiles(indexes.GetBounds(), indexes.GetBounds(), [&](const Tamarind::TilePiece& piece) {
    tiles.push_back(piece.rect);
    return true;
  });
  const Channel& shown = previous.result->indexes;
  std::vector<std::vector<uint8_t>> changed(tiles.size());  // nothing for tiles that stand still
  ParallelFor(int64_t(tiles.size()), [&](int64_t i) {
    const GRect& tile = tiles[size_t(i)];
    if (pixels.Equals(previous.pixels, tile)) return;
    const std::vector<NativeQuad> now = ReadColors(pixels, tile), before = ReadColors(previous.pixels, tile);
    const std::vector<uint8_t> kept = ReadEntries(shown, tile);
    std::vector<uint8_t> entries = ReadEntries(indexes, tile);
    for (size_t at = 0; at < entries.size(); ++at)
      if (now[at] == before[at]) entries[at] = kept[at];
    changed[size_t(i)] = std::move(entries);
  });
  for (size_t i = 0; i < tiles.size(); ++i) {
    if (changed[i].empty()) {
      indexes.CopyFrom(shown, tiles[i], tiles[i].Origin());  // and so shares its memory
    } else {
      indexes.WritePixels(tiles[i], changed[i].data(), tiles[i].Width());
    }
  }
}
