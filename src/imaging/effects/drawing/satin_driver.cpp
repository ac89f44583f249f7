/*
 * RenderSatinMask finds the area that satin reaches, builds the contour table once and hands the
 * pass one finished mask per chunk. For each chunk CompareCopies softens the shape and takes the
 * difference of two shifted copies. The two entry points differ only in their pass: one collects
 * the mask in a channel, the other paints a tile with the colour, mode and opacity of the satin.
 */
#include "imaging/effects/drawing/satin_driver.h"

#include "foundation/regions/rect_fitting.h"
#include "imaging/effects/drawing/mask_steps.h"
#include "imaging/effects/mask_kernels.h"

using namespace Tamarind;

namespace {

// Whether one soft shape that holds both copies costs less than two.
bool CopiesOverlap(const GRect& chunk, GPoint offset, Fixed size) {
  // Half the kernel on each side stands for the pixels that the blur reads beyond the chunk. If
  // `one` is 800 by 800, the shared shape must stay below 1,280,000 pixels; a tie goes to two
  // copies.
  const GRect one = GrownBy(chunk, GetBlurKernelWidth(size) / 2);
  return GrowByOffset(one, offset).Area() < 2 * one.Area();
}

EffectBuffer<uint8_t> CompareCopies(const EffectShapeSource& shape, const GRect& chunk, const SatinFX& satin,
                                    GPoint offset, ContourTable contour) {
  const auto soften = [&](const GRect& area, GPoint by) {
    return MakeShapeEffectBuffer(shape, area, by, satin.ClampedSize(), satin.anti_alias, contour);
  };
  EffectBuffer<uint8_t> mask(chunk);
  if (CopiesOverlap(chunk, offset, satin.ClampedSize())) {
    // This shape isn't shifted: it is made over a wider area, and the offset is applied when its
    // samples are compared.
    const EffectBuffer<uint16_t> both = soften(GrowByOffset(chunk, offset), {});
    SatinOffsetDifference(both.GetRows(), mask.GetRows(), chunk.Height(), chunk.Width(), offset, satin.invert);
  } else {
    // The copies move in opposite directions, so they end up twice the offset apart: (5, 3) puts
    // (10, 6) between them.
    const EffectBuffer<uint16_t> one = soften(chunk, offset), other = soften(chunk, offset * -1);
    SatinDifference(one.GetRows(), other.GetRows(), mask.GetRows(), chunk.Height(), chunk.Width(), satin.invert);
  }
  return mask;
}

}  // namespace

void RenderSatinMask(const EffectShapeSource& shape, const GRect& area, const SatinFX& satin, CFXProc& pass) {
  const GPoint offset = satin.GetOffset();
  const GRect target = FindReachedArea(shape, area, [&](GRect rect, BoundsDirection direction) {
    if (satin.anti_alias) rect = GrowByAntiAlias(rect, direction);
    return GrowBySoftening(GrowByOffset(rect, offset), satin.ClampedSize(), EffectTechnique::kSofter, direction);
  });
  if (target.IsEmpty()) return;

  const WordTable contour = BuildContourTable16(satin.contour);
  pass.SetBounds(target);
  ForEachChunk(target, [&](const GRect& chunk) {
    EffectBuffer<uint8_t> mask = CompareCopies(shape, chunk, satin, offset, contour);
    // The view is given the address of the mask's samples, so `mask` has to outlive the call of
    // the pass.
    ChannelBuffer tile = MakeChannelView(mask);
    pass.ProcessTile(tile);
  });
}

Channel GetSatinMask(const EffectShapeSource& shape, const GRect& area, const SatinFX& satin,
                     LProgressScope* progress) {
  Channel channel;
  GetFXMaskProc pass(channel, progress);
  RenderSatinMask(shape, area, satin, pass);
  return channel;
}

void ApplySatinMask(const EffectShapeSource& shape, const SatinFX& satin, ImageTile& tile, LProgressScope* progress) {
  if (satin.opacity == 0) return;
  ApplyFXProc pass(tile, satin.color, {satin.mode, satin.opacity}, progress);
  RenderSatinMask(shape, tile.GetBounds(), satin, pass);
}
