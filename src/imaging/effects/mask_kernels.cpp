/*
 * Works sample by sample on planes of 16-bit mask levels, mostly to bring them down to bytes by
 * keeping the high byte. The satin functions compare two planes, or two shifted views of one,
 * while the conversions fill a channel that is materialized before its base address is taken.
 */
#include "imaging/effects/mask_kernels.h"

#include <algorithm>
#include <cstdlib>

#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/shared_tables.h"

namespace {

PlaneRows<uint8_t> OpenForWriting(Tamarind::ChannelBuffer& channel) {
  channel.Materialize();
  return {channel.GetBase(), channel.GetRowBytes()};
}

}  // namespace

void SatinDifference(PlaneRows<const uint16_t> a, PlaneRows<const uint16_t> b, PlaneRows<uint8_t> result, int32_t rows,
                     int32_t columns, bool invert) {
  const auto compare = [invert](uint16_t first, uint16_t second, uint8_t& level) {
    const int difference = std::abs(first - second);
    level = static_cast<uint8_t>((invert ? kFullMask16 - difference : difference) >> 8);
  };
  ForSamples(rows, columns, compare, a, b, result);
}

void SatinOffsetDifference(PlaneRows<const uint16_t> mask, PlaneRows<uint8_t> result, int32_t rows, int32_t columns,
                           GPoint offset, bool invert) {
  const auto moved = [&](GPoint by) {
    // abs(v) + v is 2v for a positive v and otherwise 0, so both views start inside the mask. An
    // offset of (3, -2) starts one at column 6, row 0 and the other at column 0, row 4, either
    // side of the centred start (3, 2).
    return PlaneRows{mask.Row(std::abs(by.y) + by.y) + std::abs(by.x) + by.x, mask.row_bytes};
  };
  SatinDifference(moved(offset), moved(offset * -1), result, rows, columns, invert);
}

void AddMaskNoise(EffectBuffer<uint16_t>& mask, int32_t amount) {
  const GRect bounds = mask.GetBounds();
  for (int32_t y = bounds.top; y < bounds.bottom; ++y) {
    uint16_t* level = &mask[{bounds.left, y}];
    for (int32_t x = bounds.left; x < bounds.right; ++x, ++level) {
      // Empty samples stay empty, so no specks appear outside the shape.
      if (*level == 0) continue;
      // Read as a signed byte, the noise runs from -128 to 127; an amount of 512 thus moves a
      // level by -256 to 254 before clamping. The product is 64 bits wide, so a large amount can't
      // overflow it.
      const int64_t noise = static_cast<int8_t>(NoiseAt(uint32_t(x), uint32_t(y)));
      *level = static_cast<uint16_t>(std::clamp<int64_t>(*level + ((noise * amount) >> 8), 0, kFullMask16));
    }
  }
}

void CopyHighBytes(PlaneRows<const uint16_t> source, PlaneRows<uint8_t> destination, int32_t rows, int32_t columns) {
  ForSamples(
      rows, columns, [](uint16_t level, uint8_t& byte) { byte = static_cast<uint8_t>(level >> 8); }, source,
      destination);
}

void ConvertEffectToChannel(PlaneRows<const uint16_t> effect, Tamarind::ChannelBuffer& channel) {
  CopyHighBytes(effect, OpenForWriting(channel), channel.GetBounds().Height(), channel.GetBounds().Width());
}

void ConvertEffectToChannelWithToe(uint32_t threshold, PlaneRows<const uint16_t> effect, PlaneRows<const uint16_t> mask,
                                   Tamarind::ChannelBuffer& channel) {
  // Holds kFullMask16 / threshold with 16 bits of fraction. It is used only for limits below the
  // threshold, which keeps limit * multiplier within 32 bits; a limit of half the threshold caps
  // the effect at about half of kFullMask16. With a threshold of 0 no limit is below it, so the 0
  // here goes unused.
  const uint32_t multiplier = threshold == 0 ? 0 : (uint32_t{kFullMask16} << 16) / threshold;
  const auto convert = [=](uint32_t level, uint32_t limit, uint8_t& byte) {
    if (limit < threshold) level = std::min(level, (limit * multiplier) >> 16);
    byte = static_cast<uint8_t>(level >> 8);
  };
  ForSamples(channel.GetBounds().Height(), channel.GetBounds().Width(), convert, effect, mask, OpenForWriting(channel));
}
