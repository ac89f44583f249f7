/*
 * Joins one mask into another, inverts a mask, turns its bright parts into a region and takes the
 * transparency of a composite as a mask. CombineChannels picks the area and the pixel loop for a
 * mode, and JoinChannels runs that loop tile by tile over the destination. Where both sides are
 * known to hold one value, the loop runs on a single pixel and the piece is filled with the
 * result. A loop handed to JoinChannels must therefore treat pixels alike, wherever they lie.
 */
#include "imaging/effects/combine_channels.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "foundation/memory/scratch_memory.h"
#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/regions/gregion_builder.h"
#include "imaging/core/image/image.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"

using Tamarind::Channel;

namespace {

// The pixels come packed without gaps, so the rectangle calls are told of 1 row of `count` pixels.
void CombinePixels(const uint8_t* source, uint8_t* destination, int32_t count, ChannelCombineMode mode) {
  switch (mode) {
    case ChannelCombineMode::kReplace:
      return MemorySuite::Move(source, destination, size_t(count));
    case ChannelCombineMode::kAdd:
      return BlendSuite::AddScaled8(source, destination, 1, count, count, count);
    case ChannelCombineMode::kSubtract:
      return BlendSuite::SubtractScaled8(source, destination, 1, count, count, count);
    case ChannelCombineMode::kIntersect:
      return BlendSuite::Min8(source, destination, 1, count, count, count);
  }
}

// The one value of a piece if that is cheap to know; there is nothing, 0, outside a channel.
std::optional<uint8_t> FindKnownValue(const Channel& channel, const GRect& piece) {
  if (!channel.GetBounds().Overlaps(piece)) return uint8_t{0};
  // A piece that lies partly outside mixes the channel's pixels with the 0 around them, so it has
  // no single value to offer and must be read.
  return channel.GetBounds().Contains(piece) ? channel.GetKnownValue(piece) : std::nullopt;
}

}  // namespace

void CombineChannels(const Channel& source, Channel& destination, ChannelCombineMode mode) {
  GRect area = destination.GetBounds();
  // With a source over columns 20 to 60 and a destination over 0 to 100, kAdd touches 20 to 60,
  // while kIntersect must also reach column 80, where the minimum with 0 clears the pixel.
  if (mode != ChannelCombineMode::kIntersect) area.IntersectWith(source.GetBounds());
  JoinChannels(source, destination, area,
               [mode](const uint8_t* from, uint8_t* to, int32_t count) { CombinePixels(from, to, count, mode); });
}

void JoinChannels(const Channel& source, Channel& destination, const GRect& rect, const ChannelJoinLoop& loop) {
  const GRect area = rect.Intersection(destination.GetBounds());
  if (area.IsEmpty()) return;

  constexpr int32_t kSize = Channel::kTileSize;
  // A piece is no larger than a tile, so one buffer has room for the source's pixels in its first
  // half and the destination's in its second.
  StScratchBuffer buffer(2 * kSize * kSize);
  uint8_t* const from = buffer.data();
  uint8_t* const to = from + kSize * kSize;
  // Goes along the destination's own tiles, so that two tiles of one value give another one.
  for (GRectTileIterator tile(destination.GetTileAlignedRect(area), kSize, kSize); tile.More(); tile.Next()) {
    const GRect piece = (*tile).Intersection(area);
    if (piece.IsEmpty()) continue;
    const auto source_value = FindKnownValue(source, piece);
    const auto destination_value = FindKnownValue(destination, piece);
    if (source_value && destination_value) {
      uint8_t value = *destination_value;
      loop(&*source_value, &value, 1);
      destination.FillRect(piece, value);
      continue;
    }
    // The source may end within the piece and needs a value for the rest; the destination holds
    // the whole piece, as `area` was cut to its bounds. Rows are packed at the piece's width, so
    // that the loop can run through them in one go.
    source.ReadPixels(piece, from, piece.Width(), 1, Tamarind::EdgeMode::kDefault, 0);
    destination.ReadPixels(piece, to, piece.Width());
    loop(from, to, static_cast<int32_t>(piece.Area()));
    destination.WritePixels(piece, to, piece.Width());
  }
}

void InvertChannel(Channel& channel) {
  if (const std::optional<uint8_t> value = channel.GetKnownValue(channel.GetBounds())) {
    channel = Channel(channel.GetBounds(), uint8_t(255 - *value));  // goes on taking no memory
    return;
  }
  channel.ProcessTiles(channel.GetBounds(), [](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    MemorySuite::InvertRect(pixels, pixels, piece.Height(), piece.Width(), row_bytes, row_bytes);
    return true;
  });
}

GRegion MakeRegionAboveLevel(const Channel& channel, const GRect& rect, uint8_t level) {
  const GRect area = rect.Intersection(channel.GetBounds());
  if (area.IsEmpty()) return {};
  GRegionBuilder builder;
  std::vector<uint8_t> row(static_cast<size_t>(area.Width()));
  const auto is_above = [level](uint8_t pixel) { return pixel > level; };
  const auto get_x = [&](auto pixel) { return area.left + static_cast<int32_t>(pixel - row.begin()); };
  for (int32_t y = area.top; y < area.bottom; ++y) {
    channel.ReadPixels({area.left, y, area.right, y + 1}, row.data(), area.Width());
    for (auto start = std::ranges::find_if(row, is_above); start != row.end();) {
      const auto end = std::find_if_not(start, row.end(), is_above);
      // With left 10, level 127 and the pixels 0, 200, 200, 0, the run goes from 11 to 13: its end
      // is the first column past it.
      builder.AddRun(get_x(start), get_x(end));
      start = std::find_if(end, row.end(), is_above);
    }
    builder.EndRows(y, y + 1);
  }
  return builder.Finish();
}

Channel MakeCompositeTransparencyChannel(CImage& image) {
  const Tamarind::ImageTileArray composite = image.GetComposite();
  return composite.HasAlpha() ? composite.GetChannel(Tamarind::kAlphaChannel) : Channel(composite.GetBounds(), 255);
}
