// Counts samples into histograms of 256 bins; deeper samples fall into the bin of their 8-bit value.
//
// A Set procedure clears a histogram and makes it the one that later calls add to. That choice is the process's, so
// counting belongs to one thread. Without a histogram nothing is counted. A pixel counts when its mask is above the
// threshold, or when there is no mask.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace SelectionSuite {

using Histogram = std::array<uint64_t, 256>;

// All planes share their row bytes. In the premultiplied forms the last one is the alpha.
template <class Sample, size_t kPlanes>
using CountLoop = void(const std::array<const Sample*, kPlanes>& planes, const uint8_t* mask, int32_t rows,
                       int32_t columns, ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes, int16_t threshold);

// --- Colours: the channels, then c0 - c1, c1 - c2 and c2 - c0 around bin 128. Two channels have their mean at 4.

using ColorStatistics = std::array<Histogram, 6>;
void SetStatisticsBuffer(ColorStatistics* statistics);

extern CountLoop<uint8_t, 1>& OneChannelStats8;
extern CountLoop<uint8_t, 2>&TwoChannelStats8, &OneChannelStatsPremultiplied8;
extern CountLoop<uint8_t, 3>&ColorStats8, &TwoChannelStatsPremultiplied8;
extern CountLoop<uint8_t, 4>& ColorStatsPremultiplied8;
extern CountLoop<uint16_t, 1>& OneChannelStats16;
extern CountLoop<uint16_t, 2>&TwoChannelStats16, &OneChannelStatsPremultiplied16;
extern CountLoop<uint16_t, 3>&ColorStats16, &TwoChannelStatsPremultiplied16;
extern CountLoop<uint16_t, 4>& ColorStatsPremultiplied16;

// --- Single channels, numbered 0 to 57

void SetHistogram(int16_t channel, Histogram* histogram);

template <class Sample>
using HistogramLoop = void(const Sample* plane, const uint8_t* mask, int16_t channel, int32_t rows, int32_t columns,
                           ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes, int16_t threshold);
extern HistogramLoop<uint8_t>& MaskedHistogram8;
extern HistogramLoop<uint16_t>&MaskedHistogram16, &Histogram16;
extern HistogramLoop<float>& MaskedHistogramF;

void Histogram8(const uint8_t* plane, int16_t channel, int32_t rows, int32_t columns, ptrdiff_t step,
                ptrdiff_t row_bytes);
void MaskedHistogramStepped8(const uint8_t* plane, const uint8_t* mask, int16_t channel, int32_t rows, int32_t columns,
                             ptrdiff_t step, ptrdiff_t mask_step, ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes,
                             int16_t threshold);

// --- Luminance of red, green and blue, times the alpha where there is one

void SetLuminanceHistogram(Histogram* histogram);

extern CountLoop<uint8_t, 3>& LuminanceHistogram8;
extern CountLoop<uint8_t, 4>& LuminanceAlphaHistogram8;
extern CountLoop<uint16_t, 3>& LuminanceHistogram16;
extern CountLoop<uint16_t, 4>& LuminanceAlphaHistogram16;
extern CountLoop<float, 3>& LuminanceHistogramF;

// Adds the counts of a palette's entries to the bins of their luminance. The palette is all reds, greens, then blues.
void PaletteToLuminanceHistogram(const Histogram& counts, const uint8_t palette[768], Histogram& histogram);

// --- The unselected samples next to a selection, once for each side on which it lies

void SetBorderHistogram(Histogram* histogram);

template <class Sample>
using BorderLoop = void(const Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
extern BorderLoop<uint8_t>&BorderHistogramVertical8, &BorderHistogramHorizontal8;
extern BorderLoop<uint16_t>&BorderHistogramVertical16, &BorderHistogramHorizontal16;

// For clients that say when they have finished; there is nothing to release.
inline void EndStatisticsBuffer() {}
inline void EndHistogram() {}
inline void EndLuminanceHistogram() {}
inline void EndBorderHistogram() {}

}  // namespace SelectionSuite
