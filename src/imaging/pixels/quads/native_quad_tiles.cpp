#include "imaging/pixels/quads/native_quad_tiles.h"

#include <algorithm>
#include <array>
#include <vector>

#include "framework/core/progress_scope.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/tile_walk.h"

using namespace Tamarind;

namespace {

constexpr ptrdiff_t kQuadRowBytes = Channel::kTileSize * ptrdiff_t{sizeof(NativeQuad)};

}  // namespace

NativeQuadTiles::NativeQuadTiles(const GRect& bounds, NativeQuad color)
    : planes_(bounds, RGBColorSpace::Instance(), Color(color), color.alpha, true) {}

bool NativeQuadTiles::SharesBodyWith(const NativeQuadTiles& other) const {
  return std::ranges::all_of(std::array{0, 1, 2, 3}, [&](int component) {
    return ExtractChannel(component).SharesBodyWith(other.ExtractChannel(component));
  });
}

NativeQuad NativeQuadTiles::GetPixel(GPoint point, EdgeMode edge, NativeQuad outside) const {
  const auto get = [&](int component, uint8_t value) { return ExtractChannel(component).GetPixel(point, edge, value); };
  return {get(2, outside.blue), get(1, outside.green), get(0, outside.red), get(kAlphaChannel, outside.alpha)};
}

void NativeQuadTiles::ReadPixels(const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes, EdgeMode edge,
                                 NativeQuad outside) const {
  planes_.ReadInterleaved(rect, pixels, row_bytes, edge, outside);
}

void NativeQuadTiles::ReadComponent(const GRect& rect, uint8_t* destination, int component, ptrdiff_t row_bytes,
                                    ptrdiff_t column_bytes, EdgeMode edge, uint8_t outside) const {
  ExtractChannel(component).ReadPixels(rect, destination, row_bytes, column_bytes, edge, outside);
}

bool NativeQuadTiles::IsTransparentIn(const GRect& rect, uint8_t threshold) const {
  return ExtractChannel(kAlphaChannel).FindBoundsAbove(rect, threshold).IsEmpty();
}

void NativeQuadTiles::SetPixel(GPoint point, NativeQuad color) {
  if (GetBounds().Contains(point)) FillRect(GRect::FromSize(1, 1).MovedBy(point), color);
}

void NativeQuadTiles::FillRect(const GRect& rect, NativeQuad color) {
  const uint8_t values[] = {color.red, color.green, color.blue, color.alpha};
  for (int component = 0; component < 4; ++component) GetPlane(component).FillRect(rect, values[component]);
}

void NativeQuadTiles::WritePixels(const GRect& rect, const NativeQuad* pixels, ptrdiff_t row_bytes) {
  planes_.WriteInterleaved(rect, pixels, row_bytes);
}

void NativeQuadTiles::WriteComponent(const GRect& rect, const uint8_t* source, int component, ptrdiff_t row_bytes,
                                     ptrdiff_t column_bytes) {
  GetPlane(component).WritePixels(rect, source, row_bytes, column_bytes);
}

void NativeQuadTiles::SetComponentFromChannel(const Channel& channel, int component) {
  Channel fitted = channel;
  fitted.SetBounds(GetBounds());
  GetPlane(component) = fitted;
}

void NativeQuadTiles::CopyFrom(const NativeQuadTiles& source, const GRect& source_rect, GPoint destination,
                               LProgressScope* progress) {
  for (int component = 0; component < 4; ++component) {
    GetPlane(component).CopyFrom(source.ExtractChannel(component), source_rect, destination);
    if (progress) progress->SetProgress((component + 1) / 4.0);
  }
}

void NativeQuadTiles::WriteIndexedChannel(const Channel& indexes, std::span<const NativeQuad> palette,
                                          const GRect& source_rect, GPoint destination, LProgressScope* progress) {
  std::array<NativeQuad, 256> colors;
  colors.fill({.alpha = 255});
  std::ranges::copy(palette.first(std::min(palette.size(), colors.size())), colors.begin());

  std::vector<NativeQuad> quads(kTileBytes);
  const auto look_up = [&](const GRect& piece, const uint8_t* row, ptrdiff_t row_bytes) {
    for (int32_t y = 0; y < piece.Height(); ++y, row += row_bytes) {
      std::transform(row, row + piece.Width(), quads.begin() + y * Channel::kTileSize,
                     [&](uint8_t index) { return colors[index]; });
    }
    WritePixels(piece.MovedBy(destination - source_rect.Origin()), quads.data(), kQuadRowBytes);
    return true;
  };
  Channel(indexes).VisitTiles(source_rect, look_up, progress);  // a copy: the indexes may be one of our own planes
}

void NativeQuadTiles::WriteGrayChannel(const Channel& gray, const GRect& source_rect, GPoint destination,
                                       LProgressScope* progress) {
  std::array<NativeQuad, 256> ramp;
  for (size_t level = 0; level < ramp.size(); ++level)
    ramp[level] = {uint8_t(level), uint8_t(level), uint8_t(level), 255};
  WriteIndexedChannel(gray, ramp, source_rect, destination, progress);
}

void NativeQuadTiles::VisitTiles(const GRect& rect, const CNQConstTileProcessor& processor,
                                 LProgressScope* progress) const {
  planes_.ProcessNativeQuadTiles(rect, processor, progress);
}

void NativeQuadTiles::ProcessTiles(const GRect& rect, const CNQTileProcessor& processor, LProgressScope* progress) {
  std::vector<NativeQuad> quads(kTileBytes);
  const auto process = [&](ImageTile& tile) {
    tile.CopyNativeQuadTo(quads.data(), kQuadRowBytes);
    const bool goes_on = processor(tile.GetBounds(), quads.data(), kQuadRowBytes);
    tile.CopyNativeQuadFrom(quads.data(), kQuadRowBytes);
    return goes_on;
  };
  planes_.ProcessTiles(rect, process, progress);
}
