/*
 * Selects pixels by colour, writing to each how far it belongs. Setters store ranges or table
 * pointers in one shared record, and the loops read it for each pixel and keep the least result of
 * all their tests, so one failed test rules a pixel out. Ranges are stored in the depth of their
 * setter, so setter and loop must match in depth and in the number of ranges. The curve, channel
 * distance, matte and ramp loops get everything from their arguments and don't touch the record.
 */
#include "imaging/suites/selection/selection_ranges.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "imaging/suites/selection/selection_walks.h"

namespace SelectionSuite {
namespace {

// Values from `low` to `high` belong fully; from there it falls to nothing at `lowest` and `highest`.
struct Range {
  // The fields rise in this order. They are signed because channel differences can be negative,
  // and a range around a dark seed can start below zero. Left at zero, a range contains nothing.
  int32_t lowest = 0;
  int32_t low = 0;
  int32_t centre = 0;
  int32_t high = 0;
  int32_t highest = 0;

  template <class Sample>
  Sample Membership(int32_t x) const {
    using Depth = SampleDepth<Sample>;
    // The ends themselves are outside, and testing them first keeps the divisors below from being
    // zero: anything left under `low` lies strictly between `lowest` and `low`.
    if (x <= lowest || x >= highest) return 0;
    // For `lowest` 10 and `low` 20, a value of 15 belongs by 5 / 10.
    if (x < low) return Depth::Divide(static_cast<Sample>(x - lowest), static_cast<Sample>(low - lowest));
    if (x > high) return Depth::Divide(static_cast<Sample>(highest - x), static_cast<Sample>(highest - high));
    return Depth::kFull;
  }

