/*
 * Renders a bevel chunk by chunk into two masks and hands them to a pair of passes, which collect,
 * paint or blend them. The entry functions at the end differ in their passes and all go through
 * RenderBevelMasks, which finds the area to draw, tells both passes and runs one BevelDriver over
 * its chunks. The driver works out light, contours and split once. For a chunk it starts from a
 * larger piece of the shape, since shading and blurring use up a margin.
 */
#include "imaging/effects/drawing/bevel_driver.h"

#include <algorithm>

#include "foundation/regions/rect_fitting.h"
#include "imaging/core/layers/layer_fx.h"
#include "imaging/core/styles/kinds/bevel_fx.h"
#include "imaging/effects/drawing/bevel_shading.h"
#include "imaging/effects/drawing/effect_fills.h"
#include "imaging/effects/drawing/mask_steps.h"
#include "imaging/effects/tent_blur.h"

using namespace Tamarind;

namespace {

BevelLight MakeLight(const EffectLayout& layout, BevelPart part, Fixed size) {
  const BevelFX& bevel = layout.effects.Get<BevelFX>();
  // The two conditions cancel out: in a pillow emboss that isn't `down`, the inner part keeps the
  // light and the outer one turns it round; with `down` it is the other way about.
  const bool flip = bevel.down != (part != BevelPart::kInner && bevel.style == BevelStyle::kPillowEmboss);
  const Fixed angle = MakeLightAngle(bevel.light.GetAngle(layout.global_angle) >> 16, flip);
  // Growing the depth with the size keeps the look the same at different sizes. A ramp that climbs
  // the whole scale over 10 pixels is ten times gentler than one over 1 pixel, and a depth ten
  // times greater makes up for it.
  const double depth = PercentToFactor(bevel.depth) * GetWholePixels(RoundUp16(size));
  return {double(angle >> 16), double(bevel.GetAltitude(layout.global_altitude) >> 16), std::max(depth, 1.0)};
}

// Holds what is the same for the chunks of one bevel. It keeps references to the layout and its
// effect, so the layout must outlive it.
class BevelDriver {
 public:
  BevelDriver(const EffectLayout& layout, BevelPart part)
      : layout_(layout),
        bevel_(layout.effects.Get<BevelFX>()),
        size_(GetReliefSize(layout.effects)),
        light_(MakeLight(layout, part, size_)),
        split_(light_.GetTerms().flat_shade),
        fades_(part == BevelPart::kOuter),
        profile_(BuildContourTable16(bevel_.use_contour ? bevel_.contour : EffectContour())),
        profile_range_(MakeContourRange(GetBevelRange(bevel_.style, bevel_.range, bevel_.use_contour))),
        antialias_(bevel_.use_contour && bevel_.anti_alias),
        gloss_(BuildContourTable16(bevel_.gloss_contour)) {}

  void RenderChunk(const GRect& chunk, CFXProc& highlight_pass, CFXProc& shadow_pass) const {
    const Fixed soften = bevel_.ClampedSoften();
    const TentBlurPlan blur(soften);
    // The areas are worked out backwards, from the result to the shape. Blurring needs samples
    // around the chunk, shading loses a rim of 1, and an antialiased contour uses its last column
    // and row as neighbours only. Too small a margin here would leave the edges of chunks without
    // their samples, and seams between them.
    const GRect lit = GrowForContour(GrownBy(chunk, soften > 0 ? blur.GetRadius() - 1 : 0), bevel_.gloss_anti_alias);
    const EffectBuffer<uint16_t> relief =
        SoftenCoverage([&](const GRect& rect) { return layout_.shape.GetShape(rect); },
                       GrowForContour(GrownBy(lit, 1), antialias_), size_, bevel_.technique);

    EffectBuffer<uint16_t> shades = antialias_ ? ShadeAntialiased(relief) : Shade(relief);
    ApplyContour(shades, gloss_, bevel_.gloss_anti_alias);
    // Softening comes after the gloss contour, so it also smooths the steps that the contour
    // makes. Without it the shades may still be larger than the chunk; the split below reads the
    // chunk's part.
    if (soften > 0) shades = blur.Blur16(shades, chunk);

    StScratchChannelBuffer highlights(chunk), shadows(chunk);
    fades_ ? SplitShadingWithToe(shades, split_, relief, kOuterToe, highlights, shadows)
           : SplitShading(shades, split_, highlights, shadows);
    // Both masks are made from the same shades, but the passes get them in this order, so where
    // they share a destination the shadow comes on top.
    highlight_pass.ProcessTile(highlights);
    shadow_pass.ProcessTile(shadows);
  }

 private:
  EffectBuffer<uint16_t> Shade(const EffectBuffer<uint16_t>& relief) const {
    EffectBuffer<int32_t> heights = ApplyProfile(relief);
    if (bevel_.use_texture) SubtractTexture(heights, MakeTexture(relief.GetBounds()));
    return ShadeHeightField(heights, light_);
  }

