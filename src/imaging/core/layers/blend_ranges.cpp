/*
 * Turns brightness limits into coverage and stores them. For each range that differs from the
 * default, MakeWeights builds a table with one weight per brightness, and Apply lowers the
 * coverage by it, first for the colour channels and then for grey. Write and Read share a fixed
 * order: grey first, and in each pair the layer's range before the underlying one.
 */
#include "imaging/core/layers/blend_ranges.h"

#include <algorithm>

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/core/pixels/channel_buffer.h"
#include "imaging/core/pixels/color_space.h"
#include "imaging/core/pixels/image_tile.h"
#include "imaging/suites/blend/blend_suite.h"

using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;

namespace {

constexpr uint32_t kRangeBytes = 4;
// 5 pairs of 2 ranges with 4 bytes each make 40 bytes.
constexpr int32_t kStoredLength = int32_t(BlendRanges::kPairCount * 2 * kRangeBytes);

// The member pointer selects which half of each pair is used, so both sides share this code.
void Apply(const BlendRanges& ranges, BlendRange BlendRanges::Pair::*side, const ImageTile& tile, bool weigh_by_mask,
           ChannelBuffer& coverage) {
  coverage.Materialize();
  const uint8_t* mask = weigh_by_mask ? tile.GetMask() : nullptr;
  for (int channel = 0; channel < tile.GetChannelCount(); ++channel) {
    // Pair 0 is grey, hence the shift by one; the tile may have at most four channels. A default
    // range would weigh everything with 255 and is skipped.
    const BlendRange& range = ranges[size_t(channel) + 1].*side;
    if (range != BlendRange{})
      BlendSuite::BlendRangeWeightMasked8(tile.GetPlane(channel), coverage.GetBase(), mask, tile.GetHeight(),
                                          tile.GetWidth(), tile.GetRowBytes(), coverage.GetRowBytes(),
                                          tile.GetRowBytes(), range.MakeWeights().data());
  }
  const BlendRange& gray = ranges[0].*side;
  if (gray != BlendRange{})
    tile.GetColorSpace()->ApplyGrayBlendRange(tile, coverage, gray.MakeWeights().data(), mask != nullptr);
}

}  // namespace

std::array<uint8_t, 256> BlendRange::MakeWeights() const {
  // Sorted, so the two points of a pair may come in either order.
  const auto [black, black_end] = std::minmax(black_low, black_high);
  const auto [white, white_end] = std::minmax(white_low, white_high);
  std::array<uint8_t, 256> weights;
  for (int x = 0; x < 256; ++x) {
    // With black points 50 and 100, brightness 49 gives 0, 50 gives 5, 99 gives 250 and 100 gives
    // 255. Equal points make a hard step and don't reach the division.
    const int rise = x < black ? 0 : x < black_end ? (x - black + 1) * 255 / (black_end - black + 1) : 255;
    const int fall = x <= white ? 255 : x <= white_end ? (white_end + 1 - x) * 255 / (white_end + 1 - white) : 0;
    // Whites below the blacks leave out the middle instead of the ends.
    weights[size_t(x)] = uint8_t(white_end >= black ? std::min(rise, fall) : std::max(rise, fall));
  }
  return weights;
}

bool BlendRanges::LimitsByLayer() const {
  return std::ranges::any_of(pairs_, [](const Pair& pair) { return pair.layer != BlendRange{}; });
}

bool BlendRanges::LimitsByUnderlying() const {
  return std::ranges::any_of(pairs_, [](const Pair& pair) { return pair.underlying != BlendRange{}; });
}

void BlendRanges::ApplyLayerRanges(const ImageTile& layer, ChannelBuffer& coverage) const {
  if (LimitsByLayer()) Apply(*this, &Pair::layer, layer, false, coverage);
}

void BlendRanges::ApplyUnderlyingRanges(const ImageTile& underlying, ChannelBuffer& coverage) const {
  if (LimitsByUnderlying()) Apply(*this, &Pair::underlying, underlying, true, coverage);
}

void BlendRanges::Write(SWriteStream& stream) const {
  stream.WriteLong(kStoredLength);
  for (const Pair& pair : pairs_)
    for (const BlendRange& range : {pair.layer, pair.underlying})
      for (uint8_t point : {range.black_low, range.black_high, range.white_low, range.white_high})
        stream.WriteByte(point);
}

void BlendRanges::Read(SReadStream& stream) {
  uint32_t left = stream.ReadCount();
  for (Pair& pair : pairs_) {
    for (BlendRange* range : {&pair.layer, &pair.underlying}) {
      // This leaves only the inner loop, but too few bytes remain for the later pairs as well.
      if (left < kRangeBytes) break;
      uint8_t points[kRangeBytes];
      stream.ReadBytes(points);
      *range = {points[0], points[1], points[2], points[3]};
      left -= kRangeBytes;
    }
  }
  // Moves past what wasn't used: a length of 10 fills two ranges and skips 2 bytes, and one of 42
  // fills all ten and skips 2.
  stream.Skip(left);
}