  // Ends the range at `x`, if it reached further; tolerance and feather keep their proportion.
  void EndAt(int32_t x, int32_t tolerance, int32_t feather) {
    const int32_t distance = std::abs(x - centre);
    // A value at the centre would leave no range at all, so it is ignored. The second test also
    // returns when tolerance and feather are both zero, before the division.
    if (distance == 0 || distance >= tolerance + feather) return;
    // With centre 100, tolerance 20 and feather 10, ending at 115 gives a distance of 15 and a
    // full part of 15 / 30 * 20 = 10. `high` becomes 110 and `highest` 115, while the lower side
    // stays as it was.
    const auto full = static_cast<int32_t>(std::lround(double(distance) / (tolerance + feather) * tolerance));
    (x > centre ? high : low) = x > centre ? centre + full : centre - full;
    (x > centre ? highest : lowest) = x;
  }
};

// What the loops test against. Ranges are held by value, but tables only by pointer, so the caller
// must keep those alive while they are in use.
struct Criteria {
  std::array<Range, 6> ranges;  // the channels, then their differences
  // The range of the optional extra plane, tested beside the colour.
  Range fourth;
  const ColorLookupTables* colors = nullptr;
  ChannelTables<const LookupTable> channels;
};

// Shared by all loops in the process and changed without locking, so no setter may run during a
// loop. Setting one range leaves the other five from an earlier call, which is why a loop must not
// test more than its setter set.
constinit Criteria chosen;

// What `kRanges` ranges test of a pixel: one channel, three, or three and their differences.
template <size_t kRanges, class Sample, size_t kPlanes>
std::array<int32_t, kRanges> TestedValues(const std::array<Sample, kPlanes>& pixel) {
  constexpr size_t kChannels = std::min<size_t>(kRanges, 3);
  const auto channels = ChannelsOf<kChannels>(pixel);
  std::array<int32_t, kRanges> values;
  // Ranges 3, 4 and 5 test c0 - c1, c1 - c2 and c2 - c0, the index of the second channel wrapping
  // round to 0.
  for (size_t r = 0; r < kRanges; ++r) values[r] = r < 3 ? channels[r] : channels[r - 3] - channels[(r - 2) % 3];
  return values;
}

template <class Sample, size_t kRanges, size_t kPlanes>
void SetRanges(const std::array<uint8_t, kPlanes>& seed, uint8_t fourth, int32_t tolerance, int32_t feather,
               const std::array<uint8_t, kPlanes>& sample, int32_t sample_count) {
  using Depth = SampleDepth<Sample>;
  // Colours are raised to the sample's depth before their differences are taken, as `ApplyRanges`
  // does with samples of that depth.
  const auto values_of = [](const std::array<uint8_t, kPlanes>& color) {
    std::array<Sample, kPlanes> pixel;
    std::ranges::transform(color, pixel.begin(), Depth::From8);
    return TestedValues<kRanges>(pixel);
  };
  // Tolerance and feather arrive on the 8-bit scale and are limited to it before being raised.
  tolerance = Depth::From8(Clamp8(tolerance));
  feather = Depth::From8(Clamp8(feather));

  const auto centres = values_of(seed);
  // The ends of a range are outside it, so the reach is at least 1 beyond the tolerance. Without
  // that, a tolerance and feather of 0 would leave out even the seed.
  const int32_t reach = tolerance + std::max(feather, 1);
  for (size_t r = 0; r < kRanges; ++r) {
    const int32_t c = centres[r];
    chosen.ranges[r] = {c - reach, c - tolerance, c, c + tolerance, c + reach};
  }
  // The full part goes from just above 0 to twice the given value plus the tolerance. In 8 bits,
  // 100 with tolerance 20 and feather 10 keeps 1 to 220 whole and falls to nothing at 230. A
  // sample of 0 never belongs.
  const int32_t most = Depth::Clamp(2 * Depth::From8(fourth));
  chosen.fourth = {0, 0, most, most + tolerance, most + tolerance + feather};

  if (sample_count < 1) return;
  const auto sampled = values_of(sample);
  // Of all the ranges, only the one where the sampled colour lies farthest from the seed is cut,
  // which shuts that colour out at the least loss to the others. The first wins a tie.
  size_t farthest = 0;
  for (size_t r = 1; r < kRanges; ++r) {
    if (std::abs(sampled[r] - centres[r]) > std::abs(sampled[farthest] - centres[farthest])) farthest = r;
  }
  // Gets the feather without the minimum of 1, as `EndAt` needs only the proportion.
  chosen.ranges[farthest].EndAt(sampled[farthest], tolerance, feather);
}

// Gives each pixel the least of its memberships, beginning with that of the extra plane. The extra
// plane shares the row bytes of the others.
template <class Sample, size_t kRanges, size_t kPlanes>
void ApplyRanges(const std::array<const Sample*, kPlanes>& planes, const Sample* fourth, Sample* destination,
                 int32_t rows, int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  ForPixels(planes, rows, columns, source_row_bytes, [&](const auto& pixel, ptrdiff_t row, ptrdiff_t i) {
    // Without an extra plane, every pixel is tested as if its sample there were full.
    Sample least = chosen.fourth.Membership<Sample>(fourth != nullptr ? PlaneRows{fourth, source_row_bytes}.Row(row)[i]
                                                                      : SampleDepth<Sample>::kFull);
    const auto values = TestedValues<kRanges>(pixel);
    for (size_t r = 0; r < kRanges; ++r) least = std::min(least, chosen.ranges[r].Membership<Sample>(values[r]));
    PlaneRows{destination, destination_row_bytes}.Row(row)[i] = least;
  });
}

// Writes one result for each pixel. `Result` is separate from `Sample`, so 16-bit planes can give
// an 8-bit mask.
template <class Sample, size_t kPlanes, class Result, class Map>
void MapPixels(const std::array<const Sample*, kPlanes>& planes, PlaneRows<Result> destination, int32_t rows,
               int32_t columns, ptrdiff_t source_row_bytes, const Map& map) {
  ForPixels(planes, rows, columns, source_row_bytes,
            [&](const auto& pixel, ptrdiff_t row, ptrdiff_t i) { destination.Row(row)[i] = map(pixel); });
}

template <class Sample, size_t kChannels, size_t kPlanes = kChannels>
void LookUpColors(const std::array<const Sample*, kPlanes>& planes, uint8_t* destination, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  // Without tables the destination keeps what it had; it is not cleared.
  if (chosen.colors == nullptr) return;
  const ColorLookupTables& tables = *chosen.colors;
  MapPixels(planes, PlaneRows{destination, destination_row_bytes}, rows, columns, source_row_bytes, [&](auto pixel) {
    uint8_t least = 255;
    // Uses the tables and bins that `CountColors` counts into, so an entry made from a histogram
    // bin applies to the same pixels.
    ForColorBins(ChannelsOf<kChannels>(pixel), [&](size_t t, int bin) { least = std::min(least, tables[t][bin]); });
    return least;
  });
}

template <class Sample>
void MinWithTable(const Sample* source, uint8_t* destination, int16_t channel, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  const LookupTable* table = chosen.channels.Find(channel);
  if (table == nullptr) return;
  // Can only lower the destination, so calls for several channels one after another leave the
  // least of them all. The caller has to fill the plane first, with 255 to begin with no limit.
  const auto lower = [table](Sample s, uint8_t& d) { d = std::min(d, (*table)[SampleDepth<Sample>::To8(s)]); };
  ForSamples(rows, columns, lower, PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes});
}

// The curves come from the caller instead of the shared record, and they give results in the
// sample's own depth.
template <class Sample>
void LookupMin3Planes(const std::array<const Sample*, 3>& planes, Sample* destination,
                      const std::array<const Sample*, 3>& curves, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  MapPixels(planes, PlaneRows{destination, destination_row_bytes}, rows, columns, source_row_bytes, [&](auto pixel) {
    return std::min({ReadCurve(curves[0], pixel[0]), ReadCurve(curves[1], pixel[1]), ReadCurve(curves[2], pixel[2])});
  });
}

// The distance counts for more in dark colours, which can't have much of it.
template <class Sample, bool kExcess>
void ChannelDistance(const std::array<const Sample*, 3>& planes, Sample* destination, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  using Depth = SampleDepth<Sample>;
  MapPixels(planes, PlaneRows{destination, destination_row_bytes}, rows, columns, source_row_bytes, [](auto pixel) {
    const auto [low, high] = std::minmax(pixel[1], pixel[2]);
    // Excess is how far the first channel lies above both others, deficit how far below both. A
    // negative distance becomes 0.
    const Sample distance = Depth::Clamp(kExcess ? pixel[0] - high : low - pixel[0]);
    // In 8 bits, (100, 40, 20) has an excess of 60. The brightest channel is 155 short of full,
    // which adds 155 * 60 / 255, about 36, for 96. The distance is never above the brightest
    // channel, so the sum stays within the sample.
    return static_cast<Sample>(distance + Depth::Mul(Depth::kFull - std::max(pixel[0], high), distance));
  });
}

// Works in place, one plane at a time, each with its own matte value.
template <class Sample, size_t kPlanes>
void RemoveMatte(const std::array<Sample*, kPlanes>& planes, const Sample* alpha,
                 const std::array<Sample, kPlanes>& matte, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                 ptrdiff_t alpha_row_bytes) {
  for (size_t p = 0; p < kPlanes; ++p) {
    const auto remove = [matte = matte[p]](Sample& c, Sample a) {
      // At full alpha the matte doesn't show, and at 0 no colour is left to recover, so both are
      // kept as they are.
      if (a != 0 && a < SampleDepth<Sample>::kFull) c = Unmatte(c, a, matte);
    };
    ForSamples(rows, columns, remove, PlaneRows{planes[p], row_bytes}, PlaneRows{alpha, alpha_row_bytes});
  }
}

}  // namespace

