#include "imaging/editing/layer_painter.h"

#include <algorithm>

#include "imaging/core/layers/layer.h"
#include "imaging/core/pixels/channel_buffer.h"
#include "imaging/core/pixels/scratch_tile.h"
#include "imaging/suites/sample_math.h"

using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;
using Tamarind::kAlphaChannel;
using Tamarind::StScratchChannelBuffer;
using Tamarind::StScratchImageTile;

namespace {

using Nodes = std::span<const LayerNode>;

class StTileCopy : public StScratchImageTile {
 public:
  explicit StTileCopy(const ImageTile& source)
      : StScratchImageTile(source.GetBounds(), source.GetColorSpace(), source.HasMask()) {
    CopyPixelsFrom(source);
  }
};

// What a layer that knocks out shows through: the pixels beneath its group, or those beneath all layers but the
// background. Only there when some layer does knock out.
struct Backdrops {
  const ImageTile* shallow = nullptr;
  const ImageTile* deep = nullptr;
};

// How much of a layer counts, pixel by pixel.
class Coverage : public StScratchChannelBuffer {
 public:
  Coverage(const ImageTile& tile, uint8_t value) : StScratchChannelBuffer(tile.GetBounds()) { SetConstant(value); }

  void LimitToShapeOf(ImageTile& content) { Multiply(ChannelBuffer(content, kAlphaChannel)); }
  void LimitToMaskOf(const CLayer& layer) {
    if (!layer.HasEnabledMask()) return;
    StScratchChannelBuffer mask(GetBounds());
    layer.ReadLayerMask(mask);
    // As a factor of all pixels an even grey would be rounded otherwise than in a larger tile that isn't even.
    if (!mask.IsConstant(0) && !mask.IsConstant(255)) mask.Materialize();
    Multiply(mask);
  }
};

bool AnyKnocksOut(Nodes nodes) {
  return std::ranges::any_of(nodes, [](const LayerNode& node) {
    return node.layer->GetSettings().GetKnockout() != Knockout::kNone || AnyKnocksOut(node.members) ||
           AnyKnocksOut(node.clipped);
  });
}

// In these modes a faint layer isn't the same as a mix of the picture with and without it, and the latter is wanted.
bool BlendsAtFullStrength(BlendMode mode) {
  switch (mode) {
    case BlendMode::kDifference:
    case BlendMode::kColorDodge:
    case BlendMode::kColorBurn:
    case BlendMode::kLinearBurn:
    case BlendMode::kLinearDodge:
    case BlendMode::kLinearLight:
    case BlendMode::kVividLight:
    case BlendMode::kHardMix:
      return true;
    default:
      return false;
  }
}

void PaintNode(const LayerNode& node, ImageTile& destination, const Backdrops& backdrops);

void PaintNodes(Nodes nodes, ImageTile& destination, const Backdrops& backdrops) {
  for (const LayerNode& node : nodes) PaintNode(node, destination, backdrops);
}

// Members of a group show through to what `beneath` holds now.
void PaintMembers(const LayerNode& group, ImageTile& beneath, const Backdrops& backdrops) {
  if (!AnyKnocksOut(group.members)) return PaintNodes(group.members, beneath, backdrops);
  const StTileCopy shallow(beneath);
  PaintNodes(group.members, beneath, {&shallow, backdrops.deep});
}

// A group whose layers blend with the picture beneath it as if there were no group.
void PaintPassThrough(const LayerNode& group, ImageTile& destination, const Backdrops& backdrops, uint8_t opacity) {
  Coverage coverage(destination, opacity);
  coverage.LimitToMaskOf(*group.layer);
  if (coverage.IsConstant(255)) return PaintMembers(group, destination, backdrops);
  StTileCopy with_group(destination);
  PaintMembers(group, with_group, backdrops);
  destination.CompositeTile(with_group, coverage, BlendMode::kReplace);
}

// Blends the content into a copy of the backdrop first, which then takes the layer's place in the destination.
void PaintIsolated(const LayerNode& node, ImageTile& content, ImageTile& destination, const Backdrops& backdrops,
                   uint8_t opacity) {
  const CLayer& layer = *node.layer;
  const CLayerSettings& settings = layer.GetSettings();
  const Knockout knockout = settings.GetKnockout();
  StTileCopy working(knockout == Knockout::kNone      ? destination
                     : knockout == Knockout::kShallow ? *backdrops.shallow
                                                      : *backdrops.deep);
  Coverage inside(destination, settings.GetFillOpacity());
  settings.GetBlendRanges().ApplyLayerRanges(content, inside);
  Coverage outside(destination, opacity);
  outside.LimitToMaskOf(layer);
  (settings.GetTransparencyShapesLayer() ? outside : inside).LimitToShapeOf(content);

  working.CompositeTile(content, inside, settings.GetBlendMode());
  if (!settings.GetBlendClipped()) PaintNodes(node.clipped, working, backdrops);
  destination.CompositeTile(working, outside, BlendMode::kReplace);
}

void PaintContent(const LayerNode& node, ImageTile& destination, const Backdrops& backdrops, uint8_t opacity) {
  const CLayer& layer = *node.layer;
  const CLayerSettings& settings = layer.GetSettings();
  if (node.is_group && settings.GetBlendMode() == BlendMode::kPassThrough)
    return PaintPassThrough(node, destination, backdrops, Mul8(opacity, settings.GetFillOpacity()));

  StScratchImageTile content(destination.GetBounds(), destination.GetColorSpace(), true);
  if (node.is_group) {
    content.Clear();
    PaintMembers(node, content, backdrops);
  } else {
    layer.GetTile(content);
  }
  if (settings.GetBlendClipped() && !node.clipped.empty()) {
    ImageTile colors = content.WithoutMask();  // the clipped layers change the colours, not the shape
    PaintNodes(node.clipped, colors, backdrops);
  }

  // Also where no clipped layer lies on top: rounding must not tell how far one reaches.
  if (!settings.GetBlendClipped() || settings.GetKnockout() != Knockout::kNone ||
      BlendsAtFullStrength(settings.GetBlendMode()))
    return PaintIsolated(node, content, destination, backdrops, opacity);

  Coverage coverage(destination, Mul8(opacity, settings.GetFillOpacity()));
  coverage.LimitToShapeOf(content);
  coverage.LimitToMaskOf(layer);
  settings.GetBlendRanges().ApplyLayerRanges(content, coverage);
  destination.CompositeTile(content, coverage, settings.GetBlendMode());
}

void PaintNode(const LayerNode& node, ImageTile& destination, const Backdrops& backdrops) {
  const CLayerSettings& settings = node.layer->GetSettings();
  const ChannelBitSet disabled = settings.GetDisabledChannels();
  if (disabled.Count() >= destination.GetChannelCount()) return;
  if (disabled.IsEmpty() && !settings.GetBlendRanges().LimitsByUnderlying())
    return PaintContent(node, destination, backdrops, settings.GetOpacity());

  // What depends on the pixels beneath, or must leave some of them alone, is made beside them and merged afterwards.
  StTileCopy result(destination);
  PaintContent(node, result, backdrops, 255);
  result.CopyChannelsFrom(destination, disabled);
  Coverage coverage(destination, settings.GetOpacity());
  settings.GetBlendRanges().ApplyUnderlyingRanges(destination, coverage);
  destination.CompositeTile(result, coverage, BlendMode::kReplace);
}

}  // namespace

void PaintLayers(Nodes nodes, ImageTile& destination) {
  if (!AnyKnocksOut(nodes)) return PaintNodes(nodes, destination, {});
  const size_t background = nodes.front().layer->IsBackground() && !AnyKnocksOut(nodes.first(1)) ? 1 : 0;
  PaintNodes(nodes.first(background), destination, {});
  const StTileCopy backdrop(destination);
  PaintNodes(nodes.subspan(background), destination, {&backdrop, &backdrop});
}
