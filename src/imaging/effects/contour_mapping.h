// Takes the 16-bit masks of effects through contours, and converts them before and after.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "imaging/effects/effect_buffer.h"

// Entry i is what the level i * 256 becomes; the contour is straight in between.
using ContourTable = std::span<const uint16_t, 256>;

// The levels over which a contour is stretched.
struct ContourRange {
  int32_t low = 0;  // 0 to 255
  int32_t high = 255;
  int32_t slope = 1 << 16;  // entries of the table for each of these levels, with 16 bits of fraction
};

EffectBuffer<uint16_t> WidenEffectBufferTo16(const EffectBuffer<uint8_t>& buffer);
EffectBuffer<int32_t> WidenEffectBufferTo32(const EffectBuffer<uint16_t>& buffer, int32_t factor);  // 1024 stands for 1
void InvertEffectBuffer(EffectBuffer<uint16_t>& buffer);
void ScaleEffectBuffer(EffectBuffer<uint16_t>& buffer, int32_t factor);  // with 16 bits of fraction; stops at full

void ApplyContourTable(EffectBuffer<uint16_t>& buffer, ContourTable table);

// Outside the range the table's ends hold, and the first entry holds all through the first step.
uint16_t RangeContourValue(int32_t level, const ContourRange& range, ContourTable table);
void ApplyRangeContour(EffectBuffer<uint16_t>& buffer, const ContourRange& range, ContourTable table);

// Below the range the table's first step goes on as a straight line, also beyond the scale of masks.
int32_t RangeContourValueExtended(int32_t level, const ContourRange& range, ContourTable table);
EffectBuffer<int32_t> ApplyRangeContourTo32(const EffectBuffer<uint16_t>& buffer, const ContourRange& range,
                                            ContourTable table);

// The levels one third and two thirds of the way from one to the other.
constexpr std::array<int32_t, 2> ThirdPoints(int32_t from, int32_t to) {
  const int32_t two_thirds = from + (((to - from) * 21627) >> 15);
  return {(from + two_thirds) >> 1, two_thirds};
}

// The mean of the contour at 3 x 3 places between each sample and its neighbours to the right and below. The last
// column and the last row only serve as neighbours, and stay.
void ApplyRangeContourAntialiased(EffectBuffer<uint16_t>& buffer, const ContourRange& range, ContourTable table);
