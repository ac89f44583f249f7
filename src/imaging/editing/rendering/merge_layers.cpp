/*
 * Draws chosen layers into a new tile array in three steps: find the rectangle, build the layer
 * tree for it, and fill the tiles from the tree. When trimming, the tree comes first and the
 * rectangle is then cut to what its nodes show.
 */
#include "imaging/editing/rendering/merge_layers.h"

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/rendering/layer_stack_renderer.h"

using Tamarind::ImageTileArray;

namespace {

// A rectangle around all that a layer can cover, effects included.
constexpr int32_t kFar = 1 << 29;
// Its sides are 1 << 30 long, which an int32_t still holds; with a `kFar` twice as large they
// would overflow.
constexpr GRect kEverywhere{-kFar, -kFar, kFar, kFar};

// Clipped layers add nothing to their base.
GRect FindVisibleBounds(std::span<const LayerNode> nodes) {
  GRect bounds;
  for (const LayerNode& node : nodes)
    bounds.UnionWith(node.kind == LayerNode::Kind::kLayer ? GetLayerVisibleBounds(*node.layer, true)
                                                          : FindVisibleBounds(node.members));
  return bounds;
}

ImageTileArray Render(const CImage& image, std::vector<LayerNode> nodes, const GRect& rect, LProgressScope* progress) {
  ImageTileArray pixels(rect, image.GetColorSpace(), 255, 0, true);
  Tamarind::FillTiles(pixels, rect, PrepareTreeTiles(std::move(nodes)), progress);
  return pixels;
}

}  // namespace

ImageTileArray MergeLayers(const CImage& image, const LayerChoice& choice, const MergeArea& area,
                           LProgressScope* progress) {
  NanoTrellis::Require(image.GetLayerCount() > 0);
  GRect rect = area.trim_to_content ? kEverywhere : image.GetBounds();
  if (area.clip) rect.IntersectWith(*area.clip);
  std::vector<LayerNode> nodes = BuildLayerTree(image.GetLayerStack(), rect, choice);
  // Takes the bounds from the tree, so that hidden and left-out layers don't enlarge the result.
  if (area.trim_to_content) rect.IntersectWith(FindVisibleBounds(nodes));
  if (rect.IsEmpty()) return Render(image, {}, GRect::FromSize(1, 1), progress);
  // Has to wait for the trimming, since `kEverywhere` is no size for real pixels.
  CheckLayerSize(rect);
  return Render(image, std::move(nodes), rect, progress);
}

ImageTileArray RenderIntoTileArray(const CImage& image, const GRect& rect, LProgressScope* progress) {
  // Inside the canvas the image's own composite serves; a rectangle that sticks out anywhere is
  // drawn anew as a whole.
  if (image.GetBounds().Contains(rect)) return image.GetCompositeArea(rect, progress);
  return Render(image, BuildLayerTree(image.GetLayerStack(), rect), rect, progress);
}
