/*
 * Checks layer effects from their settings to finished pixels, on a small image with one layer
 * under test. A test edits the fixture's `effects`, which reach the layer through Apply, and then
 * either renders one part as a picture of its own or runs a driver over a coloured backdrop, in
 * one go or in pieces. The style table feeds the same settings to both ways, so that each can be
 * held against the other. The remaining tests pin geometry, light direction, footprint and limits
 * to exact coordinates on a 30-pixel square.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "foundation/exceptions.h"
#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/regions/rect_fitting.h"
#include "imaging/core/styles/effects.h"
#include "imaging/effects/drawing/effect_footprint.h"
#include "imaging/effects/drawing/effect_mask_driver.h"
#include "imaging/effects/drawing/effect_parts.h"
#include "imaging/effects/drawing/layer_effects_draw.h"
#include "imaging/effects/drawing/mask_steps.h"
#include "tests/imaging/sample_layers.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;

namespace {

using testing::ElementsAre;
using enum EffectPart;

constexpr GRect kCanvas{0, 0, 90, 70};
// Right and bottom edges are exclusive, so the square is 30 pixels wide and kMiddle is both its
// centre column and a row through it.
constexpr GRect kSquare{20, 20, 50, 50};
constexpr int32_t kMiddle = 35;

constexpr Fixed Px(int pixels) { return LongToFixed(pixels); }

// Returns the setting inside `effects` for further changes; these show up in a picture once Apply
// has handed `effects` to the layer.
template <class Effect>
Effect& On(CLayerFX& effects) {
  effects.Edit<Effect>().SetEnabled(true);
  return effects.Edit<Effect>();
}

// A block with a round hole whose edge is smooth.
ImageTileArray MakeHoledBlock(const GRect& bounds) {
  ImageTileArray pixels = MakePixels(bounds, kWhite);
  for (GRectTileIterator pixel(bounds, 1, 1); pixel.More(); pixel.Next()) {
    // The hole sits 4 left of and 2 above the centre, so a mix-up of sides or axes changes the
    // picture. For a block 37 high, alpha rises from 0 at a distance of 9.25 to 255 at 10.25.
    const double outside = (*pixel).Origin().DistanceTo(CenterOf(bounds) - GPoint{4, 2}) - bounds.Height() / 4.0;
    pixels.GetChannel(kAlphaChannel).SetPixel((*pixel).Origin(), uint8_t(255 * std::clamp(outside, 0.0, 1.0)));
  }
  return pixels;
}

// Red turns to yellow halfway and then to blue, while opacity holds until 0.7 and falls to zero at
// the end. Colour and opacity stops thus lie at different places and both must be followed.
Gradient MakeBands() {
  Gradient gradient{Color(255, 0, 0), Color(0, 0, 255)};
  gradient.AddColorStop({.location = 0.5, .color = Color(255, 255, 0)});
  gradient.SetTransparencyStops({{.location = 0}, {.location = 0.7}, {.location = 1, .opacity = 0}});
  return gradient;
}

VDPattern MakePattern() {
  VDPattern pattern;
  ImageTileArray pixels = MakePixels({0, 0, 7, 5}, kGreen);
  pixels.FillRect({1, 1, 4, 3}, 20, 99);
  pattern.SetTile(pixels);
  return pattern;
}

// Holds the image, the layer under test and the settings being edited. `mode` and `opacity` are
// results: RenderLayerEffect writes them, so they describe the part rendered last.
class LayerEffectsTest : public testing::Test {
 protected:
  void Apply() { layer->SetLayerEffects(effects); }

  // Applies the settings first, so a test may edit `effects` between two calls without further
  // steps. The picture does not contain the opacity, which the caller has to multiply in.
  ImageTileArray Render(EffectPart part) {
    Apply();
    ImageTileArray pixels(image.GetColorSpace());
    RenderLayerEffect(*layer, part, pixels, mode, opacity);
    return pixels;
  }

  // The first pixel of the middle row that is at least half covered, and the one behind the last.
  std::array<int32_t, 2> FindSpan(EffectPart part) {
    // The searched row reaches far past the canvas on both sides, so coverage outside the image
    // counts too.
    const GRect found = Render(part).GetChannel(kAlphaChannel).FindBoundsAbove({-999, kMiddle, 999, kMiddle + 1}, 127);
    return {found.left, found.right};
  }

  using Drawing = std::function<void(const EffectLayout&, ImageTile&)>;
  // Runs a driver piece by piece over an opaque backdrop. One layout serves all pieces, and each
  // piece starts from the backdrop pixels, so a driver has to find what lies beyond its tile
  // through the layout.
  ImageTileArray DrawInPieces(const Drawing& draw, int32_t width, int32_t height) {
    Apply();
    const EffectLayout layout(*layer);
    ImageTileArray pixels = MakePixels(kCanvas, {90, 120, 150, 255});
    for (GRectTileIterator piece(kCanvas, width, height); piece.More(); piece.Next()) {
      StScratchImageTile tile(*piece, image.GetColorSpace(), true);
      pixels.ReadTile(tile);
      draw(layout, tile);
      pixels.WriteTile(tile);
    }
    return pixels;
  }
  ImageTileArray Draw(const Drawing& draw) { return DrawInPieces(draw, kCanvas.Width(), kCanvas.Height()); }

  CImage image{kCanvas.Width(), kCanvas.Height()};
  // A pointer, because EffectStylesTest aims it at another layer of the same image.
  CLayer* layer = &image.AddLayer(MakeLayer(kSquare, kWhite));
  CLayerFX effects;
  BlendMode mode = BlendMode::kNormal;
  uint8_t opacity = 0;
};

// The baseline: drawing with it gives the bare backdrop. The functions below bring the drivers to
// one signature, so that they fit both Drawing and the plain function pointer in Style.
void DrawNothing(const EffectLayout&, ImageTile&) {}
void DrawBehind(const EffectLayout& layout, ImageTile& tile) { DrawEffectsBehindLayer(layout, tile); }
void DrawThrough(const EffectLayout& layout, ImageTile& tile) { DrawUnconcealedShadow(layout, tile); }
void DrawShadowInside(const EffectLayout& layout, ImageTile& tile) { DrawInnerShadow(layout, tile); }
void DrawInside(const EffectLayout& layout, ImageTile& tile) { DrawInnerEffects(layout, tile); }
void DrawBevelInside(const EffectLayout& layout, ImageTile& tile) { DrawBevel(layout, &tile, nullptr, false); }
void DrawEmboss(const EffectLayout& layout, ImageTile& tile) { DrawEmbossOuterPart(layout, tile); }

// DrawStroke delivers paint and coverage separately, and this joins them. `painted` begins as a
// copy of the tile, so pixels the stroke leaves alone replace themselves with equal ones, whatever
// the band says about them.
void DrawStrokeThroughBand(const EffectLayout& layout, ImageTile& tile) {
  StScratchImageTile painted(tile.GetBounds(), tile.GetColorSpace(), true);
  painted.CopyPixelsFrom(tile);
  StScratchChannelBuffer band(tile.GetBounds());
  StrokeBands bands;
  // Just one band is requested, the one that fits the stroke's position; the other pointers stay
  // null.
  const StrokePosition position = layout.effects.Get<StrokeFX>().position;
  (position == StrokePosition::kOutside  ? bands.outside
   : position == StrokePosition::kInside ? bands.inside
                                         : bands.centered) = &band;
  // A false result means there is no stroke to show, and then the tile must stay as it was.
  if (DrawStroke(layout, &painted, bands)) tile.CompositeTile(painted, band, BlendMode::kReplace);
}

// Every group of effects, with settings that take every turn of the drivers, and the parts that are the same picture.
struct Style {
  const char* name;
  void (*draw)(const EffectLayout&, ImageTile&);
  // Listed from bottom to top, since they are blended in this order. The first one also decides
  // which area is compared.
  std::vector<EffectPart> parts;
  void (*set)(CLayerFX&);
};

const Style kStyles[] = {
    {"shadow",
     DrawBehind,
     {kDropShadow},
     [](CLayerFX& fx) {
       auto& shadow = On<DropShadowFX>(fx);
       shadow.size = Px(9);
       shadow.choke = Px(30);
       shadow.noise = 60;
       shadow.contour.SetPreset(4);
       shadow.anti_alias = true;
     }},
    {"solid shadow",
     DrawThrough,
     {kDropShadow},
     [](CLayerFX& fx) {
       On<DropShadowFX>(fx).choke = Px(100);
       // While the layer conceals its shadow, DrawUnconcealedShadow paints nothing, so the style
       // would be empty without this.
       On<DropShadowFX>(fx).layer_conceals = false;
     }},
    {"inner shadow", DrawShadowInside, {kInnerShadow}, [](CLayerFX& fx) { On<InnerShadowFX>(fx).choke = Px(40); }},
    {"glow", DrawBehind, {kOuterGlow}, [](CLayerFX& fx) { On<OuterGlowFX>(fx).jitter = 99; }},
    {"precise glow",
     DrawBehind,
     {kOuterGlow},
     [](CLayerFX& fx) {
       auto& glow = On<OuterGlowFX>(fx);
       glow.technique = EffectTechnique::kPrecise;
       glow.size = Px(12);
       glow.gradient = MakeBands();
       glow.jitter = 20;
     }},
    {"satin under a glow",
     DrawInside,
     {kSatin, kInnerGlow},
     [](CLayerFX& fx) {
       On<SatinFX>(fx).anti_alias = true;
       On<InnerGlowFX>(fx).technique = EffectTechnique::kSlopeLimit;
     }},
    {"satin over a glow",
     DrawInside,
     {kInnerGlow, kSatin},
     [](CLayerFX& fx) {
       // Compared with the style before, satin and glow change places: with these two settings
       // off, the glow lies beneath the satin.
       On<SatinFX>(fx).invert = false;
       On<InnerGlowFX>(fx).from_edge = false;
     }},
    {"overlays",
     DrawInside,
     {kPatternOverlay, kGradientOverlay, kColorOverlay},
     [](CLayerFX& fx) {
       On<PatternFillFX>(fx).paint.pattern = MakePattern();
       On<PatternFillFX>(fx).paint.scale = Px(170);
       On<GradientFillFX>(fx).paint.gradient = MakeBands();
       // The gradient and the colour above the pattern are translucent, so that the lower overlays
       // still show and a wrong order or a wrong pattern would change the result.
       On<GradientFillFX>(fx).opacity = 150;
       On<ColorFillFX>(fx).opacity = 40;
     }},
    {"bevel",
     DrawBevelInside,
     {kInnerBevelHighlights, kInnerBevelShadows},
     [](CLayerFX& fx) {
       auto& bevel = On<BevelFX>(fx);
       bevel.technique = EffectTechnique::kPrecise;
       bevel.soften = Px(3);
       bevel.use_contour = true;
       bevel.use_texture = true;
       bevel.texture.pattern = MakePattern();
       bevel.texture_depth = Px(10);
     }},
    {"textured bevel with a smooth contour",
     DrawBevelInside,
     {kInnerBevelHighlights, kInnerBevelShadows},
     [](CLayerFX& fx) {
       auto& bevel = On<BevelFX>(fx);
       bevel.use_contour = bevel.anti_alias = bevel.use_texture = true;
       bevel.contour.SetPreset(4);
       bevel.texture.pattern = MakePattern();
     }},
    {"emboss",
     DrawEmboss,
     {kEmbossHighlights, kEmbossShadows},
     [](CLayerFX& fx) {
       auto& bevel = On<BevelFX>(fx);
       bevel.style = BevelStyle::kEmboss;
       bevel.size = Px(11);
       bevel.use_contour = bevel.anti_alias = true;
       bevel.gloss_contour.SetPreset(4);
       bevel.gloss_anti_alias = true;
     }},
    {"gradient stroke",
     DrawStrokeThroughBand,
     {kOuterStroke},
     [](CLayerFX& fx) {
       auto& stroke = On<StrokeFX>(fx);
       stroke.position = StrokePosition::kOutside;
       stroke.size = Px(4);
       stroke.paint = StrokePaint::kGradient;
       stroke.gradient.gradient = MakeBands();
     }},
    {"pattern stroke",
     DrawStrokeThroughBand,
     {kInnerStroke},
     [](CLayerFX& fx) {
       // The position keeps its default, inside, which is why the matching part is kInnerStroke.
       On<StrokeFX>(fx).paint = StrokePaint::kPattern;
       On<StrokeFX>(fx).pattern.pattern = MakePattern();
     }},
    {"shape burst",
     DrawStrokeThroughBand,
     {kCenteredStroke},
     [](CLayerFX& fx) {
       auto& stroke = On<StrokeFX>(fx);
       stroke.position = StrokePosition::kCenter;
       stroke.size = Px(12);
       stroke.paint = StrokePaint::kGradient;
       stroke.gradient.gradient = MakeBands();
       stroke.gradient.style = GradientStyle::kShapeBurst;
     }},
    {"shape burst of one colour",
     DrawStrokeThroughBand,
     {kCenteredStroke},
     [](CLayerFX& fx) {
       auto& stroke = On<StrokeFX>(fx);
       stroke.position = StrokePosition::kCenter;
       stroke.paint = StrokePaint::kGradient;
       // Equal end colours make the paint the same at every distance, a case that both ways of
       // drawing must still handle alike.
       stroke.gradient.gradient = Gradient(Color(0, 255, 0), Color(0, 255, 0));
       stroke.gradient.style = GradientStyle::kShapeBurst;
     }},
};

class EffectStylesTest : public LayerEffectsTest {
 protected:
  static constexpr GRect kBlock{18, 15, 70, 52};

  // Puts the holed block in place of the square as the layer under test and runs the check once
  // per style. The trace names the style in a failure.
  void ForEachStyle(const std::function<void(const Style&)>& check) {
    layer = &image.AddLayer(std::make_unique<PixelLayer>(MakeHoledBlock(kBlock)));
    for (const Style& style : kStyles) {
      SCOPED_TRACE(style.name);
      // Starts from default effects, or the settings of earlier styles would stay switched on.
      effects = {};
      style.set(effects);
      check(style);
    }
  }
};

TEST_F(EffectStylesTest, AreTheSameWholeAndInPieces) {
  ForEachStyle([&](const Style& style) {
    const ImageTileArray whole = Draw(style.draw);
    // Without this, a driver that paints nothing would pass the comparison below.
    EXPECT_FALSE(whole == Draw(DrawNothing));
    // Pieces of 13 by 7 put seams through the block and its hole. A shadow of size 9 reaches over
    // more than one piece in height, so a blur that saw only its own tile would differ.
    EXPECT_TRUE(whole == DrawInPieces(style.draw, 13, 7));
  });
}

TEST_F(EffectStylesTest, DrawNothingWhenHidden) {
  // The switch belongs to the image; the effects of the layer itself stay enabled.
  image.SetLayerEffectsVisible(false);
  ForEachStyle([&](const Style& style) { EXPECT_TRUE(Draw(style.draw) == Draw(DrawNothing)); });
}

TEST_F(EffectStylesTest, PartsBlendToTheSamePicture) {
  ForEachStyle([&](const Style& style) {
    // Draw passes the whole canvas as one tile, so the scratch picture can use kCanvas as its
    // bounds. The layout is ignored, because Render works from the layer.
    const ImageTileArray direct = Draw(style.draw), from_parts = Draw([&](const EffectLayout&, ImageTile&tile) {
                                                      for (const EffectPart part : style.parts) {
                                                        StScratchImageTile picture(kCanvas, tile.GetColorSpace(), true);
                                                        // Has to come before the next steps: it sets the
                                                        // `opacity` and `mode` that they use for this part.
                                                        Render(part).ReadTile(picture);
                                                        ChannelBuffer weights(picture, kAlphaChannel);
                                                        weights.MultiplyConstant(opacity);
                                                        tile.CompositeTile(picture, weights, mode);
                                                      }
                                                    });
    const EffectPart first = style.parts.front();
    // Relies on the order of EffectPart: styles whose first part lies in this span are compared
    // within the block's bounds, the others on the whole canvas. A value added inside the span
    // would fall under the same limit.
    const bool is_clipped = first >= kPatternOverlay && first <= kInnerBevelShadows;
    int worst = 0;
    for (GRectTileIterator pixel(is_clipped ? kBlock : kCanvas, 1, 1); pixel.More(); pixel.Next()) {
      const Pixel a = PixelAt(direct, (*pixel).Origin()), b = PixelAt(from_parts, (*pixel).Origin());
      for (size_t i = 0; i < a.size(); ++i) worst = std::max(worst, std::abs(a[i] - b[i]));
    }
    EXPECT_LE(worst, 1);  // opacity, mask and paint are multiplied in another order
  });
}

TEST_F(LayerEffectsTest, ShapeIsWhatTheSettingsLetShapeIt) {
  const auto sample = [&] {
    // Built anew for each sample, so it sees the masks and settings as they are at that moment.
    const EffectBuffer<uint8_t> shape = EffectShapeSource(*layer).GetShape(kCanvas);
    // The four points tell the sources apart. The first is outside the square but inside both
    // masks, the second inside everything, the third right of both masks, and the fourth below the
    // vector mask but inside the layer mask.
    return std::array{shape[{5, 25}], shape[{25, 25}], shape[{45, 25}], shape[{25, 45}]};
  };
  const auto set = [&](void (CLayerSettings::*setter)(bool), bool value) {
    CLayerSettings settings = layer->GetSettings();
    (settings.*setter)(value);
    layer->SetSettings(settings);
  };
  // The square begins at x = 20, where this rectangle ends, so they share no pixel.
  EXPECT_TRUE(EffectShapeSource(*layer).GetShapeBounds({0, 0, 20, 70}).IsEmpty());
  layer->CreateLayerMask(0);
  layer->SetLayerMask(Channel({0, 0, 40, 70}, 100));
  // Inside the square the mask's 100 comes through, and beyond its right edge at 40 the mask
  // counts as 0.
  EXPECT_THAT(sample(), ElementsAre(0, 100, 0, 100));
  layer->SetVectorMask(MakeRectPath({0, 0, 40, 40}));
  EXPECT_THAT(sample(), ElementsAre(0, 100, 0, 0));
  set(&CLayerSettings::SetTransparencyShapesLayer, false);
  // Without transparency the first point, where the layer has no pixels, takes the mask's 100 as
  // well.
  EXPECT_THAT(sample(), ElementsAre(100, 100, 0, 0));
  set(&CLayerSettings::SetLayerMaskAsGlobalMask, true);
  // A global mask no longer shapes the effects, so the vector mask alone is left; inverting it
  // below swaps all four results.
  EXPECT_THAT(sample(), ElementsAre(255, 255, 0, 0));
  layer->SetVectorMaskInverted(true);
  EXPECT_THAT(sample(), ElementsAre(0, 0, 255, 255));
  set(&CLayerSettings::SetVectorMaskAsGlobalMask, true);
  // With both masks global and transparency ignored, nothing limits the shape any more.
  EXPECT_THAT(sample(), ElementsAre(255, 255, 255, 255));

  GRect rect{30, 0, 99, 30};
  // A value of 1 is enough to count as content, so the rectangle shrinks to its overlap with the
  // square.
  IntersectWithChannelContent(rect, Channel(kSquare, 1));
  EXPECT_EQ(rect, (GRect{30, 20, 50, 30}));
}

// A negative spread grows the shape and a positive one shrinks it: -3 moves the left edge from 20
// to 17, and 3 moves it to 23. Blurring by 8 leaves the half-covered line at 17, because a
// straight edge softens evenly to both sides.
TEST_F(LayerEffectsTest, MaskIsTheShapeMovedAndGrown) {
  const struct {
    EffectMask mask;
    GRect covered;
  } kCases[] = {
      {{.offset = {3, 4}}, {23, 24, 53, 54}},
      {{.spread = -Px(3)}, {17, 17, 53, 53}},
      {{.spread = Px(3)}, {23, 23, 47, 47}},
      {{.spread = -Px(100)}, {-80, -80, 150, 150}},
      {{.size = Px(8), .spread = -Px(3)}, {17, 17, 53, 53}},
  };
  for (const auto& row : kCases) {
    // The margin of 150 leaves room for the widest case, which grows by 100.
    const Channel mask = GetEffectMask(EffectShapeSource(*layer), GrownBy(kSquare, 150), row.mask, nullptr);
    EXPECT_EQ(mask.FindBoundsAbove(mask.GetBounds(), 127), row.covered);
  }
}

TEST_F(LayerEffectsTest, ShadowFallsAwayFromTheLight) {
  // No blur, so the content bounds are exactly those of the moved square.
  On<DropShadowFX>(effects).size = 0;
  // The offsets (3, 4) and (-5, 0) are both 5 long. At an angle of 0 the light comes from the
  // right and the shadow falls to the left.
  EXPECT_EQ(Render(kDropShadow).GetContentBounds(), kSquare.MovedBy({3, 4}));
  EXPECT_EQ(mode, BlendMode::kMultiply);
  // Three quarters of 255, rounded down.
  EXPECT_EQ(opacity, 191);
  image.SetGlobalAngle(0);
  EXPECT_EQ(Render(kDropShadow).GetContentBounds(), kSquare.MovedBy({-5, 0}));
  EXPECT_TRUE(Draw(DrawThrough) == Draw(DrawNothing));
}

TEST_F(LayerEffectsTest, StrokeHasItsWidth) {
  StrokeFX& stroke = On<StrokeFX>(effects);
  stroke.size = Px(4);
  // Lists the columns where alpha crosses 128 in the middle row, so entering and leaving a band
  // give one entry each.
  const auto find_edges = [&](StrokePosition position, EffectPart part) {
    effects.Edit<StrokeFX>().position = position;
    const ImageTileArray band = Render(part);
    std::vector<int32_t> edges;
    for (int32_t x = 1; x < kCanvas.right; ++x)
      if (PixelAt(band, {x, kMiddle})[3] / 128 != PixelAt(band, {x - 1, kMiddle})[3] / 128) edges.push_back(x);
    return edges;
  };
  // Half of the 4 pixels lies on each side of the edges at 20 and 50.
  EXPECT_THAT(find_edges(StrokePosition::kCenter, kCenteredStroke), ElementsAre(18, 22, 48, 52));
  // Two edges instead of four: the picture of an outer stroke stays covered beneath the layer,
  // from 16 right through to 54.
  EXPECT_THAT(find_edges(StrokePosition::kOutside, kOuterStroke), ElementsAre(16, 54));
  EXPECT_THAT(find_edges(StrokePosition::kInside, kInnerStroke), ElementsAre(20, 24, 46, 50));

  // The layer still has the inside stroke from the last call. Asking for its outside band is
  // allowed and yields an empty band, whereas asking for the centred one throws.
  StScratchChannelBuffer band(kCanvas);
  EXPECT_FALSE(DrawStroke(EffectLayout(*layer), nullptr, {.outside = &band}));
  EXPECT_TRUE(band.IsAllValue(0));
  EXPECT_THROW(DrawStroke(EffectLayout(*layer), nullptr, {.centered = &band}), NanoTrellis::OperationFailedException);
}

TEST_F(LayerEffectsTest, BevelIsLitFromTheLight) {
  // At 180 degrees the light comes from the left, so the left slope is lit and the right one is
  // dark.
  image.SetGlobalAngle(180);
  On<BevelFX>(effects);
  EXPECT_EQ(FindSpan(kInnerBevelHighlights)[0], kSquare.left);
  EXPECT_LT(FindSpan(kInnerBevelHighlights)[1], kMiddle);
  EXPECT_GT(FindSpan(kInnerBevelShadows)[0], kMiddle);
  effects.Edit<BevelFX>().down = true;
  EXPECT_GT(FindSpan(kInnerBevelHighlights)[0], kMiddle);
  effects.Edit<BevelFX>().style = BevelStyle::kPillowEmboss;
  // `down` is still set here. The outer half of a pillow slopes against the inner one, so its
  // highlights are on the left again, starting outside the square.
  EXPECT_THAT(FindSpan(kOuterBevelHighlights), ElementsAre(testing::Lt(kSquare.left), testing::Lt(kMiddle)));

  // With the light straight overhead no slope is brighter than the flat top: the highlights vanish
  // and the shadow picture spans the square.
  image.SetGlobalAltitude(90);
  EXPECT_TRUE(Render(kInnerBevelHighlights).GetContentBounds().IsEmpty());
  EXPECT_EQ(Render(kInnerBevelShadows).GetContentBounds(), kSquare);
}

TEST_F(LayerEffectsTest, StrokeEmbossShadesTheStrokeAlone) {
  image.SetGlobalAngle(180);
  StrokeFX& stroke = On<StrokeFX>(effects);
  stroke.position = StrokePosition::kOutside;
  // The stroke fills columns 18 and 19 on the left and 50 and 51 on the right, so the pixels read
  // below lie inside it. Shading must move the grey of 128 by more than 32 either way, without
  // touching alpha.
  stroke.size = Px(2);
  stroke.color = Color(128, 128, 128);
  const ImageTileArray plain = Render(kOuterStroke);
  On<BevelFX>(effects).style = BevelStyle::kStrokeEmboss;
  const ImageTileArray embossed = Render(kOuterStroke);
  EXPECT_TRUE(embossed.GetChannel(kAlphaChannel) == plain.GetChannel(kAlphaChannel));
  EXPECT_GT(PixelAt(embossed, {19, kMiddle})[0], 160);
  EXPECT_LT(PixelAt(embossed, {50, kMiddle})[0], 96);
}

TEST_F(LayerEffectsTest, FootprintCountsOuterEffectsThatAreOn) {
  const auto measure = [&] {
    Apply();
    Channel channel(kCanvas);
    // The threshold of 128 cuts off the soft rim, so a blurred shadow measures like a hard one.
    BlendOuterEffects(*layer, channel, 128);
    return channel.GetNonZeroBounds();
  };
  On<InnerGlowFX>(effects);
  On<StrokeFX>(effects);
  On<BevelFX>(effects);
  EXPECT_TRUE(measure().IsEmpty());
  // Being enabled is what counts: at zero opacity the shadow still adds to the footprint.
  On<DropShadowFX>(effects).opacity = 0;
  EXPECT_EQ(measure(), kSquare.MovedBy({3, 4}));
  effects.Edit<StrokeFX>().position = StrokePosition::kOutside;
  // The union of a stroke one pixel wide, which sets the left and top at 19, and the shadow, which
  // reaches further to the right and the bottom.
  EXPECT_EQ(measure(), (GRect{19, 19, 53, 54}));
  effects.Edit<BevelFX>().style = BevelStyle::kOuter;
  EXPECT_LT(measure().left, 19);
}

TEST_F(LayerEffectsTest, AbsurdSettingsAreLimited) {
  On<DropShadowFX>(effects).size = Px(2000);
  // Allows 250 pixels on either side of the square, far less than the 2000 asked for.
  EXPECT_LE(Render(kDropShadow).GetBounds().Width(), kSquare.Width() + 500);
  On<SatinFX>(effects).distance = INT32_MAX;
  EXPECT_EQ(Render(kSatin).GetContentBounds(), kSquare);
  PatternPaint& paint = On<PatternFillFX>(effects).paint;
  paint.pattern = MakePattern();
  paint.scale = -1;
  EXPECT_EQ(Render(kPatternOverlay).GetContentBounds(), kSquare);

  opacity = 7;
  // For this value nothing is rendered, and the opacity from before the call must survive.
  EXPECT_TRUE(Render(EffectPart{18}).GetBounds().IsEmpty());
  EXPECT_EQ(opacity, 7);
}

// Whole steps of a distance that large fall short of the scale.
TEST_F(LayerEffectsTest, TheLargestDistanceIsTheSameInPieces) {
  const EffectShapeSource shape(*layer);
  constexpr GPoint kRim{kSquare.right + 251, kMiddle};
  const auto measure_from = [&](int32_t left) {
    // The requested strip holds no part of the square. SoftenCoverage asks the callback for the
    // larger area it needs, and the start of the strip must not affect the value at kRim.
    return SoftenCoverage([&](const GRect& rect) { return shape.GetShape(rect); },
                          {left, kRim.y, kRim.x + 1, kRim.y + 1}, Px(249), EffectTechnique::kPrecise)[kRim];
  };
  EXPECT_EQ(measure_from(kRim.x), measure_from(kRim.x - 9));
}

}  // namespace
