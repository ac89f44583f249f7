/*
 * Turns brightness limits into weights that lower a coverage mask, and stores them as the byte
 * block of a layer record. A range's four points become a table of 256 weights, which is applied
 * to the mask for each colour channel and then for grey. Storage, comparison and interpolation
 * walk the same ranges as one flat row, even entries for the layer and odd ones for what lies
 * beneath.
 */
#include "imaging/core/layers/blending/blend_ranges.h"

#include <algorithm>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/core/value_lerp.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"

using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;

namespace {

constexpr uint32_t kRangeBytes = 4;

// Channel c uses pair c + 1, as pair 0 is grey, so a tile can have four channels at most.
void Apply(const BlendRanges& ranges, BlendRange BlendRanges::Pair::*side, const ImageTile& tile, bool weigh_by_alpha,
           ChannelBuffer& coverage) {
  for (int channel = 0; channel < tile.GetChannelCount(); ++channel)
    (ranges[size_t(channel) + 1].*side).ApplyToMask(tile, channel, weigh_by_alpha, coverage);
  (ranges[0].*side).ApplyToMask(tile, -1, weigh_by_alpha, coverage);
}

}  // namespace

std::array<uint8_t, 256> BlendRange::MakeWeights() const {
  // Sorting the points first means that a swapped pair gives the same ramp.
  const auto [black, black_end] = std::minmax(black_low, black_high);
  const auto [white, white_end] = std::minmax(white_low, white_high);
  std::array<uint8_t, 256> weights;
  for (int x = 0; x < 256; ++x) {
    // Both ends of a ramp are partly or fully visible: with blacks 10 and 13, x = 9 gives 0, 10
    // gives 63, 12 gives 191 and 13 gives 255.
    const int rise = x < black ? 0 : x < black_end ? (x - black + 1) * 255 / (black_end - black + 1) : 255;
    const int fall = x <= white ? 255 : x <= white_end ? (white_end + 1 - x) * 255 / (white_end + 1 - white) : 0;
    // Whites below the blacks leave out the middle instead of the ends.
    weights[size_t(x)] = uint8_t(white_end >= black ? std::min(rise, fall) : std::max(rise, fall));
  }
  return weights;
}

void BlendRange::ApplyToMask(const ImageTile& tile, int channel, bool weigh_by_alpha, ChannelBuffer& coverage) const {
  // The default range weighs every brightness 255, so it can be skipped before the mask is
  // materialized.
  if (*this == BlendRange{}) return;
  coverage.Materialize();
  if (channel < 0)
    tile.ApplyLuminosityMask(coverage, MakeWeights().data(), weigh_by_alpha && tile.GetMask());
  else
    tile.ModulateMaskByChannel(coverage, channel, MakeWeights().data(), weigh_by_alpha);
}

void BlendRange::Write(SWriteStream& stream) const {
  stream.WriteBytes(std::array{black_low, black_high, white_low, white_high});
}

void BlendRange::Read(SReadStream& stream) {
  uint8_t points[kRangeBytes];
  stream.ReadBytes(points);
  *this = {points[0], points[1], points[2], points[3]};
}

bool BlendRanges::LimitsByLayer() const {
  return std::ranges::any_of(pairs_, [](const Pair& pair) { return pair.layer != BlendRange{}; });
}

bool BlendRanges::LimitsByUnderlying() const {
  return std::ranges::any_of(pairs_, [](const Pair& pair) { return pair.underlying != BlendRange{}; });
}

bool BlendRanges::IsDefault(bool with_gray, size_t entry_count) const {
  // Grey, when counted, is checked whatever `entry_count` is. A count of 6 covers entries 2 to 7,
  // the first three channels.
  for (size_t i = with_gray ? 0 : 2; i < kEntryCount && (i < 2 || i - 2 < entry_count); ++i)
    if (Entry(i) != BlendRange{}) return false;
  return true;
}

BlendRanges BlendRanges::Interpolate(const BlendRanges& from, const BlendRanges& to, double t) {
  BlendRanges between;
  for (size_t i = 0; i < kEntryCount; ++i)
    for (const auto point :
         {&BlendRange::black_low, &BlendRange::black_high, &BlendRange::white_low, &BlendRange::white_high})
      between.Entry(i).*point = ByteLerp(from.Entry(i).*point, to.Entry(i).*point, t);
  return between;
}

void BlendRanges::ApplyLayerRanges(const ImageTile& layer, ChannelBuffer& coverage) const {
  Apply(*this, &Pair::layer, layer, false, coverage);
}

void BlendRanges::ApplyUnderlyingRanges(const ImageTile& underlying, ChannelBuffer& coverage) const {
  Apply(*this, &Pair::underlying, underlying, true, coverage);
}

void BlendRanges::Write(SWriteStream& stream) const {
  stream.WriteCount(kEntryCount * kRangeBytes);
  for (size_t i = 0; i < kEntryCount; ++i) Entry(i).Write(stream);
}

void BlendRanges::Read(SReadStream& stream) {
  uint32_t left = stream.ReadCount();
  // Ten bytes fill two ranges and leave two bytes to skip, so the stream ends up behind the block
  // whatever its length.
  for (size_t i = 0; i < kEntryCount && left >= kRangeBytes; ++i, left -= kRangeBytes) Entry(i).Read(stream);
  stream.Skip(left);
}
