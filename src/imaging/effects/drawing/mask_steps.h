// The steps that the drivers of shadows, glows, satin, strokes and bevels have in common. Each makes its result over
// any area that it is asked for, and no sample depends on that choice.
#pragma once

#include <cstdint>
#include <functional>

#include "imaging/core/styles/effect_geometry.h"
#include "imaging/core/styles/kinds/single_fx.h"
#include "imaging/effects/chamfer_distance.h"
#include "imaging/effects/contour_mapping.h"
#include "imaging/effects/effect_buffer.h"
#include "imaging/pixels/tiles/channel_buffer.h"

class EffectShapeSource;

// Outer effects fade out with the softened shape below this level, 12 % of the scale, whatever their contour makes of
// it. Otherwise a contour that doesn't begin at 0 would paint up to the effect's bounds.
inline constexpr uint32_t kOuterToe = kFullMask16 * 12 / 100;

// Calls `work` for the pieces of an area, row by row. Their size bounds the memory that an effect needs.
void ForEachChunk(const GRect& area, const std::function<void(const GRect& chunk)>& work);

// The part of `area` that an effect reaches from the shape. `grow` says how far that is from a rectangle, or to it.
using EffectReach = std::function<GRect(const GRect& rect, BoundsDirection direction)>;
GRect FindReachedArea(const EffectShapeSource& shape, const GRect& area, const EffectReach& grow);
GRect GrowBySoftening(const GRect& rect, Fixed size, EffectTechnique technique, BoundsDirection direction);
// An anti-aliased contour needs one more column and row.
GRect GrowForContour(const GRect& area, bool antialias);

// Gives coverage over a rectangle.
using CoverageReader = std::function<EffectBuffer<uint8_t>(const GRect& rect)>;

// Coverage with a soft edge: blurred, or by its distance from the edge, which lies at half the scale.
EffectBuffer<uint16_t> SoftenCoverage(const CoverageReader& read, const GRect& area, Fixed size,
                                      EffectTechnique technique);

// The coverage from which a signed distance is the same in every part of `area`.
GRect GetSignedChamferSource(const GRect& area, Fixed size);

// Whether it is all 0 or all 255. Neither blurs nor distances change that, so they can be spared.
bool HasNoEdge(const EffectBuffer<uint8_t>& coverage);
void InvertCoverage(EffectBuffer<uint8_t>& coverage);

ContourRange MakeContourRange(InputRange range);
// With `antialias` the last column and row only serve as neighbours.
void ApplyContour(EffectBuffer<uint16_t>& mask, ContourTable contour, bool antialias, const ContourRange& range = {});

inline Tamarind::ChannelBuffer MakeChannelView(EffectBuffer<uint8_t>& buffer) {
  return {buffer.GetBounds(), buffer.GetSamples().data(), buffer.GetWidth()};
}
