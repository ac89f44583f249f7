#include "imaging/editing/rendering/layer_painter.h"

#include <algorithm>

#include "imaging/core/image/image.h"
#include "imaging/editing/rendering/effect_stacking.h"
#include "imaging/editing/rendering/layer_coverage.h"
#include "imaging/editing/rendering/tile_copy.h"
#include "imaging/effects/drawing/layer_effects_draw.h"
#include "imaging/suites/sample_math.h"

using Tamarind::ImageTile;
using Tamarind::StScratchImageTile;

namespace {

using Nodes = std::span<const LayerNode>;
using Masks = LayerCoverage::Masks;

// What a layer that knocks out shows through: the pixels beneath its group, or those beneath all layers but the
// background. Only there when some layer does knock out.
struct Backdrops {
  const ImageTile* shallow = nullptr;
  const ImageTile* deep = nullptr;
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
    case BlendMode::kDissolve:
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

void PaintNodes(Nodes nodes, ImageTile& destination, const Backdrops& backdrops);

// Members of a group show through to what `beneath` holds now.
void PaintMembers(const LayerNode& group, ImageTile& beneath, const Backdrops& backdrops) {
  StOptionalImageTile shallow(AnyKnocksOut(group.members), beneath);
  PaintNodes(group.members, beneath, {shallow.Get(), backdrops.deep});
}

// Clipped layers change the colours of their base, not its shape, and show through to it.
void PaintClipped(Nodes clipped, ImageTile& base) {
  ImageTile colors = base.WithoutMask();
  StOptionalImageTile backdrop(AnyKnocksOut(clipped), colors);
  PaintNodes(clipped, colors, {backdrop.Get(), backdrop.Get()});
}

// Draws one layer or group. Which way it takes depends on its settings alone, never on what lies in the tile, since the
// ways round differently.
class NodePainter {
 public:
  NodePainter(const LayerNode& node, const GRect& bounds, const Backdrops& backdrops)
      : node_(node),
        layer_(*node.layer),
        settings_(layer_.GetSettings()),
        effects_(node.effects.get()),
        bounds_(bounds),
        backdrops_(backdrops) {}

  void Paint(ImageTile& destination) const {
    if (node_.kind == LayerNode::Kind::kBareGroup) return PaintMembers(node_, destination, backdrops_);
    if (!TakesTwoSteps()) return PaintWithEffects(destination, settings_.GetOpacity());

    StTileCopy result(destination);
    PaintWithEffects(result, 255);
    const ChannelBitSet disabled = settings_.GetDisabledChannels();
    if (!disabled.IsEmpty()) result.CopyChannelsFrom(destination, disabled);
    LayerCoverage coverage(layer_, bounds_, settings_.GetOpacity());
    coverage.DissolveAndMask(Masks::kGlobal);
    settings_.GetBlendRanges().ApplyUnderlyingRanges(destination, coverage);
    destination.CompositeTile(result, coverage, BlendMode::kReplace);
  }

  // Whether the layer writes every sample of the destination and reads none.
  bool Overwrites() const { return node_.is_opaque && node_.reach.Contains(bounds_) && IsPlain(); }
  bool OnlyMapsColors() const { return IsAdjustment() && IsPlain(); }

 private:
  bool IsGroup() const { return node_.kind == LayerNode::Kind::kGroup; }
  bool IsAdjustment() const { return layer_.GetLayerType() == LayerType::kAdjustment; }

  // What depends on the pixels beneath, must leave some of them alone or acts on the layer together with its effects,
  // is made beside the destination and merged afterwards.
  bool TakesTwoSteps() const {
    return !settings_.GetDisabledChannels().IsEmpty() || settings_.GetBlendRanges().LimitsByUnderlying() ||
           HasGlobalMask(layer_) ||
           (settings_.GetOpacity() < 255 && (effects_ || settings_.GetBlendMode() == BlendMode::kDissolve));
  }

  bool IsIsolated() const {
    return !settings_.GetBlendClipped() || settings_.GetKnockout() != Knockout::kNone ||
           BlendsAtFullStrength(settings_.GetBlendMode()) || (effects_ && EffectsNeedIsolation(layer_));
  }

  // Whether the content's transparency also limits the knockout, the effects and the clipped layers.
  bool IsShapedByContent() const {
    return IsGroup() ||
           (settings_.GetTransparencyShapesLayer() && !IsAdjustment() && layer_.GetLayerType() != LayerType::kFill);
  }

  // With effects the opacity is 255.
  void PaintWithEffects(ImageTile& result, uint8_t opacity) const {
    if (IsGroup() && settings_.GetBlendMode() == BlendMode::kPassThrough) return PaintPassThrough(result, opacity);
    if (effects_) DrawUnconcealedShadow(*effects_, result);
    IsIsolated() ? PaintIsolated(result, opacity) : PaintDirectly(result, opacity);
    if (effects_) PaintEffectsAbove(*effects_, result);
  }

  // A group whose layers blend with the picture beneath it as if there were no group.
  void PaintPassThrough(ImageTile& result, uint8_t opacity) const {
    LayerCoverage coverage(layer_, bounds_, Mul8(opacity, settings_.GetFillOpacity()));
    coverage.DissolveAndMask(Masks::kOwn);
    if (coverage.IsConstant(255)) return PaintMembers(node_, result, backdrops_);
    StTileCopy with_group(result);
    PaintMembers(node_, with_group, backdrops_);
    result.CompositeTile(with_group, coverage, BlendMode::kReplace);
  }

  bool IsUnblended(uint8_t opacity) const {
    return opacity == 255 && settings_.GetFillOpacity() == 255 && settings_.GetBlendMode() == BlendMode::kNormal &&
           !layer_.HasEnabledMask() && !settings_.GetBlendRanges().LimitsByLayer();
  }

