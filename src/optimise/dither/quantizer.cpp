#include "optimise/dither/quantizer.h"

#include <algorithm>

#include "foundation/perf_timer.h"

OutputColors::OutputColors(const ColorTable& final_table, std::span<const uint8_t> index_map) {
  colors_.fill({255, 255, 255, 255});
  std::ranges::copy(final_table.GetColors(), colors_.begin());
  for (size_t i = 0; i < index_map.size(); ++i) colors_[i] = final_table.GetColor(index_map[i]);
}

void CQuantizer::QuantizeRows(const PixelRows& rows) {
  PerfTimer timer("Quantize");
  if (target_.transparency_dither) target_.transparency_dither->DitherRows(rows, GetAmounts());
  MapRows(rows);
}
