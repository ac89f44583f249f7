// The planes that transforms and filters work on: a channel, or a rectangle of one, shared between the steps of an
// operation. Whoever holds a plane sees what others write into it.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>

#include "foundation/regions/gregion.h"
#include "imaging/geometry/vrect.h"
#include "imaging/pixels/tiles/channel.h"

// Long operations cut a plane into chunks, from its top-left corner.
inline constexpr int32_t kChunkSize = 384;
inline constexpr int32_t kChunkArea = kChunkSize * kChunkSize;

struct PixelPlane {
  enum class Mode {
    kPlain,     // the bounds are the channel's
    kConstant,  // made from one value
    kView,      // another plane's channel, within bounds of its own
  };

  std::shared_ptr<Tamarind::Channel> channel;
  Mode mode = Mode::kPlain;
  VRect bounds{};               // unless it is plain; ask `GetPlaneBounds`
  uint16_t constant_value = 0;  // of 32768
  uint8_t background = 0;       // what is no content, unless a call names another value
  int32_t chunk_width = kChunkSize;
  int32_t chunk_height = kChunkSize;
  GRegion region{};  // for the filters' own notes
};

using CountedBlockRef = std::shared_ptr<PixelPlane>;

// --- Making planes; no source gives no plane

CountedBlockRef MakePlaneOnChannel(Tamarind::Channel* channel);  // writes into the channel, which must outlive it
CountedBlockRef MakePlaneSharingChannel(const Tamarind::Channel& channel);  // leaves the channel as it is
CountedBlockRef MakeZeroPlane(const VRect& bounds);
CountedBlockRef MakeZeroPlaneOf(const CountedBlockRef& like);
CountedBlockRef MakeConstantPlane(uint8_t value, const VRect& bounds);
CountedBlockRef MakeConstantPlaneLike(uint8_t value, const CountedBlockRef& like);
// Writes into the source, and keeps its pixels alive. Where the bounds reach beyond its channel they read as 0.
CountedBlockRef MakeViewPlane(const CountedBlockRef& source, const VRect& bounds);
CountedBlockRef MakeTranslatedPlane(const CountedBlockRef& source, VPoint offset);  // a copy

// --- Reading; what lies beyond a view's bounds is outside

VRect GetPlaneBounds(const PixelPlane& plane);
inline VPoint GetPlaneOrigin(const PixelPlane& plane) { return GetPlaneBounds(plane).TopLeft(); }
Tamarind::Channel PlaneToChannel(const PixelPlane& plane);

// These read as `Channel::ReadPixels` does.
std::optional<uint8_t> ReadPlanePixels(const PixelPlane& plane, const VRect& rect, uint8_t* destination,
                                       ptrdiff_t row_bytes, ptrdiff_t column_bytes = 1,
                                       Tamarind::EdgeMode edge = Tamarind::EdgeMode::kDefault, uint8_t outside = 0);
void ReadPlane(const PixelPlane& plane, Tamarind::ChannelBuffer& buffer,
               Tamarind::EdgeMode edge = Tamarind::EdgeMode::kDefault, uint8_t outside = 0);
uint8_t GetPlanePixel(const PixelPlane& plane, VPoint point);  // 0 outside

// The one value of the plane's pixels in the rectangle, if they have one.
std::optional<uint8_t> FindPlaneConstant(const PixelPlane& plane, const VRect& rect);
inline bool IsPlaneConstantValue(const PixelPlane& plane, const VRect& rect, uint8_t value) {
  return FindPlaneConstant(plane, rect) == value;
}
inline bool IsPlaneAllZero(const PixelPlane& plane, const VRect& rect) { return IsPlaneConstantValue(plane, rect, 0); }
inline bool IsPlaneAll255(const PixelPlane& plane, const VRect& rect) { return IsPlaneConstantValue(plane, rect, 255); }

// The bounds of the pixels that differ from the background; the zero rectangle when there are none.
VRect GetPlaneContentBounds(const PixelPlane& plane);
VRect GetPlaneContentBoundsIn(const PixelPlane& plane, const VRect& rect, std::optional<uint8_t> background = {});
VRect GetContentBoundsInChunks(const PixelPlane& plane, const VRect& rect, std::optional<uint8_t> background = {});
VRect ChunkRectAt(const PixelPlane& plane, VPoint point);

// --- Writing; what lies outside is ignored

void WritePlanePixels(PixelPlane& plane, const VRect& rect, const uint8_t* source, ptrdiff_t row_bytes,
                      ptrdiff_t column_bytes = 1);
void WritePlane(PixelPlane& plane, Tamarind::ChannelBuffer& buffer);

void FillPlane(PixelPlane& plane, uint8_t value);
void FillPlane15(PixelPlane& plane, uint16_t value);
void FillPlaneRect(PixelPlane& plane, const VRect& rect, uint8_t value);
void ApplyPlaneLUT(PixelPlane& plane, const std::array<uint8_t, 256>& table);

// These copy to the same places, where both planes have pixels.
void CopyPlane(PixelPlane& destination, const PixelPlane& source);
void CopyPlaneRect(PixelPlane& destination, const PixelPlane& source, const VRect& rect);
void CopyTranslatedPlane(PixelPlane& destination, const CountedBlockRef& source, VPoint offset, const VRect& rect);
// The same between the channels, whatever views show of them.
void CopyPlaneRectUnclipped(PixelPlane& destination, const PixelPlane& source, const VRect& rect);
void CopyPlaneIntoChannel(Tamarind::Channel& channel, const PixelPlane& source, const VRect& rect);

// --- The region

inline bool PlaneRegionContains(const PixelPlane& plane, const VRect& rect) {
  return plane.region.Contains(ToGRect(rect));
}
inline void AddRectToPlaneRegion(PixelPlane& plane, const VRect& rect) { plane.region |= ToGRect(rect); }
inline void ClearPlaneRegion(PixelPlane& plane) { plane.region = {}; }
