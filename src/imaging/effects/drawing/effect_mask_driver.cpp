/*
 * Makes the masks of shadows and glows and feeds them to a pass. The DescribeMask overloads reduce
 * each effect to an EffectMask, and RenderEffectMask builds a MaskDriver from it, narrows the area
 * to what the mask can reach and renders that in chunks. A chunk is spread, softened, taken
 * through the contour and given its noise, in that order. The pass decides what becomes of it: the
 * functions at the end differ mainly in the pass that they choose.
 */
#include "imaging/effects/drawing/effect_mask_driver.h"

#include <cstdlib>
#include <utility>

#include "foundation/regions/rect_fitting.h"
#include "imaging/effects/drawing/gradient_passes.h"
#include "imaging/effects/drawing/mask_steps.h"
#include "imaging/effects/mask_kernels.h"

using namespace Tamarind;

namespace {

constexpr int32_t kNoisePerLevel = 512;  // at its strongest, noise spans the whole scale in both directions

// A step of the 8-bit transform is a whole number of 255ths. Where those don't add up to the scale inside the margin,
// it would reach beyond the effect's bounds, and as far as a chunk lets it.
bool SuitsChamferDistance8(int32_t pixels) { return (pixels + 2) * (255 / (pixels + 1)) >= 255; }

class MaskDriver {
 public:
  MaskDriver(const EffectShapeSource& shape, const EffectMask& mask)
      : shape_(shape),
        mask_(mask),
        size_(ClampEffectSize(mask.size)),
        spread_(RoundUp16(ClampEffectSize(Saturate<Fixed>(std::abs(int64_t{mask.spread}))))),
        inverts_source_(mask.invert_source && size_ > 0 && mask.technique != EffectTechnique::kSofter),
        inverts_result_(mask.invert_result && !(mask.invert_source && size_ == 0)),
        contour_(BuildContourTable16(mask.contour)),
        range_(MakeContourRange(mask.range)) {}

  GRect FindTarget(const GRect& area) const {
    // One inversion alone leaves the mask full wherever the shape is absent, so the whole area
    // must be rendered. Two cancel far from the shape, and the mask ends at some distance again.
    if (inverts_source_ != inverts_result_) return area;  // full, far from the shape
    return FindReachedArea(shape_, area, [&](GRect rect, BoundsDirection direction) {
      // Forward goes from the shape to its mask, and the other way asks what part of the shape an
      // area needs. With an offset of 10 to the right, the first moves a rectangle 10 right and
      // the second 10 left.
      rect.Offset(direction == BoundsDirection::kForward ? mask_.offset : mask_.offset * -1);
      if (spread_ != 0) rect = GrowBySpread(rect, spread_);
      if (mask_.anti_alias) rect = GrowByAntiAlias(rect, direction);
      return GrowBySoftening(rect, size_, mask_.technique, direction);
    });
  }

  void RenderChunk(const GRect& chunk, CFXProc& pass) const {
    EffectBuffer<uint16_t> levels = Soften(GrowForContour(chunk, mask_.anti_alias));
    // The toe needs the levels as they were before the contour, which changes them in place.
    // Without a toe the copy is spared.
    const EffectBuffer<uint16_t> softened = mask_.toe != 0 ? levels : EffectBuffer<uint16_t>();
    ApplyContour(levels, contour_, mask_.anti_alias, range_);
    // Jitter comes before the positions are taken, so it shifts colours and opacity together. The
    // noise further down comes after them and leaves the colours alone.
    if (mask_.jitter != 0) AddMaskNoise(levels, mask_.jitter * kNoisePerLevel);
    const EffectBuffer<uint8_t> positions =
        levels.Map<uint8_t>(pass.NeedsNoSource() ? GRect{} : chunk, [](uint16_t level) { return level >> 8; });
    // The gradient's own opacity is applied only now, since it would otherwise move the positions
    // from which the colours are picked.
    if (const WordTable* opacities = pass.GetOpacityTable()) ApplyContourTable(levels, *opacities);
    if (mask_.noise != 0) AddMaskNoise(levels, mask_.noise * kNoisePerLevel);

    StScratchChannelBuffer tile(chunk);
    if (mask_.toe != 0) {
      ConvertEffectToChannelWithToe(mask_.toe, std::as_const(levels).GetRows(), softened.GetRows(), tile);
    } else {
      ConvertEffectToChannel(std::as_const(levels).GetRows(), tile);
    }
    pass.NeedsNoSource() ? pass.ProcessTile(tile) : pass.ProcessTileWithSource(tile, positions);
  }

