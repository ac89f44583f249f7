#include "imaging/pixels/planes/pixel_plane.h"

#include "imaging/pixels/planes/tile_iterator.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/sample_depth.h"

using Tamarind::Channel;
using Tamarind::EdgeMode;

namespace {

GRect Clip(const PixelPlane& plane, const VRect& rect) { return ToGRect(IntersectRect(GetPlaneBounds(plane), rect)); }

void CopyInPlace(Channel& destination, const Channel& source, const GRect& rect) {
  const GRect common = rect.Intersection(source.GetBounds()).Intersection(destination.GetBounds());
  if (!common.IsEmpty() && &destination != &source) destination.CopyFrom(source, common, common.Origin());
}

Channel Crop(const Channel& channel, const GRect& bounds) {
  if (bounds == channel.GetBounds()) return channel;
  Channel part(bounds);
  CopyInPlace(part, channel, bounds);
  return part;
}

// A channel that reads in and around `rect` as the plane does. Only at a view's edges is something copied.
Channel ChannelForReading(const PixelPlane& plane, const GRect& rect) {
  const Channel& channel = *plane.channel;
  const GRect bounds = ToGRect(GetPlaneBounds(plane));
  if (bounds == channel.GetBounds() || bounds.Intersection(channel.GetBounds()).Contains(rect)) return channel;
  if (bounds.IsEmpty()) return {};
  const GPoint one{1, 1};
  const GRect pixels = RectFromPoints(bounds.Origin(), GPoint{bounds.right, bounds.bottom} - one);
  return Crop(channel,
              RectFromPoints(pixels.Clamp(rect.Origin()), pixels.Clamp(GPoint{rect.right, rect.bottom} - one) + one));
}

}  // namespace

CountedBlockRef MakePlaneOnChannel(Channel* channel) {
  if (channel == nullptr) return nullptr;
  return std::make_shared<PixelPlane>(PixelPlane{std::shared_ptr<Channel>(channel, [](Channel*) {})});
}

CountedBlockRef MakePlaneSharingChannel(const Channel& channel) {
  return std::make_shared<PixelPlane>(PixelPlane{std::make_shared<Channel>(channel)});
}

CountedBlockRef MakeZeroPlane(const VRect& bounds) { return MakePlaneSharingChannel(Channel(ToGRect(bounds))); }

CountedBlockRef MakeZeroPlaneOf(const CountedBlockRef& like) {
  return like ? MakeZeroPlane(GetPlaneBounds(*like)) : nullptr;
}

CountedBlockRef MakeConstantPlane(uint8_t value, const VRect& bounds) {
  return std::make_shared<PixelPlane>(PixelPlane{std::make_shared<Channel>(ToGRect(bounds), value),
                                                 PixelPlane::Mode::kConstant, bounds, Sample8To16(value)});
}

CountedBlockRef MakeConstantPlaneLike(uint8_t value, const CountedBlockRef& like) {
  return like ? MakeConstantPlane(value, GetPlaneBounds(*like)) : nullptr;
}

CountedBlockRef MakeViewPlane(const CountedBlockRef& source, const VRect& bounds) {
  if (!source) return nullptr;
  const auto mode = source->mode == PixelPlane::Mode::kConstant ? source->mode : PixelPlane::Mode::kView;
  return std::make_shared<PixelPlane>(PixelPlane{source->channel, mode, bounds, source->constant_value});
}

CountedBlockRef MakeTranslatedPlane(const CountedBlockRef& source, VPoint offset) {
  if (!source) return nullptr;
  Channel channel = PlaneToChannel(*source);
  channel.SetOrigin(channel.GetOrigin() + ToGPoint(offset));
  return MakePlaneSharingChannel(channel);
}

VRect GetPlaneBounds(const PixelPlane& plane) {
  return plane.mode == PixelPlane::Mode::kPlain ? ToVRect(plane.channel->GetBounds()) : plane.bounds;
}

Channel PlaneToChannel(const PixelPlane& plane) { return Crop(*plane.channel, ToGRect(GetPlaneBounds(plane))); }

std::optional<uint8_t> ReadPlanePixels(const PixelPlane& plane, const VRect& rect, uint8_t* destination,
                                       ptrdiff_t row_bytes, ptrdiff_t column_bytes, EdgeMode edge, uint8_t outside) {
  return ChannelForReading(plane, ToGRect(rect))
      .ReadPixels(ToGRect(rect), destination, row_bytes, column_bytes, edge, outside);
}

void ReadPlane(const PixelPlane& plane, Tamarind::ChannelBuffer& buffer, EdgeMode edge, uint8_t outside) {
  ChannelForReading(plane, buffer.GetBounds()).ReadBuffer(buffer, edge, outside);
}

uint8_t GetPlanePixel(const PixelPlane& plane, VPoint point) {
  const GPoint at = ToGPoint(point);
  return ToGRect(GetPlaneBounds(plane)).Contains(at) ? plane.channel->GetPixel(at, EdgeMode::kDefault) : 0;
}

std::optional<uint8_t> FindPlaneConstant(const PixelPlane& plane, const VRect& rect) {
  const GRect inside = Clip(plane, rect);
  return ChannelForReading(plane, inside).FindUniformValue(inside);
}

