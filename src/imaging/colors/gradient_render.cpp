#include "imaging/colors/gradient_render.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "foundation/regions/grect_tile_iterator.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "imaging/suites/memory/gradient_loops.h"

namespace Tamarind {
namespace {

using MemorySuite::GradientShape;

// A little less than 1/45, which moves some end points by a pixel: stored documents look as they do because of it.
constexpr double kPerDegree = 0.02222222222;
constexpr double kFarthest = 1 << 24;

// The way from the centre to the edge of a rectangle of these half sizes, for 0 to 180 degrees and with `v` growing
// towards the side that the angle turns to. Angles are spread evenly along the sides of a square, not round a circle.
FloatPoint GetWayToEdge(double degrees, FloatPoint half) {
  if (degrees == 90) return {.v = half.v, .h = 0};
  const double side = std::max(half.h, half.v);
  if (side == 0) return {};
  const double share = degrees <= 45    ? degrees * kPerDegree
                       : degrees < 90   ? 1 - (degrees - 45) * kPerDegree
                       : degrees <= 135 ? (degrees - 90) * kPerDegree
                                        : 1 - (degrees - 135) * kPerDegree;
  const double aside = share * side;

  // `along` is the half size in the direction that the angle is nearest to.
  const auto leave = [&](double along, double across) {
    if (along < across) return std::pair(along, along * (aside / side));
    return aside <= across ? std::pair(along, aside) : std::pair(across * side / aside, across);
  };
  const double sign = degrees < 90 ? 1 : -1;
  if (degrees <= 45 || degrees > 135) {
    const auto [h, v] = leave(half.h, half.v);
    return {.v = v, .h = sign * h};
  }
  const auto [v, h] = leave(half.v, half.h);
  return {.v = v, .h = sign * h};
}

GPoint Truncate(FloatPoint point) {
  const auto limited = [](double x) { return std::isnan(x) ? 0 : int32_t(std::clamp(x, -kFarthest, kFarthest)); };
  return {.x = limited(point.h), .y = limited(point.v)};
}

GradientShape GetShape(GradientStyle style) {
  switch (style) {
    case GradientStyle::kRadial:
      return GradientShape::kRadial;
    case GradientStyle::kAngle:
      return GradientShape::kAngle;
    case GradientStyle::kReflected:
      return GradientShape::kReflected;
    case GradientStyle::kDiamond:
      return GradientShape::kDiamond;
    default:
      return GradientShape::kLinear;
  }
}

}  // namespace

GradientEndpoints ComputeEndpoints(const GradientLayout& layout) {
  const FloatRect& bounds = layout.bounds;
  const FloatPoint centre{.v = (bounds.top + bounds.bottom) / 2, .h = (bounds.left + bounds.right) / 2};
  const FloatPoint half{.v = bounds.Height() / 2, .h = bounds.Width() / 2};

  const double degrees = std::remainder(RoundToLong(layout.angle), 360.0);
  FloatPoint way = GetWayToEdge(std::abs(degrees), half);
  if (degrees >= 0) way.v = -way.v;
  if (layout.scale != 1) way = {.v = std::trunc(way.v * layout.scale), .h = std::trunc(way.h * layout.scale)};

  const FloatPoint shift{.v = layout.offset.v * 0.02 * half.v, .h = layout.offset.h * 0.02 * half.h};
  const FloatPoint start = layout.style == GradientStyle::kLinear ? centre - way : centre;
  return {Truncate(start + shift), Truncate(centre + way + shift)};
}

void RenderStyle(ChannelBuffer& buffer, const GradientEndpoints& points, const GradientRamp& ramp, GradientStyle style,
                 bool dither) {
  buffer.Materialize();
  const MemorySuite::GradientPlane plane[] = {{buffer.GetBase(), ramp.data()}};
  PaintGradientArea(GetShape(style), plane, buffer.GetRowBytes(), buffer.GetBounds(), points.start, points.end, dither);
}

// All planes in one pass: finding a pixel's place on the ramp is most of the work.
void FillImageTile(const Gradient& gradient, ImageTile& tile, const GradientLayout& layout) {
  const bool paints_mask = tile.HasMask() && !gradient.IsOpaque();
  if (tile.HasMask() && !paints_mask) tile.SetMaskOpaque();

  std::vector<std::shared_ptr<const GradientRamp>> ramps;
  std::vector<MemorySuite::GradientPlane> planes;
  for (int channel = paints_mask ? kAlphaChannel : 0; channel < tile.GetChannelCount(); ++channel) {
    ramps.push_back(gradient.GetRamp(layout.reverse, channel, tile.GetColorSpace()));
    planes.push_back({tile.GetPlane(channel), ramps.back()->data()});
  }
  const GradientEndpoints points = ComputeEndpoints(layout);
  PaintGradientArea(GetShape(layout.style), planes, tile.GetRowBytes(), tile.GetBounds(), points.start, points.end,
                    layout.dither);
}

void FillChannelBuffer(const Gradient& gradient, ChannelBuffer& buffer, int channel, const ColorSpace* space,
                       const GradientLayout& layout) {
  if (channel == kAlphaChannel && gradient.IsOpaque()) return buffer.SetConstant(255);
  RenderStyle(buffer, ComputeEndpoints(layout), *gradient.GetRamp(layout.reverse, channel, space), layout.style,
              layout.dither);
}

void CompositeIntoTile(const Gradient& gradient, ImageTile& tile, const GradientLayout& layout, BlendMode mode,
                       uint8_t opacity) {
  if (tile.IsEmpty()) return;
  if (opacity == 255 && mode == BlendMode::kNormal && gradient.IsOpaque()) return FillImageTile(gradient, tile, layout);

  StScratchImageSubTile paint(tile.GetBounds(), tile.GetColorSpace(), false);
  StScratchChannelBuffer mask(paint.GetBounds());
  for (GRectTileIterator piece(tile.GetBounds(), paint.GetWidth(), paint.GetHeight()); piece.More(); piece.Next()) {
    paint.SetBoundsAndRelayout(*piece);
    mask.SetBounds(*piece);
    FillImageTile(gradient, paint, layout);
    FillChannelBuffer(gradient, mask, kAlphaChannel, nullptr, layout);
    if (mask.MultiplyConstant(opacity)) tile.GetPart(*piece).WithoutMask().CompositeTile(paint, mask, mode);
  }
}

}  // namespace Tamarind