 private:
  EffectBuffer<uint16_t> Soften(const GRect& area) const {
    const auto read = [&](const GRect& rect) {
      EffectBuffer<uint8_t> coverage = spread_ != 0 ? Spread(rect) : shape_.GetShape(rect);
      // The inversion follows the spread and precedes the softening, so that distances are
      // measured from the other side of the edge that the spread has made.
      if (inverts_source_) InvertCoverage(coverage);
      return coverage;
    };
    // The shape is read where it lies and the result is then moved into place. With an offset of 5
    // to the right, a chunk that starts at 100 is softened from 95 on and moved back to 100.
    EffectBuffer<uint16_t> levels = SoftenCoverage(read, area.MovedBy(mask_.offset * -1), size_, mask_.technique);
    levels.Offset(mask_.offset);
    if (inverts_result_) InvertEffectBuffer(levels);
    return levels;
  }

  // Growing a shape is shrinking what lies around it.
  EffectBuffer<uint8_t> Spread(const GRect& area) const {
    // The margin brings in edges that lie outside the area but are near enough to change it.
    EffectBuffer<uint8_t> coverage = shape_.GetShape(GrownBy(area, GetChamferMargin(spread_)));
    // Without an edge there is no distance to measure, so the coverage is cut to the area and
    // returned as it is.
    if (HasNoEdge(coverage)) return coverage.CopyPart(area);
    const bool grows = mask_.spread < 0;
    if (grows) InvertCoverage(coverage);
    // The 8-bit transform is used only when no softening follows and its steps add up to the
    // scale. A spread of 18 pixels passes, as 20 * 13 is 260, but 19 doesn't, as 21 * 12 is 252.
    coverage = size_ == 0 && SuitsChamferDistance8(GetWholePixels(spread_))
                   ? ChamferDistance8(coverage, spread_)
                   : ChamferDistance16(coverage, spread_, true);
    if (grows) InvertCoverage(coverage);
    return coverage;
  }

  const EffectShapeSource& shape_;
  const EffectMask& mask_;
  // This must stay declared ahead of the two inversion flags, whose initialisers read it.
  const Fixed size_;
  const Fixed spread_;  // its magnitude, in whole pixels
  const bool inverts_source_;
  const bool inverts_result_;  // without a soft edge the two inversions cancel
  const WordTable contour_;
  const ContourRange range_;
};

// What shadows and glows share, for one that lies inside the layer.
template <class Effect>
EffectMask DescribeInnerMask(const Effect& effect) {
  const BlurAndSpread sizes = SplitSpread(effect.ClampedChoke(), effect.ClampedSize());
  return {.size = sizes.blur,
          .spread = sizes.spread,
          .contour = effect.contour,
          .anti_alias = effect.anti_alias,
          .noise = effect.noise};
}

EffectMask DescribeGlow(const GlowFX& glow) {
  EffectMask mask = DescribeInnerMask(glow);
  mask.technique = glow.technique;
  mask.range = {glow.range, 0};
  mask.jitter = IsSolidColorFade(glow.gradient, false) ? 0 : glow.jitter;  // one colour has nothing to shuffle
  return mask;
}

EffectMask TurnOutward(EffectMask mask) {
  // A positive spread shrinks the shape, as an inner effect wants. The opposite sign makes the
  // same amount grow it.
  mask.spread = -mask.spread;
  mask.toe = kOuterToe;
  return mask;
}

// A glow's gradient runs over the part of its soft edge that the range takes, and is sampled every half pixel.
GradientTables MakeGlowTables(const EffectMask& mask, const Gradient& gradient, const ColorSpace* space) {
  GradientTables tables(gradient, space, {});
  const int32_t half_pixels = 2 * GetWholePixels(RoundUpMin2(ClampEffectSize(mask.size)));
  // With 10 whole pixels and a range of {128, 0}, 128 / 255 * 20 + 0.5 is about 10.5, which gives
  // 10 steps. A range so narrow that it gives 0 leaves the tables unsmoothed.
  const auto steps = int32_t((mask.range.first - mask.range.second) / 255.0 * half_pixels + 0.5);
  if (steps > 0) tables.SmoothGradientTables(steps);
  return tables;
}

}  // namespace

