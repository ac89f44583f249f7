#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

using Tamarind::ImageTile;
using Tamarind::ImageTileArray;

namespace {

const LayerRenderer* layer_renderer = nullptr;  // set at start-up

}  // namespace

void SetLayerRenderer(const LayerRenderer* renderer) { layer_renderer = renderer; }

const LayerRenderer& GetLayerRenderer() {
  NanoTrellis::Require(layer_renderer != nullptr);
  return *layer_renderer;
}

Tamarind::TileFiller CImage::MakeTileRenderer() const {
  return [stack = GetLayerStack()](ImageTile& tile) { GetLayerRenderer().RenderTile(stack, tile); };
}

void CImage::CompositeTile(ImageTile& tile) const {
  if (!composite_cache_.ReadTile(tile)) GetLayerRenderer().RenderTile(GetLayerStack(), tile);
}

ImageTileArray CImage::GetCompositeArea(const GRect& area, LProgressScope* progress) const {
  ImageTileArray pixels(area, color_space_, 255, 0, true);
  Tamarind::FillTiles(
      pixels, area, [this](ImageTile& tile) { CompositeTile(tile); }, progress);
  return pixels;
}

ImageTileArray CImage::GetComposite(LProgressScope* progress) {
  if (!composite_cache_.IsValid())
    if (const std::optional<ImageTileArray> pixels = GetLayerRenderer().FindPlainPixels(GetLayerStack()))
      composite_cache_.SetComposite(*pixels);
  return composite_cache_.Complete(GetBounds(), color_space_, MakeTileRenderer(), progress);
}
