#include "imaging/editing/rendering/layer_stack_renderer.h"

#include <algorithm>

#include "foundation/regions/grect_tile_iterator.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/editing/rendering/layer_painter.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/sample_math.h"

using Tamarind::Channel;
using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;
using Tamarind::ImageTileArray;
using Tamarind::kAlphaChannel;
using Tamarind::PixelLayer;
using Tamarind::TileWork;

namespace {

using Nodes = std::span<const LayerNode>;

// Whether nothing but its opacity comes between the layer's pixels and the composite. One that knocks out, or blends
// apart from the layers clipped to it, takes its two opacities one after the other, which rounds otherwise.
bool IsSimple(const CLayer& layer) {
  const CLayerSettings& settings = layer.GetSettings();
  return layer.HasPixels() && !layer.HasEnabledMask() && !layer.HasActiveVisibleEffects() &&
         settings.GetBlendMode() == BlendMode::kNormal && settings.GetDisabledChannels().IsEmpty() &&
         settings.GetBlendRanges() == BlendRanges() && settings.GetKnockout() == Knockout::kNone &&
         settings.GetBlendClipped();
}

uint8_t GetTotalOpacity(const CLayer& layer) { return Mul8(layer.GetOpacity(), layer.GetSettings().GetFillOpacity()); }

bool CoversItsReach(const LayerNode& node) {
  return node.is_opaque && IsSimple(*node.layer) && GetTotalOpacity(*node.layer) == 255;
}

// The layer whose own pixels are the composite. Composites are white where they are transparent, whatever colours a
// layer hides there, so it must be opaque. One that comes from an image in another mode has other channels.
const CLayer* FindPlainLayer(Nodes nodes) {
  if (nodes.size() != 1 || !CoversItsReach(nodes[0]) || !nodes[0].clipped.empty()) return nullptr;
  const CLayer& layer = *nodes[0].layer;
  return layer.GetColorSpace() == layer.GetImage()->GetColorSpace() ? &layer : nullptr;
}

// By how many pixels, both sides together, the area that the widest effect reads is wider than what it paints.
int32_t FindEffectsMargin(Nodes nodes) {
  int32_t margin = 0;
  for (const LayerNode& node : nodes) {
    margin = std::max({margin, FindEffectsMargin(node.members), FindEffectsMargin(node.clipped)});
    if (!node.effects) continue;
    const CLayerFX& effects = node.layer->GetSettings().GetEffects();
    const int32_t angle = node.layer->GetImage()->GetGlobalAngle();
    const GRect pixel = GRect::FromSize(1, 1);
    const GRect reach = effects.GetOuterBounds(pixel, angle).Union(effects.GetInnerBounds(pixel, angle));
    margin = std::max({margin, reach.Width() - 1, reach.Height() - 1});
  }
  return margin;
}

// Each piece reads the effects' margin anew, so wide effects want large pieces; small ones keep the scratch tiles of
// nested groups in the processor's cache.
int32_t ChoosePieceSide(Nodes nodes) {
  constexpr int32_t kMarginsASide = 2;
  constexpr int32_t kMostTiles = 8;
  const int32_t tiles = 1 + FindEffectsMargin(nodes) * kMarginsASide / Channel::kTileSize;
  return std::min(tiles, kMostTiles) * Channel::kTileSize;
}

void PaintInPieces(Nodes nodes, int32_t side, ImageTile& tile) {
  if (tile.IsEmpty()) return;
  // A low tile, such as a band of rows, is cut into pieces that are as much wider.
  const int32_t height = std::min(side, tile.GetHeight());
  for (GRectTileIterator piece(tile.GetBounds(), side * side / height, height); piece.More(); piece.Next()) {
    ImageTile part = tile.GetPart(*piece);
    PaintLayers(nodes, part);
  }
}

}  // namespace

TileWork PrepareTreeTiles(std::vector<LayerNode> nodes) {
  if (const CLayer* plain = FindPlainLayer(nodes)) return {[plain](ImageTile& tile) { plain->GetTile(tile); }};
  const int32_t side = ChoosePieceSide(nodes);
  return {[nodes = std::move(nodes), side](ImageTile& tile) { PaintInPieces(nodes, side, tile); }, side};
}

TileWork LayerStackRenderer::PrepareTiles(LayerStack layers, const GRect& area) const {
  return PrepareTreeTiles(BuildLayerTree(layers, area));
}

void LayerStackRenderer::RenderChannel(LayerStack layers, ChannelBuffer& buffer, int channel) const {
  std::vector<LayerNode> nodes = BuildLayerTree(layers, buffer.GetBounds());
  if (nodes.empty()) return buffer.SetConstant(channel == kAlphaChannel ? 0 : 255);
  if (const CLayer* plain = FindPlainLayer(nodes)) return plain->GetChannelBuffer(buffer, channel);

  const CLayer& bottom = *nodes.front().layer;
  if (channel == kAlphaChannel && nodes.front().reach.Contains(buffer.GetBounds())) {
    if (bottom.IsBackground() && CoversItsReach(nodes.front())) return buffer.SetConstant(255);
    if (IsSingleSimpleLayer(layers)) {
      bottom.GetImage()->ReadLayerChannel(buffer, bottom, kAlphaChannel);
      buffer.MultiplyConstant(GetTotalOpacity(bottom));
      return;
    }
  }
  Tamarind::FillChannelFromTiles(buffer, channel, bottom.GetImage()->GetColorSpace(),
                                 PrepareTreeTiles(std::move(nodes)).fill);
}

bool LayerStackRenderer::IsSingleSimpleLayer(LayerStack layers) const {
  return layers.size() == 1 && IsSimple(*layers.front());
}

std::optional<ImageTileArray> LayerStackRenderer::FindPlainPixels(LayerStack layers) const {
  if (layers.empty()) return std::nullopt;
  const CImage& image = *layers.front()->GetImage();
  if (image.AnyLayerShowsEffects()) return std::nullopt;  // not worth laying them out for this
  const auto* layer = dynamic_cast<const PixelLayer*>(FindPlainLayer(BuildLayerTree(layers, image.GetBounds())));
  if (!layer || layer->GetBounds() != image.GetBounds()) return std::nullopt;
  return layer->GetPixels();
}