EffectMask DescribeMask(const DropShadowFX& shadow, int32_t global_angle) {
  EffectMask mask = TurnOutward(DescribeInnerMask(shadow));
  mask.offset = shadow.GetOffset(global_angle);
  return mask;
}

EffectMask DescribeMask(const InnerShadowFX& shadow, int32_t global_angle) {
  EffectMask mask = DescribeInnerMask(shadow);
  mask.offset = shadow.GetOffset(global_angle);
  // The shadow falls where the moved shape is absent, so the mask is full away from it and has no
  // outer limit of its own.
  mask.invert_result = true;
  return mask;
}

EffectMask DescribeMask(const OuterGlowFX& glow) {
  EffectMask mask = TurnOutward(DescribeGlow(glow));
  // The distance is measured from the inverted shape and the result is turned back, so the mask
  // still ends at some distance from the shape.
  mask.invert_source = mask.invert_result = glow.technique == EffectTechnique::kPrecise;
  return mask;
}

EffectMask DescribeMask(const InnerGlowFX& glow) {
  EffectMask mask = DescribeGlow(glow);
  mask.invert_result = glow.from_edge;
  // A glow from the centre takes the upper end of the levels: a range of 128 becomes {255, 127}.
  // One from the edge has its levels inverted instead and keeps {128, 0}.
  if (!glow.from_edge) mask.range = {255, 255 - glow.range};
  return mask;
}

void RenderEffectMask(const EffectShapeSource& shape, const GRect& area, const EffectMask& mask, CFXProc& pass) {
  const MaskDriver driver(shape, mask);
  const GRect target = driver.FindTarget(area);
  if (target.IsEmpty()) return;
  pass.SetBounds(target);
  ForEachChunk(target, [&](const GRect& chunk) { driver.RenderChunk(chunk, pass); });
}

void ApplyShadowMask(const EffectShapeSource& shape, const EffectMask& mask, const ShadowFX& shadow, ImageTile& tile,
                     LProgressScope* progress) {
  if (shadow.opacity == 0) return;
  ApplyFXProc pass(tile, shadow.color, {shadow.mode, shadow.opacity}, progress);
  RenderEffectMask(shape, tile.GetBounds(), mask, pass);
}

void ApplyGlowMask(const EffectShapeSource& shape, const EffectMask& mask, const GlowFX& glow, ImageTile& tile,
                   LProgressScope* progress) {
  if (glow.opacity == 0) return;
  const EffectBlend blend{glow.mode, glow.opacity};
  // When one colour does for the whole gradient, the mask alone does the fading and no tables are
  // needed.
  if (IsSolidColorFade(glow.gradient, false)) {
    ApplyFXProc pass(tile, glow.gradient.GetFirstColor(), blend, progress);
    return RenderEffectMask(shape, tile.GetBounds(), mask, pass);
  }
  ApplyGradientMappedFXProc pass(tile, MakeGlowTables(mask, glow.gradient, tile.GetColorSpace()), blend, progress);
  RenderEffectMask(shape, tile.GetBounds(), mask, pass);
}

void ExtractGlowMask(const EffectShapeSource& shape, const GRect& area, const EffectMask& mask,
                     const Gradient& gradient, ImageTileArray& pixels, LProgressScope* progress) {
  ExtractGradientMappedFXProc pass(pixels, MakeGlowTables(mask, gradient, pixels.GetColorSpace()), progress);
  RenderEffectMask(shape, area, mask, pass);
}

Channel GetEffectMask(const EffectShapeSource& shape, const GRect& area, const EffectMask& mask,
                      LProgressScope* progress) {
  Channel channel;
  GetFXMaskProc pass(channel, progress);
  RenderEffectMask(shape, area, mask, pass);
  return channel;
}

void BlendEffectMask(const EffectShapeSource& shape, const EffectMask& mask, Channel& channel, uint8_t threshold,
                     LProgressScope* progress) {
  BlendFXProc pass(channel, threshold, progress);
  RenderEffectMask(shape, channel.GetBounds(), mask, pass);
}
