#include "imaging/editing/effects_to_layers.h"

#include <vector>

#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/styles/effects.h"
#include "imaging/editing/layer_enumerators.h"
#include "imaging/effects/drawing/effect_dispatch.h"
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

// Those below from the bottom up, the others from the top down.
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

std::unique_ptr<CLayer> MakeLayerFromEffect(const CLayer& source, const Piece& piece, LProgressScope* progress) {
  ImageTileArray pixels(source.GetImage()->GetColorSpace());
  BlendMode mode = BlendMode::kNormal;
  uint8_t opacity = 0;
  RenderLayerEffect(source, piece.part, pixels, mode, opacity, progress);
  if (pixels.GetBounds().IsEmpty()) pixels.Reset(GRect::FromSize(1, 1));

  auto layer = std::make_unique<PixelLayer>(pixels, MakeEffectLayerName(piece.name, source.GetName()));
  layer->SetBlendMode(mode);
  // A clipped layer gets the opacity of its base anyway.
  layer->SetOpacity(piece.placement == Placement::kClipped ? opacity : Mul8(opacity, source.GetOpacity()));
  if (const CLayer* folder = GetParentSection(source)) layer->SetColorLabel(folder->GetColorLabel());
  return layer;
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
  for (size_t i = 0; i < pieces.size(); ++i) {
    if (pieces[i].placement == Placement::kBelow) {
      image.AddLayer(std::move(layers[i]), image.GetLayerPosition(source));
      ++above;
      continue;
    }
    CLayer& added = image.AddLayer(std::move(layers[i]), above);
    if (pieces[i].placement != Placement::kClipped) continue;
    ClipIfPossible(added);
    settings.SetBlendClipped(false);  // effects don't go through the layer's mode and fill opacity
  }
  for (int32_t index = 0; index < kEffectCount; ++index)
    if (is_chosen(EffectIndex{index})) effects.SetEffectEnabled(EffectIndex{index}, false);
  settings.SetEffects(effects);
  source.SetSettings(settings);
}

}  // namespace Tamarind
