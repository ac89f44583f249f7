#include "optimise/dither/quantizer.h"

#include <algorithm>

#include "foundation/parallel.h"
#include "foundation/perf_timer.h"

OutputColors::OutputColors(const ColorTable& final_table, std::span<const uint8_t> index_map) {
  colors_.fill({255, 255, 255, 255});
  std::ranges::copy(final_table.GetColors(), colors_.begin());
  for (size_t i = 0; i < index_map.size(); ++i) colors_[i] = final_table.GetColor(index_map[i]);
}

void CQuantizer::QuantizeRows(const PixelRows& rows) {
  if (target_.transparency_dither) {
    target_.transparency_dither->DitherRows(rows, GetAmounts());
  } else {
    ParallelRows(rows.GetCount(), rows.rect.Width(), [&](int64_t row) {
      for (NativeQuad& pixel : rows.Row(row)) pixel = target_.matte.Apply(pixel);
    });
  }
  MapRows(rows);
}

void Quantize(const Tamarind::ImageTileArray& source, Tamarind::ImageTileArray& destination, const GRegion& region,
              CQuantizer& quantizer, const Tamarind::Channel* dither_weights, LProgressScope* progress) {
  PerfTimer timer("Quantize");
  ProcessPixelRows(
      source, destination, region, dither_weights, [&](const PixelRows& rows) { quantizer.QuantizeRows(rows); },
      progress);
}
