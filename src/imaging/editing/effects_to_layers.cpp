#include "imaging/editing/effects_to_layers.h"

#include <vector>

#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/styles/effects.h"
#include "imaging/editing/layer_enumerators.h"
#include "imaging/editing/rendering/layer_coverage.h"
#include "imaging/effects/drawing/effect_parts.h"
#include "imaging/effects/drawing/effect_shape.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {

namespace {

enum class Placement { kBelow, kClipped, kAbove };

// A part of an effect that becomes a layer.
struct Piece {
  EffectIndex effect;
  bool wanted;  // with these settings
  EffectPart part;
  Placement placement;
  const char* name;  // the source layer's is ^0
};

// The pieces below the layer from the bottom up, the others from the top down.
std::vector<Piece> ListPieces(const CLayerFX& effects) {
  using enum Placement;
  using Effect = EffectIndex;
  using Part = EffectPart;
  const BevelStyle style = effects.Get<BevelFX>().style;
  const bool pillow = style == BevelStyle::kPillowEmboss, emboss = style == BevelStyle::kEmboss;
  const bool outer_bevel = style == BevelStyle::kOuter || pillow, inner_bevel = style == BevelStyle::kInner || pillow;
  const StrokePosition position = effects.Get<StrokeFX>().position;
  const bool whole_stroke = effects.IsCenteredStrokeWithPlainBevel();
  const bool satin_under_glow = effects.Get<InnerGlowFX>().from_edge;
  constexpr const char* kSatinName = "$$$/Image/SatinNameTemplate=^0's Satin";
  return {
      {Effect::kDropShadow, true, Part::kDropShadow, kBelow, "$$$/Image/DropShadowNameTemplate=^0's Drop Shadow"},
      {Effect::kOuterGlow, true, Part::kOuterGlow, kBelow, "$$$/Image/OuterGlowNameTemplate=^0's Outer Glow"},
      {Effect::kStroke, position != StrokePosition::kInside && !whole_stroke, Part::kOuterStroke, kBelow,
       "$$$/Image/OuterStrokeTemplate=^0's Outer Stroke"},
      {Effect::kBevel, outer_bevel, Part::kOuterBevelHighlights, kBelow,
       pillow ? "$$$/OuterEmbossHighlightsNameTemplate=^0's Outer Emboss Highlights"
              : "$$$/OuterBevelHighlightsNameTemplate=^0's Outer Bevel Highlights"},
      {Effect::kBevel, outer_bevel, Part::kOuterBevelShadows, kBelow,
       pillow ? "$$$/OuterEmbossShadowsTemplate=^0's Outer Emboss Shadows"
              : "$$$/OuterBevelShadowsTemplate=^0's Outer Bevel Shadows"},
      {Effect::kBevel, emboss, Part::kEmbossShadows, kAbove, "$$$/EmbossShadowsTemplate=^0's Emboss Shadows"},
      {Effect::kBevel, emboss, Part::kEmbossHighlights, kAbove, "$$$/EmbossHighlightsTemplate=^0's Emboss Highlights"},
      {Effect::kStroke, whole_stroke, Part::kCenteredStroke, kAbove,
       "$$$/Image/CenteredStrokeNameTemplate=^0's Centered Stroke"},
      {Effect::kBevel, inner_bevel, Part::kInnerBevelShadows, kClipped,
       pillow ? "$$$/InnerEmbossShadowsTemplate=^0's Inner Emboss Shadows"
              : "$$$/InnerBevelShadowsTemplate=^0's Inner Bevel Shadows"},
      {Effect::kBevel, inner_bevel, Part::kInnerBevelHighlights, kClipped,
       pillow ? "$$$/InnerEmbossHighlightsNameTemplate=^0's Inner Emboss Highlights"
              : "$$$/InnerBevelHighlightsNameTemplate=^0's Inner Bevel Highlights"},
      {Effect::kStroke, position != StrokePosition::kOutside && !whole_stroke, Part::kInnerStroke, kClipped,
       "$$$/Image/InnerStrokeNameTemplate=^0's Inner Stroke"},
      {Effect::kInnerShadow, true, Part::kInnerShadow, kClipped, "$$$/Image/InnerShadowNameTemplate=^0's Inner Shadow"},
      {Effect::kSatin, !satin_under_glow, Part::kSatin, kClipped, kSatinName},
      {Effect::kInnerGlow, true, Part::kInnerGlow, kClipped, "$$$/Image/InnerGlowNameTemplate=^0's Inner Glow"},
      {Effect::kSatin, satin_under_glow, Part::kSatin, kClipped, kSatinName},
      {Effect::kColorFill, true, Part::kColorOverlay, kClipped, "$$$/Image/FillTemplate=^0's Color Fill"},
      {Effect::kGradientFill, true, Part::kGradientOverlay, kClipped, "$$$/Image/GradientTemplate=^0's Gradient Fill"},
      {Effect::kPatternFill, true, Part::kPatternOverlay, kClipped, "$$$/Image/PatternTemplate=^0's Pattern Fill"},
  };
}

void ApplyGlobalMasks(const CLayer& source, ImageTileArray& pixels) {
  pixels.ProcessTiles(pixels.GetBounds(), [&](ImageTile& tile) {
    LayerCoverage coverage(source, tile.GetBounds(), 255);
    coverage.DissolveAndMask(LayerCoverage::Masks::kGlobal);
    tile.MultiplyMaskByBuffer(coverage);
    return true;
  });
}

void LimitToShape(const EffectShapeSource& shape, ImageTileArray& pixels) {
  pixels.ProcessTiles(pixels.GetBounds(), [&](ImageTile& tile) {
    StScratchChannelBuffer coverage(tile.GetBounds());
    shape.GetShape(coverage);
    tile.MultiplyMaskByBuffer(coverage);
    return true;
  });
}

std::unique_ptr<CLayer> MakeLayerFromEffect(const CLayer& source, const Piece& piece, LProgressScope* progress) {
  ImageTileArray pixels(source.GetImage()->GetColorSpace());
  BlendMode mode = BlendMode::kNormal;
  uint8_t opacity = 0;
  RenderLayerEffect(source, piece.part, pixels, mode, opacity, progress);
  // A clipped layer gets shape, masks and opacity from its base; but a source that is clipped itself is nobody's base.
  const bool is_inner = piece.placement == Placement::kClipped;
  if (is_inner && source.IsClipped()) LimitToShape(EffectShapeSource(source), pixels);
  if (!is_inner || source.IsClipped()) {
    if (HasGlobalMask(source)) ApplyGlobalMasks(source, pixels);
    opacity = Mul8(opacity, source.GetOpacity());
  }
  if (pixels.GetBounds().IsEmpty()) pixels.Reset(GRect::FromSize(1, 1));

  auto layer = std::make_unique<PixelLayer>(pixels, MakeEffectLayerName(piece.name, source.GetName()));
  layer->SetBlendMode(mode);
  layer->SetOpacity(opacity);
  layer->SetVisible(source.IsVisible() && source.HasVisibleLayerEffects());
  if (const CLayer* folder = GetParentSection(source)) layer->SetColorLabel(folder->GetColorLabel());
  return layer;
}

// Frames in which the source looks as it does now lose the effects, too, and show the new layers wherever they show the
// source. The others keep their effects, and hide those layers.
void CarryIntoOtherFrames(const CLayer& source, const CLayerSettings& without_effects,
                          const std::vector<LayerID>& added) {
  Animation& animation = GetAnimation(*source.GetImage());
  animation.ModifyRecords(Animation::Records::kOtherFrames, [&](CFrameInfo& frame) {
    CLayerSettings there = animation.GetEffectiveLayerSettings(frame, source.GetLayerID());
    const bool looks_alike = there.AppearanceEqual(source.GetSettings());
    const bool shows_effects = looks_alike && there.GetVisible() && source.HasVisibleLayerEffects();
    for (const LayerID id : added)
      animation.ModifyLayerInFrame(frame, id, [&](const CFrameInfo&, CLayerSettings& settings) {
        settings.SetVisible(shows_effects);
        settings.OffsetOrigins(there.Origin() - source.GetOrigin());
      });
    if (!looks_alike) return;
    there.CopyAppearanceFrom(without_effects);
    frame.SetLayerSettings(source.GetLayerID(), there);
  });
}

}  // namespace

