// Turns histograms of sampled colours into tables that say how much each level belongs to them, from 0 to 127.
#pragma once

#include <array>
#include <cstdint>

#include "imaging/suites/row_loops.h"

using LevelHistogram = std::array<uint32_t, 256>;
using RangeTable = std::array<uint8_t, 256>;

// For the bytes 2, 1 and 0 of a pixel, then for the differences 2 - 1, 1 - 0 and 0 - 2, each halved and moved up by
// 128.
using ColourRangeHistograms = std::array<LevelHistogram, 6>;
using ColourRangeTables = std::array<RangeTable, 6>;

uint64_t SumHistogram(const LevelHistogram& histogram);

// The range leaves out `fraction` of the samples at either end, and is then widened by `fuzz` levels. With a ramp the
// table falls to 0 over `ramp_max` levels beyond it. Without any samples everything belongs.
RangeTable BuildRangeTable(const LevelHistogram& histogram, int32_t fuzz, int32_t ramp_max, double fraction,
                           bool use_ramp);
ColourRangeTables BuildColourRangeTables(const ColourRangeHistograms& histograms, int32_t fuzz, double fraction,
                                         bool use_ramp);

// The least that the tables say of each pixel of four bytes; its last byte doesn't count.
void ApplyColourRangeTables(PlaneRows<const uint8_t> pixels, PlaneRows<uint8_t> mask, int32_t rows, int32_t columns,
                            const ColourRangeTables& tables);