  // The profile isn't applied beforehand as in Shade: the shading has to take it at the places
  // between the samples.
  EffectBuffer<uint16_t> ShadeAntialiased(const EffectBuffer<uint16_t>& relief) const {
    if (!bevel_.use_texture) return ShadeHeightFieldAntialiased(relief, light_, profile_range_, profile_);
    return ShadeTexturedHeightFieldAntialiased(relief, light_, profile_range_, profile_,
                                               MakeTexture(relief.GetBounds()));
  }

  // Takes the relief by value because ApplyContourTable writes in place, while RenderChunk still
  // needs the relief for fading the masks.
  EffectBuffer<int32_t> ApplyProfile(EffectBuffer<uint16_t> relief) const {
    if (profile_range_.slope != kFixedOne) return ApplyRangeContourTo32(relief, profile_range_, profile_);
    ApplyContourTable(relief, profile_);
    // 1024 stands for 1, so this just widens the samples, giving a texture room to cut below 0.
    return WidenEffectBufferTo32(relief, 1024);
  }

  BevelTexture MakeTexture(const GRect& area) const {
    BevelTexture texture{.levels = EffectBuffer<uint8_t>(area),
                         .invert = bevel_.invert_texture,
                         .depth = int32_t(PercentToFactor(bevel_.texture_depth) * BevelTexture::kFullDepth)};
    // The pattern is placed by the layer and not by `area`, so that it runs on from one chunk to
    // the next.
    FillBufferWithPattern(texture.levels, PlacePattern(bevel_.texture, layout_.layer));
    return texture;
  }

  const EffectLayout& layout_;
  const BevelFX& bevel_;
  // Members are set up in the order they are declared in: the light needs the size, and the split
  // needs the light.
  const Fixed size_;
  const BevelLight light_;
  const ShadingSplit split_;
  const bool fades_;
  const WordTable profile_;
  const ContourRange profile_range_;
  const bool antialias_;
  const WordTable gloss_;
};

// The shadow is painted last, so its pass reports the progress of both.
template <class Pass, class Destination>
void PaintBevel(const EffectLayout& layout, BevelPart part, Destination& destination, LProgressScope* progress) {
  const BevelFX& bevel = layout.effects.Get<BevelFX>();
  if (bevel.opacity == 0 && bevel.shadow_opacity == 0) return;
  Pass highlights(destination, bevel.highlight_color, {bevel.mode, bevel.opacity}, nullptr);
  Pass shadows(destination, bevel.shadow_color, {bevel.shadow_mode, bevel.shadow_opacity}, progress);
  RenderBevelMasks(layout, destination.GetBounds(), part, highlights, shadows);
}

}  // namespace

void RenderBevelMasks(const EffectLayout& layout, const GRect& area, BevelPart part, CFXProc& highlight_pass,
                      CFXProc& shadow_pass) {
  const GRect target = FindReachedArea(layout.shape, area, [&](const GRect& rect, BoundsDirection direction) {
    return layout.effects.GetBevelBounds(rect, direction);
  });
  if (target.IsEmpty()) return;
  // Both passes learn the whole area before the first chunk arrives.
  highlight_pass.SetBounds(target);
  shadow_pass.SetBounds(target);
  const BevelDriver driver(layout, part);
  ForEachChunk(target, [&](const GRect& chunk) { driver.RenderChunk(chunk, highlight_pass, shadow_pass); });
}

Channel RenderBevelMask(const EffectLayout& layout, const GRect& area, BevelPart part, bool highlight,
                        LProgressScope* progress) {
  Channel channel;
  GetFXMaskProc wanted(channel, progress);
  // The two masks come out of one run, so the unwanted one needs a pass of its own to go to.
  CFXProc dropped;
  highlight ? RenderBevelMasks(layout, area, part, wanted, dropped)
            : RenderBevelMasks(layout, area, part, dropped, wanted);
  return channel;
}

void ApplyBevelMasks(const EffectLayout& layout, BevelPart part, ImageTile& tile, LProgressScope* progress) {
  PaintBevel<ApplyFXProc>(layout, part, tile, progress);
}

void ApplyBevelToArray(const EffectLayout& layout, BevelPart part, ImageTileArray& pixels, LProgressScope* progress) {
  PaintBevel<ApplyTileArrayFXProc>(layout, part, pixels, progress);
}

void BlendBevelMasks(const EffectLayout& layout, Channel& channel, uint8_t threshold, LProgressScope* progress) {
  BlendFXProc highlights(channel, threshold, nullptr), shadows(channel, threshold, progress);
  RenderBevelMasks(layout, channel.GetBounds(), BevelPart::kOuter, highlights, shadows);
}