  bool IsPlain() const { return !effects_ && !TakesTwoSteps() && !IsIsolated() && IsUnblended(settings_.GetOpacity()); }

  // Whether the layer's pixels are all that will be left, or the adjustment's colours.
  bool ReplacesAll(const ImageTile& result, uint8_t opacity) const {
    return IsUnblended(opacity) && (IsAdjustment() ? result.IsMaskFilledWith(255) : node_.is_opaque);
  }

  void PaintDirectly(ImageTile& result, uint8_t opacity) const {
    if (ReplacesAll(result, opacity)) return MakeContent(result, result);  // the same bytes, without the detour
    StScratchImageTile content(bounds_, result.GetColorSpace(), !IsAdjustment());
    MakeContent(result, content);
    LayerCoverage coverage(layer_, bounds_, Mul8(opacity, settings_.GetFillOpacity()));
    if (content.HasMask()) coverage.LimitToTransparencyOf(content);
    coverage.DissolveAndMask(Masks::kOwn);
    BlendContent(content, coverage, result);
  }

  // Blends the content into a copy of the backdrop first, which then takes the result's place inside the layer's shape.
  // The copy is older than the effects beneath the layer: that is how the layer hides them.
  void PaintIsolated(ImageTile& result, uint8_t opacity) const {
    const Knockout knockout = settings_.GetKnockout();
    const ImageTile* backdrop = knockout == Knockout::kShallow ? backdrops_.shallow : backdrops_.deep;
    StTileCopy working(knockout == Knockout::kNone ? result : backdrop->GetPart(bounds_));
    if (effects_ && knockout != Knockout::kNone) DrawUnconcealedShadow(*effects_, working);
    if (effects_) PaintEffectsBeneath(*effects_, result);

    StScratchImageTile content(bounds_, result.GetColorSpace(), !IsAdjustment());
    MakeContent(working, content);
    LayerCoverage fill(layer_, bounds_, settings_.GetFillOpacity());
    LayerCoverage shape(layer_, bounds_, opacity);
    if (content.HasMask()) (IsShapedByContent() ? shape : fill).LimitToTransparencyOf(content);
    fill.Dissolve();
    shape.DissolveAndMask(Masks::kOwn);
    if (shape.IsConstant(0)) return;

    BlendContent(content, fill, working);
    if (!settings_.GetBlendClipped()) PaintNodes(node_.clipped, working, backdrops_);
    if (effects_) PaintEffectsInside(*effects_, working);
    result.CompositeTile(working, shape, BlendMode::kReplace);
  }

  // The pixels that go through the layer's blend mode.
  void MakeContent(const ImageTile& beneath, ImageTile& content) const {
    if (IsGroup()) {
      content.Clear();
      return PaintMembers(node_, content, backdrops_);
    }
    IsAdjustment() ? layer_.ApplyToTile(beneath, content) : layer_.GetImage()->GetLayerTile(content, layer_);
    if (settings_.GetBlendClipped()) PaintClipped(node_.clipped, content);
    if (effects_ && settings_.GetBlendInterior()) {
      ImageTile colors = content.WithoutMask();
      DrawInnerEffects(*effects_, colors);
    }
  }

  // An adjustment changes the colours that are there and adds none.
  void BlendContent(const ImageTile& content, LayerCoverage& coverage, ImageTile& target) const {
    if (coverage.IsConstant(0)) return;
    settings_.GetBlendRanges().ApplyLayerRanges(content, coverage);
    const BlendMode own_mode = settings_.GetBlendMode();
    const BlendMode mode = own_mode == BlendMode::kDissolve ? BlendMode::kNormal : own_mode;  // the coverage did that
    if (!IsAdjustment()) return target.CompositeTile(content, coverage, mode);
    coverage.LeaveOutTransparentPixelsOf(target);
    target.WithoutMask().CompositeTile(content, coverage, mode);
  }

  const LayerNode& node_;
  const CLayer& layer_;
  const CLayerSettings& settings_;
  const EffectLayout* effects_;
  GRect bounds_;
  const Backdrops& backdrops_;
};

void PaintNodes(Nodes nodes, ImageTile& destination, const Backdrops& backdrops) {
  for (const LayerNode& node : nodes) {
    if (!node.ShowsIn(destination.GetBounds())) continue;
    ImageTile part = destination.GetPart(destination.GetBounds().Intersection(node.reach));
    NodePainter(node, part.GetBounds(), backdrops).Paint(part);
  }
}

// A photograph with adjustments on it needs no cleared tile, and no search for transparent pixels. Answers the layers
// that are left.
Nodes PaintOpaqueBottomOrClear(Nodes nodes, ImageTile& tile) {
  if (nodes.empty() || !NodePainter(nodes.front(), tile.GetBounds(), {}).Overwrites()) {
    tile.Clear();
    return nodes;
  }
  PaintNodes(nodes.first(1), tile, {});
  size_t end = 1;
  while (end < nodes.size() && NodePainter(nodes[end], tile.GetBounds(), {}).OnlyMapsColors()) ++end;
  ImageTile colors = tile.WithoutMask();
  PaintNodes(nodes.subspan(1, end - 1), colors, {});
  return nodes.subspan(end);
}

}  // namespace

void PaintLayers(Nodes nodes, ImageTile& tile) {
  if (!AnyKnocksOut(nodes)) return PaintNodes(PaintOpaqueBottomOrClear(nodes, tile), tile, {});
  tile.Clear();
  StTileCopy backdrop(tile);
  if (nodes.front().layer->IsBackground()) {
    LayerNode background = nodes.front();
    background.clipped.clear();
    PaintNodes({&background, 1}, backdrop, {&tile, &tile});
  }
  PaintNodes(nodes, tile, {&backdrop, &backdrop});
}