void SplitLayerEffects(CImage& image, LayerID id, EffectIndex effect, LProgressScope* progress) {
  CLayer& source = image.GetLayerByID(id);
  CLayerSettings settings = source.GetSettings();
  CLayerFX effects = settings.GetEffects();
  const auto is_chosen = [&](EffectIndex index) {
    return (effect == EffectIndex::kAll || effect == index) && effects.IsEffectOn(index);
  };
  std::vector<Piece> pieces = ListPieces(effects);
  std::erase_if(pieces, [&](const Piece& piece) { return !piece.wanted || !is_chosen(piece.effect); });
  std::vector<std::unique_ptr<CLayer>> layers;
  for (const Piece& piece : pieces) {
    LProgressScope step(progress, double(layers.size() + 1) / double(pieces.size()));
    layers.push_back(MakeLayerFromEffect(source, piece, &step));
    step.SetProgress(1);
  }

  const StInvalDefer defer(image);
  int32_t above = PositionAboveClippingGroup(source);
  std::vector<LayerID> added;
  for (size_t i = 0; i < pieces.size(); ++i) {
    const bool is_below = pieces[i].placement == Placement::kBelow,
               is_inner = pieces[i].placement == Placement::kClipped;
    CLayer& layer = image.AddLayer(std::move(layers[i]), is_below ? image.GetLayerPosition(source) : above);
    added.push_back(layer.GetLayerID());
    if (is_below) ++above;
    if (is_inner || source.IsClipped()) ClipIfPossible(layer);
    if (is_inner) settings.SetBlendClipped(false);  // effects don't go through the layer's mode and fill opacity
  }
  for (int32_t index = 0; index < kEffectCount; ++index)
    if (is_chosen(EffectIndex{index})) effects.SetEffectEnabled(EffectIndex{index}, false);
  settings.SetEffects(effects);
  CarryIntoOtherFrames(source, settings, added);
  source.SetSettings(settings);
}

}  // namespace Tamarind
