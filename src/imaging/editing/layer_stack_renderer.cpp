#include "imaging/editing/layer_stack_renderer.h"

#include "foundation/regions/grect_tile_iterator.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/pixels/scratch_tile.h"
#include "imaging/editing/layer_painter.h"
#include "imaging/editing/layer_tree.h"

using Tamarind::ImageTile;
using Tamarind::ImageTileArray;
using Tamarind::PixelLayer;

namespace {

// Composites are white where they are transparent, whatever colours a layer hides there: such layers are drawn.
bool IsDrawnPlainly(const CLayer& layer) {
  const CLayerSettings& settings = layer.GetSettings();
  return layer.IsKnownOpaque() && !layer.HasEnabledMask() && settings.GetBlendMode() == BlendMode::kNormal &&
         settings.GetOpacity() == 255 && settings.GetFillOpacity() == 255 && settings.GetDisabledChannels().IsEmpty() &&
         settings.GetBlendRanges() == BlendRanges() && settings.GetKnockout() == Knockout::kNone;
}

// The layer whose own pixels are the composite: the only one that shows anything, drawn plainly.
const CLayer* FindPlainLayer(LayerStack layers) {
  const CLayer* plain = nullptr;
  for (const CLayer* layer : layers) {
    if (layer->IsClipped() || !layer->HasPixels()) return nullptr;  // groups can hide what is visible itself
    if (!layer->IsVisible() || layer->IsKnownBlank(layer->GetBounds())) continue;
    if (plain || !IsDrawnPlainly(*layer)) return nullptr;
    plain = layer;
  }
  return plain;
}

}  // namespace

void LayerStackRenderer::RenderTile(LayerStack layers, ImageTile& tile) const {
  if (const CLayer* plain = FindPlainLayer(layers)) return plain->GetTile(tile);
  tile.Clear();
  // Small pieces keep the scratch tiles of nested groups in the processor's cache.
  const GRect piece_size = Tamarind::GetTileChunkRect(tile.GetBounds(), tile.GetChannelCount() + 1);
  for (GRectTileIterator piece(tile.GetBounds(), piece_size.Width(), piece_size.Height()); piece.More(); piece.Next()) {
    ImageTile part = tile.GetPart(*piece);
    PaintLayers(BuildLayerTree(layers, *piece), part);
  }
}

std::optional<ImageTileArray> LayerStackRenderer::FindPlainPixels(LayerStack layers) const {
  const auto* layer = dynamic_cast<const PixelLayer*>(FindPlainLayer(layers));
  if (!layer || !layer->GetImage() || layer->GetBounds() != layer->GetImage()->GetBounds()) return std::nullopt;
  return layer->GetPixels();
}
