#include "imaging/pixels/shapes/shape_channel.h"

#include <algorithm>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/memory/scratch_memory.h"
#include "imaging/geometry/paths/span_buffer.h"
#include "imaging/suites/progress_steps.h"

using Tamarind::Channel;

namespace {

template <class Render>
void RenderInBands(Channel& channel, const VRect& area, int32_t rows, Render render) {
  std::vector<uint8_t> pixels(size_t(area.Width()) * size_t(std::min(rows, area.Height())));
  for (int32_t done = 0; done < area.Height();) {
    VRect band = area;
    band.top += done;
    band.bottom = band.top + std::min(rows, band.Height());
    VDProgressScope::StepCurrentByHeight(band, done, area.Height());
    render(MaskTile{pixels.data(), band, band.Width()});
    channel.WritePixels(ToGRect(band), pixels.data(), band.Width());
    VDProgressScope::PopSubRange();
  }
}

}  // namespace

void RenderShapeIntoChannel(const VDShape& shape, Channel& channel, bool antialias) {
  const VRect bounds = GetPathBoundsRect(shape);
  const uint8_t outside = shape.GetBounds().GetOutsideValue();
  VisitShapePieces(ToVRect(channel.GetBounds()), bounds, [&](const VRect& piece, bool is_inside) {
    if (!is_inside) return channel.FillRect(ToGRect(piece), outside);
    RenderInBands(channel, piece, Channel::kTileSize,
                  [&](const MaskTile& band) { shape.RenderTile(band, kIdentityMapping, bounds, antialias); });
  });
}

void RenderPolygonIntoChannelBanded(const VDPolygon& polygon, Channel& channel, const VRect& area, VPoint samples,
                                    const uint8_t coverage_table[256]) {
  const int32_t edges = polygon.CountEdges(area.top, area.bottom);
  if (edges == 0 || area.IsEmpty()) return;
  int32_t rows = Channel::kTileSize;
  while (rows > 0 && SpanBufferSize(rows, edges, samples.v) > int64_t{StScratchBuffer::kDefaultSize}) --rows;
  if (rows == 0) NanoTrellis::ThrowOperationFailedText("$$$/VDSupport/Err/Paths/TooComplex=The path is too complex.");
  RenderInBands(channel, area, rows, [&](const MaskTile& band) {
    polygon.RenderSampleCounts(band, kIdentityMapping, samples);
    band.MapThrough(coverage_table);
  });
}
