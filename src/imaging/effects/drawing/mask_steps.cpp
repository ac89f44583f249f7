/*
 * Softening starts from a CoverageReader, which is asked for the wanted area plus the margin that
 * its blur or distance transform needs. The 16-bit result covers just that area, and ApplyContour
 * then reshapes it in place. FindReachedArea works out beforehand which pixels are worth making,
 * and ForEachChunk cuts them up. Nothing is kept between calls, so a chunk depends only on its own
 * arguments.
 */
#include "imaging/effects/drawing/mask_steps.h"

#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/regions/rect_fitting.h"
#include "imaging/effects/drawing/effect_shape.h"
#include "imaging/effects/tent_blur.h"
#include "imaging/suites/memory/memory_suite.h"

namespace {

// Each chunk works through its margin anew, of up to 500 pixels.
constexpr int32_t kChunkSide = 768;

// A step of a signed distance is cut to a whole number, so that the largest sizes reach a little beyond their margin.
constexpr int32_t kSignedChamferSlack = 3;

}  // namespace

void ForEachChunk(const GRect& area, const std::function<void(const GRect&)>& work) {
  for (GRectTileIterator chunk(area, kChunkSide, kChunkSide); chunk.More(); chunk.Next()) work(*chunk);
}

GRect FindReachedArea(const EffectShapeSource& shape, const GRect& area, const EffectReach& grow) {
  if (area.IsEmpty()) return {};
  // The inverse growth gives the part of the shape that can matter to `area`. What the shape fills
  // of it is grown forward again, so a small shape in a large area yields a small result.
  const GRect source = shape.GetShapeBounds(grow(area, BoundsDirection::kInverse));
  return source.IsEmpty() ? GRect{} : area.Intersection(grow(source, BoundsDirection::kForward));
}

GRect GrowBySoftening(const GRect& rect, Fixed size, EffectTechnique technique, BoundsDirection direction) {
  if (size <= 0) return rect;
  const int32_t pixels = GetWholePixels(RoundUp16(size));
  return technique == EffectTechnique::kSofter ? GrowByBlur(rect, pixels, direction) : GrowByDistance(rect, pixels);
}

GRect GrowForContour(const GRect& area, bool antialias) {
  return antialias ? GrowByAntiAlias(area, BoundsDirection::kInverse) : area;
}

EffectBuffer<uint16_t> SoftenCoverage(const CoverageReader& read, const GRect& area, Fixed size,
                                      EffectTechnique technique) {
  if (size <= 0) return WidenEffectBufferTo16(read(area));
  const bool blurs = technique == EffectTechnique::kSofter;
  const TentBlurPlan blur(size);
  const EffectBuffer<uint8_t> coverage =
      read(blurs ? GrownBy(area, blur.GetRadius() - 1) : GetSignedChamferSource(area, size));

  // The test takes in the margin as well as `area`. An edge just outside `area` therefore still
  // leads to the full calculation, as its softness may reach in.
  if (HasNoEdge(coverage)) return WidenEffectBufferTo16(coverage.CopyPart(area));
  if (blurs) return blur.Blur8To16(coverage, area);
  if (technique != EffectTechnique::kPrecise) return SignedChamferDistanceLinear(coverage, size).CopyPart(area);
  EffectBuffer<uint16_t> distance;
  SignedChamferDistance(coverage, size, {.distance16 = &distance});
  return distance.CopyPart(area);
}

// The slack is added on every side: a chamfer margin of 10 pixels makes 13.
GRect GetSignedChamferSource(const GRect& area, Fixed size) {
  return GrownBy(area, GetChamferMargin(size) + kSignedChamferSlack);
}

bool HasNoEdge(const EffectBuffer<uint8_t>& coverage) {
  const auto is_all = [&](uint8_t level) {
    return MemorySuite::RectEquals(coverage.GetSamples().data(), coverage.GetHeight(), coverage.GetWidth(),
                                   coverage.GetWidth(), level);
  };
  return is_all(0) || is_all(255);
}

void InvertCoverage(EffectBuffer<uint8_t>& coverage) {
  for (uint8_t& level : coverage.GetSamples()) level = uint8_t(255 - level);
}

ContourRange MakeContourRange(InputRange range) {
  const Fixed slope = GetInputRangeSlope(range.first, range.second);
  return {.low = range.first, .high = range.second, .slope = slope};
}

void ApplyContour(EffectBuffer<uint16_t>& mask, ContourTable contour, bool antialias, const ContourRange& range) {
  if (antialias) return ApplyRangeContourAntialiased(mask, range, contour);
  // With a slope of exactly one the table is applied directly, and neither `low` nor `high` is
  // looked at.
  range.slope == kFixedOne ? ApplyContourTable(mask, contour) : ApplyRangeContour(mask, range, contour);
}