// Null switches the colour lookups off.
void SetLookupTables(const ColorLookupTables* tables) { chosen.colors = tables; }
void SetRangeTable(int16_t channel, const LookupTable* table) { chosen.channels.Set(channel, table); }

// The template numbers are the ranges tested, then the planes read. The premultiplied form has
// four planes but the same six ranges, as they are taken from its three channels.
RangeSetter<1>& SetGrayRange8 = SetRanges<uint8_t, 1, 1>;
RangeSetter<3>& SetColorRangeNoDiff8 = SetRanges<uint8_t, 3, 3>;
RangeSetter<3>& SetColorRange8 = SetRanges<uint8_t, 6, 3>;
RangeSetter<4>& SetColorRangePremultiplied8 = SetRanges<uint8_t, 6, 4>;
RangeLoop<uint8_t, 1>& GrayRange8 = ApplyRanges<uint8_t, 1, 1>;
RangeLoop<uint8_t, 3>& ColorRangeNoDiff8 = ApplyRanges<uint8_t, 3, 3>;
RangeLoop<uint8_t, 3>& ColorRange8 = ApplyRanges<uint8_t, 6, 3>;
RangeLoop<uint8_t, 4>& ColorRangePremultiplied8 = ApplyRanges<uint8_t, 6, 4>;
PixelLoop<uint8_t, 1>& OneChannelLookup8 = LookUpColors<uint8_t, 1>;
PixelLoop<uint8_t, 2>& TwoChannelLookupMin8 = LookUpColors<uint8_t, 2>;
PixelLoop<uint8_t, 3>& ColorLookupMin8 = LookUpColors<uint8_t, 3>;
PixelLoop<uint8_t, 2>& OneChannelLookupPremultiplied8 = LookUpColors<uint8_t, 1, 2>;
PixelLoop<uint8_t, 3>& TwoChannelLookupMinPremultiplied8 = LookUpColors<uint8_t, 2, 3>;
PixelLoop<uint8_t, 4>& ColorLookupMinPremultiplied8 = LookUpColors<uint8_t, 3, 4>;
MinWithTableLoop<uint8_t>& MinWithTable8 = MinWithTable<uint8_t>;
CurveMinLoop<uint8_t>& LookupMin3Planes8 = LookupMin3Planes<uint8_t>;
PixelLoop<uint8_t, 3, uint8_t>& ChannelExcess8 = ChannelDistance<uint8_t, true>;
PixelLoop<uint8_t, 3, uint8_t>& ChannelDeficit8 = ChannelDistance<uint8_t, false>;
RemoveMatteLoop<uint8_t, 1>& RemoveMatte1x8 = RemoveMatte<uint8_t, 1>;
RemoveMatteLoop<uint8_t, 3>& RemoveMatte3x8 = RemoveMatte<uint8_t, 3>;
RemoveMatteLoop<uint8_t, 4>& RemoveMatte4x8 = RemoveMatte<uint8_t, 4>;