VRect GetPlaneContentBounds(const PixelPlane& plane) { return GetPlaneContentBoundsIn(plane, GetPlaneBounds(plane)); }

VRect GetPlaneContentBoundsIn(const PixelPlane& plane, const VRect& rect, std::optional<uint8_t> background) {
  const GRect inside = Clip(plane, rect);
  return ToVRect(ChannelForReading(plane, inside).FindBoundsNotEqual(inside, background.value_or(plane.background)));
}

VRect GetContentBoundsInChunks(const PixelPlane& plane, const VRect& rect, std::optional<uint8_t> background) {
  const VRect content = GetPlaneContentBoundsIn(plane, rect, background);
  if (content.IsEmpty()) return content;
  return UnionRect(ChunkRectAt(plane, content.TopLeft()),
                   ChunkRectAt(plane, CornerPoint(content, Corner::kBottomRight, true)));
}

VRect ChunkRectAt(const PixelPlane& plane, VPoint point) {
  const VRect bounds = GetPlaneBounds(plane);
  const int32_t top = GridFloor(point.v, bounds.top, plane.chunk_height);
  const int32_t left = GridFloor(point.h, bounds.left, plane.chunk_width);
  return IntersectRect(bounds, {top, left, Saturate<int32_t>(int64_t{top} + plane.chunk_height),
                                Saturate<int32_t>(int64_t{left} + plane.chunk_width)});
}

void WritePlanePixels(PixelPlane& plane, const VRect& rect, const uint8_t* source, ptrdiff_t row_bytes,
                      ptrdiff_t column_bytes) {
  const GRect inside = Clip(plane, rect);
  if (inside.IsEmpty()) return;
  source += (ptrdiff_t{inside.top} - rect.top) * row_bytes + (ptrdiff_t{inside.left} - rect.left) * column_bytes;
  plane.channel->WritePixels(inside, source, row_bytes, column_bytes);
}

void WritePlane(PixelPlane& plane, Tamarind::ChannelBuffer& buffer) {
  const GRect inside = Clip(plane, ToVRect(buffer.GetBounds()));
  if (inside.IsEmpty()) return;
  if (buffer.IsConstant()) return plane.channel->FillRect(inside, buffer.GetValue());
  Tamarind::ChannelBuffer part = buffer.GetPartForWriting(inside);
  plane.channel->WriteBuffer(part);
}

void FillPlane(PixelPlane& plane, uint8_t value) {
  FillPlaneRect(plane, GetPlaneBounds(plane), value);
  if (plane.mode == PixelPlane::Mode::kConstant) plane.constant_value = Sample8To16(value);
}

void FillPlane15(PixelPlane& plane, uint16_t value) { FillPlane(plane, SampleDepth<uint16_t>::To8(value)); }

void FillPlaneRect(PixelPlane& plane, const VRect& rect, uint8_t value) {
  plane.channel->FillRect(Clip(plane, rect), value);
}

void ApplyPlaneLUT(PixelPlane& plane, const std::array<uint8_t, 256>& table) {
  const auto look_up = [&table](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    MemorySuite::LookupRect(pixels, pixels, piece.Height(), piece.Width(), row_bytes, row_bytes, table.data());
    return true;
  };
  const auto map_constant = [&](const VRect& rect) {
    const std::optional<uint8_t> value = plane.channel->GetKnownValue(ToGRect(rect));
    if (value) plane.channel->FillRect(ToGRect(rect), table[*value]);
    return value.has_value();
  };

  const VRect bounds = IntersectRect(GetPlaneBounds(plane), ToVRect(plane.channel->GetBounds()));
  if (!map_constant(bounds)) {
    TileIterator chunks(bounds, &plane, false);
    for (VRect chunk; chunks.Next(chunk);) {
      if (!map_constant(chunk)) plane.channel->ProcessTiles(ToGRect(chunk), look_up);
    }
  }
  if (plane.mode == PixelPlane::Mode::kConstant)
    plane.constant_value = Sample8To16(table[Sample16To8(plane.constant_value)]);
}

void CopyPlane(PixelPlane& destination, const PixelPlane& source) {
  CopyPlaneRect(destination, source, GetPlaneBounds(destination));
}

void CopyPlaneRect(PixelPlane& destination, const PixelPlane& source, const VRect& rect) {
  const GRect common = Clip(destination, rect).Intersection(Clip(source, rect));
  if (destination.channel != source.channel)
    CopyInPlace(*destination.channel, ChannelForReading(source, common), common);
}

void CopyTranslatedPlane(PixelPlane& destination, const CountedBlockRef& source, VPoint offset, const VRect& rect) {
  if (source) CopyPlaneRect(destination, *MakeTranslatedPlane(source, offset), rect);
}

void CopyPlaneRectUnclipped(PixelPlane& destination, const PixelPlane& source, const VRect& rect) {
  CopyPlaneIntoChannel(*destination.channel, source, rect);
}

void CopyPlaneIntoChannel(Channel& channel, const PixelPlane& source, const VRect& rect) {
  CopyInPlace(channel, *source.channel, ToGRect(rect));
}
