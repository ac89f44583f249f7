/*
 * Takes masks of 16-bit levels through contour tables, and widens, inverts and scales them. A
 * level's high byte picks an entry and its low byte the way to the next one; with a range, the
 * level is first turned into such a position. RangeContourValue does this for one sample, and the
 * other range functions build on it. The widening functions and ApplyRangeContourTo32 return new
 * buffers, while the others that take a buffer write in place.
 */
#include "imaging/effects/contour_mapping.h"

#include <algorithm>

namespace {

// Interpolation reads the entry behind the one it starts from, so it has to stop short of this
// one.
constexpr size_t kLastEntry = 255;

// 256 times the way from an entry to a position behind it, and a half for rounding.
int32_t GetRise(ContourTable table, size_t entry, int64_t position) {
  return (table[entry + 1] - table[entry]) * static_cast<int32_t>(position & 255) + 128;
}

int32_t Half(int32_t from, int32_t to) { return (from + to) >> 1; }

// The corners are a b above c d; the digits count thirds to the right and down.
uint16_t AverageContour(int32_t a, int32_t b, int32_t c, int32_t d, const ContourRange& range, ContourTable table) {
  // Nine equal places would give nine equal values, so one lookup does for flat ground.
  if (a == b && a == c && a == d) return RangeContourValue(a, range, table);
  const auto [s10, s20] = ThirdPoints(a, b);
  const auto [s01, s02] = ThirdPoints(a, c);
  const auto [s12, s22] = ThirdPoints(s02, ThirdPoints(b, d)[1]);
  int32_t sum = 0;
  // The row one third down is taken as halfway between the top row and the one two thirds down.
  for (const int32_t level : {a, s10, s20, s01, Half(s10, s12), Half(s20, s22), s02, s12, s22})
    sum += RangeContourValue(level, range, table);
  return static_cast<uint16_t>(sum / 9);
}

}  // namespace

EffectBuffer<uint16_t> WidenEffectBufferTo16(const EffectBuffer<uint8_t>& buffer) {
  // 255 becomes 65280, which falls exactly on the last entry of a contour table.
  return buffer.Map<uint16_t>(buffer.GetBounds(), [](uint8_t level) { return level << 8; });
}

EffectBuffer<int32_t> WidenEffectBufferTo32(const EffectBuffer<uint16_t>& buffer, int32_t factor) {
  return buffer.Map<int32_t>(buffer.GetBounds(), [=](uint16_t level) { return (int64_t{level} * factor) >> 10; });
}

void InvertEffectBuffer(EffectBuffer<uint16_t>& buffer) {
  for (uint16_t& level : buffer.GetSamples()) level = static_cast<uint16_t>(kFullMask16 - level);
}

void ScaleEffectBuffer(EffectBuffer<uint16_t>& buffer, int32_t factor) {
  // 3 bits of the fraction go here and 13 below. A factor of 98304, or 1.5, becomes 12288, and
  // level 1000 then gives 12288000 >> 13 = 1500. A negative factor counts as 0 and clears the
  // mask.
  const int64_t coarse_factor = std::max(factor, 0) >> 3;
  for (uint16_t& level : buffer.GetSamples())
    level = static_cast<uint16_t>(std::min<int64_t>(kFullMask16, (level * coarse_factor) >> 13));
}

void ApplyContourTable(EffectBuffer<uint16_t>& buffer, ContourTable table) {
  for (uint16_t& level : buffer.GetSamples()) {
    const size_t entry = level >> 8;
    level = static_cast<uint16_t>(table[entry] + (entry < kLastEntry ? GetRise(table, entry, level) >> 8 : 0));
  }
}

uint16_t RangeContourValue(int32_t level, const ContourRange& range, ContourTable table) {
  if (level <= range.low * 256) return table.front();
  if (level >= range.high * 256) return table.back();
  // A place in the table with 8 bits of fraction. With low 0 and a slope of 2 << 16, level 16384
  // gives 16384 * 65536 >> 15 = 32768, which is entry 128.
  const int64_t position = (int64_t{level - range.low * 256} * (range.slope >> 1)) >> 15;
  if (position < 256) return table.front();
  const auto entry = static_cast<size_t>(position >> 8);
  if (entry >= kLastEntry) return table.back();
  return static_cast<uint16_t>(table[entry] + GetRise(table, entry, position) / 256);
}

void ApplyRangeContour(EffectBuffer<uint16_t>& buffer, const ContourRange& range, ContourTable table) {
  for (uint16_t& level : buffer.GetSamples()) level = RangeContourValue(level, range, table);
}

int32_t RangeContourValueExtended(int32_t level, const ContourRange& range, ContourTable table) {
  const int64_t below = range.low * 256 - level;
  if (below <= 0) return RangeContourValue(level, range, table);
  const int64_t position = (below * (range.slope >> 1)) >> 15;
  // With low 10, a slope of 1 << 16 and first entries of 0 and 256, level 2048 lies 512 below the
  // range and becomes -512.
  const int64_t value = table[0] - ((position * (table[1] - table[0])) >> 8);
  return static_cast<int32_t>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX));
}

EffectBuffer<int32_t> ApplyRangeContourTo32(const EffectBuffer<uint16_t>& buffer, const ContourRange& range,
                                            ContourTable table) {
  return buffer.Map<int32_t>(buffer.GetBounds(),
                             [&](uint16_t level) { return RangeContourValueExtended(level, range, table); });
}

// In reading order, a sample's neighbours are still as they came.
void ApplyRangeContourAntialiased(EffectBuffer<uint16_t>& buffer, const ContourRange& range, ContourTable table) {
  const PlaneRows<uint16_t> rows = buffer.GetRows();
  for (int32_t y = 0; y + 1 < buffer.GetHeight(); ++y) {
    uint16_t* const row = rows.Row(y);
    const uint16_t* const below = rows.Row(y + 1);
    for (int32_t x = 0; x + 1 < buffer.GetWidth(); ++x)
      row[x] = AverageContour(row[x], row[x + 1], below[x], below[x + 1], range, table);
  }
}