RangeSetter<1>& SetGrayRange16 = SetRanges<uint16_t, 1, 1>;
RangeSetter<3>& SetColorRangeNoDiff16 = SetRanges<uint16_t, 3, 3>;
RangeSetter<3>& SetColorRange16 = SetRanges<uint16_t, 6, 3>;
RangeSetter<4>& SetColorRangePremultiplied16 = SetRanges<uint16_t, 6, 4>;
RangeLoop<uint16_t, 1>& GrayRange16 = ApplyRanges<uint16_t, 1, 1>;
RangeLoop<uint16_t, 3>& ColorRangeNoDiff16 = ApplyRanges<uint16_t, 3, 3>;
RangeLoop<uint16_t, 3>& ColorRange16 = ApplyRanges<uint16_t, 6, 3>;
RangeLoop<uint16_t, 4>& ColorRangePremultiplied16 = ApplyRanges<uint16_t, 6, 4>;
PixelLoop<uint16_t, 1>& OneChannelLookup16 = LookUpColors<uint16_t, 1>;
PixelLoop<uint16_t, 2>& TwoChannelLookupMin16 = LookUpColors<uint16_t, 2>;
PixelLoop<uint16_t, 3>& ColorLookupMin16 = LookUpColors<uint16_t, 3>;
PixelLoop<uint16_t, 2>& OneChannelLookupPremultiplied16 = LookUpColors<uint16_t, 1, 2>;
PixelLoop<uint16_t, 3>& TwoChannelLookupMinPremultiplied16 = LookUpColors<uint16_t, 2, 3>;
PixelLoop<uint16_t, 4>& ColorLookupMinPremultiplied16 = LookUpColors<uint16_t, 3, 4>;
MinWithTableLoop<uint16_t>& MinWithTable16 = MinWithTable<uint16_t>;
CurveMinLoop<uint16_t>& LookupMin3Planes16 = LookupMin3Planes<uint16_t>;
PixelLoop<uint16_t, 3, uint16_t>& ChannelExcess16 = ChannelDistance<uint16_t, true>;
PixelLoop<uint16_t, 3, uint16_t>& ChannelDeficit16 = ChannelDistance<uint16_t, false>;
RemoveMatteLoop<uint16_t, 1>& RemoveMatte1x16 = RemoveMatte<uint16_t, 1>;
RemoveMatteLoop<uint16_t, 3>& RemoveMatte3x16 = RemoveMatte<uint16_t, 3>;
RemoveMatteLoop<uint16_t, 4>& RemoveMatte4x16 = RemoveMatte<uint16_t, 4>;

void RampOutsideMask8(const uint8_t* mask, uint8_t* plane, int32_t rows, int32_t columns, ptrdiff_t mask_row_bytes,
                      ptrdiff_t row_bytes, uint8_t low, uint8_t high) {
  // An empty or reversed ramp changes nothing, and the divisor below is above zero.
  if (high <= low) return;
  const auto ramp = [=](uint8_t m, uint8_t& v) {
    // Stretches only the samples whose mask is below half. From `low` 50 to `high` 150, a value of
    // 100 becomes 50 / 100 of full, and values under 50 become 0.
    if (m < SampleDepth<uint8_t>::kHalf) v = Quotient8(Clamp8(v - low), high - low);
  };
  ForSamples(rows, columns, ramp, PlaneRows{mask, mask_row_bytes}, PlaneRows{plane, row_bytes});
}

}  // namespace SelectionSuite
