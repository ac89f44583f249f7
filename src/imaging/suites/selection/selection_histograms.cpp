/*
 * Adds pixels to whichever histograms were set last: colour statistics, single channels, luminance
 * or selection borders. The setters clear a caller's buffer and keep a pointer to it in one shared
 * record; the counting loops look there first and return at once when their entry is null. The
 * planar loops with a mask share one walk that applies the mask, while the stepped 8-bit loop has
 * its own. Counts add up over several calls, so an image can be counted in tiles, until the
 * histogram is set again.
 */
#include "imaging/suites/selection/selection_histograms.h"

#include "imaging/suites/selection/selection_walks.h"

namespace SelectionSuite {
namespace {

// Where each kind of count goes. The buffers belong to the caller and must live until they are
// replaced or set to null.
struct ChosenHistograms {
  ColorStatistics* statistics = nullptr;
  ChannelTables<Histogram> channels;
  Histogram* luminance = nullptr;
  Histogram* border = nullptr;
};

// Constant initialization makes this ready before any dynamic initializer runs, so a setter may be
// called that early.
constinit ChosenHistograms counted;

// Hands null through, which is how a setter turns its kind of counting off.
template <class Counts>
Counts* Cleared(Counts* counts) {
  if (counts != nullptr) *counts = {};
  return counts;
}

template <class Sample, size_t kPlanes, class Count>
void ForCountedPixels(const std::array<const Sample*, kPlanes>& planes, const uint8_t* mask, int32_t rows,
                      int32_t columns, ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes, int16_t threshold,
                      const Count& count) {
  ForPixels(planes, rows, columns, row_bytes, [&](const auto& pixel, ptrdiff_t row, ptrdiff_t i) {
    // The comparison is strict and made on signed integers: a threshold of 255 counts nothing, and
    // -1 counts even where the mask is 0.
    if (mask == nullptr || mask[row * mask_row_bytes + i] > threshold) count(pixel);
  });
}

// `kChannels` is what gets counted and `kPlanes` what gets read. The premultiplied forms read one
// plane more, the alpha, and leave it to `ChannelsOf` to make the channels from the pixel.
template <class Sample, size_t kChannels, size_t kPlanes = kChannels>
void CountColors(const std::array<const Sample*, kPlanes>& planes, const uint8_t* mask, int32_t rows, int32_t columns,
                 ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes, int16_t threshold) {
  if (counted.statistics == nullptr) return;
  ColorStatistics& statistics = *counted.statistics;
  ForCountedPixels(planes, mask, rows, columns, row_bytes, mask_row_bytes, threshold, [&](const auto& pixel) {
    // One pixel adds to several tables, once for each bin that `ForColorBins` names. The lookups
    // in selection_ranges.cpp find their entries by the same walk, so table and bin numbers agree
    // there.
    ForColorBins(ChannelsOf<kChannels>(pixel), [&](size_t table, int bin) { ++statistics[table][bin]; });
  });
}

template <class Sample>
void CountChannel(const Sample* plane, const uint8_t* mask, int16_t channel, int32_t rows, int32_t columns,
                  ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes, int16_t threshold) {
  // Looked up once for the whole plane, as the channel doesn't change between pixels.
  Histogram* histogram = counted.channels.Find(channel);
  if (histogram == nullptr) return;
  ForCountedPixels(std::array{plane}, mask, rows, columns, row_bytes, mask_row_bytes, threshold,
                   [histogram](const auto& pixel) { ++(*histogram)[SampleDepth<Sample>::To8(pixel[0])]; });
}

template <class Sample, size_t kPlanes>
uint8_t LuminanceBin(const std::array<Sample, kPlanes>& pixel) {
  if constexpr (std::is_floating_point_v<Sample>) {
    // The weights add up to 1. Clamping comes before the cast, since a value outside the range of
    // the byte would make it undefined; adding 0.5 rounds, so 0.5 goes to bin 128.
    return static_cast<uint8_t>(ClampUnit(0.3 * pixel[0] + 0.59 * pixel[1] + 0.11 * pixel[2]) * 255 + 0.5);
  } else {
    const auto luminance = static_cast<Sample>(Luminance(pixel[0], pixel[1], pixel[2]));
    // The alpha is multiplied in at the sample's full depth, before the reduction to 8 bits. With
    // three planes the last one is blue and is left out of this.
    return SampleDepth<Sample>::To8(kPlanes == 4 ? SampleDepth<Sample>::Mul(luminance, pixel.back()) : luminance);
  }
}

template <class Sample, size_t kPlanes>
void CountLuminance(const std::array<const Sample*, kPlanes>& planes, const uint8_t* mask, int32_t rows,
                    int32_t columns, ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes, int16_t threshold) {
  if (counted.luminance == nullptr) return;
  ForCountedPixels(planes, mask, rows, columns, row_bytes, mask_row_bytes, threshold,
                   [](const auto& pixel) { ++(*counted.luminance)[LuminanceBin(pixel)]; });
}

// Takes no mask, since the plane is itself the selection: `ForBorderSamples` picks the samples
// along one direction. Counting both directions takes two calls, which add to the same histogram.
template <class Sample, Direction kDirection>
void CountBorder(const Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  if (counted.border == nullptr) return;
  ForBorderSamples<kDirection>(PlaneRows{plane, row_bytes}, rows, columns,
                               [](Sample sample) { ++(*counted.border)[SampleDepth<Sample>::To8(sample)]; });
}

}  // namespace

void SetStatisticsBuffer(ColorStatistics* statistics) { counted.statistics = Cleared(statistics); }
void SetLuminanceHistogram(Histogram* histogram) { counted.luminance = Cleared(histogram); }
void SetBorderHistogram(Histogram* histogram) { counted.border = Cleared(histogram); }

void SetHistogram(int16_t channel, Histogram* histogram) {
  // Clears only when `Set` accepts the channel, so a refused one leaves the caller's histogram as
  // it was.
  if (counted.channels.Set(channel, histogram)) Cleared(histogram);
}

// The templates are local to this file, and these references are how other files reach them. Where
// two numbers are given, the first is the channels counted and the second the planes read.
CountLoop<uint8_t, 1>& OneChannelStats8 = CountColors<uint8_t, 1>;
CountLoop<uint8_t, 2>& TwoChannelStats8 = CountColors<uint8_t, 2>;
CountLoop<uint8_t, 3>& ColorStats8 = CountColors<uint8_t, 3>;
CountLoop<uint8_t, 2>& OneChannelStatsPremultiplied8 = CountColors<uint8_t, 1, 2>;
CountLoop<uint8_t, 3>& TwoChannelStatsPremultiplied8 = CountColors<uint8_t, 2, 3>;
CountLoop<uint8_t, 4>& ColorStatsPremultiplied8 = CountColors<uint8_t, 3, 4>;
CountLoop<uint16_t, 1>& OneChannelStats16 = CountColors<uint16_t, 1>;
CountLoop<uint16_t, 2>& TwoChannelStats16 = CountColors<uint16_t, 2>;
CountLoop<uint16_t, 3>& ColorStats16 = CountColors<uint16_t, 3>;
CountLoop<uint16_t, 2>& OneChannelStatsPremultiplied16 = CountColors<uint16_t, 1, 2>;
CountLoop<uint16_t, 3>& TwoChannelStatsPremultiplied16 = CountColors<uint16_t, 2, 3>;
CountLoop<uint16_t, 4>& ColorStatsPremultiplied16 = CountColors<uint16_t, 3, 4>;
HistogramLoop<uint8_t>& MaskedHistogram8 = CountChannel<uint8_t>;
HistogramLoop<uint16_t>& MaskedHistogram16 = CountChannel<uint16_t>;
// The same function as the masked one, so callers without a mask pass null for it.
HistogramLoop<uint16_t>& Histogram16 = CountChannel<uint16_t>;
HistogramLoop<float>& MaskedHistogramF = CountChannel<float>;
CountLoop<uint8_t, 3>& LuminanceHistogram8 = CountLuminance<uint8_t, 3>;
CountLoop<uint8_t, 4>& LuminanceAlphaHistogram8 = CountLuminance<uint8_t, 4>;
CountLoop<uint16_t, 3>& LuminanceHistogram16 = CountLuminance<uint16_t, 3>;
CountLoop<uint16_t, 4>& LuminanceAlphaHistogram16 = CountLuminance<uint16_t, 4>;
CountLoop<float, 3>& LuminanceHistogramF = CountLuminance<float, 3>;
BorderLoop<uint8_t>& BorderHistogramVertical8 = CountBorder<uint8_t, Direction::kVertical>;
BorderLoop<uint8_t>& BorderHistogramHorizontal8 = CountBorder<uint8_t, Direction::kHorizontal>;
BorderLoop<uint16_t>& BorderHistogramVertical16 = CountBorder<uint16_t, Direction::kVertical>;
BorderLoop<uint16_t>& BorderHistogramHorizontal16 = CountBorder<uint16_t, Direction::kHorizontal>;

void Histogram8(const uint8_t* plane, int16_t channel, int32_t rows, int32_t columns, ptrdiff_t step,
                ptrdiff_t row_bytes) {
  // With a null mask its step, row bytes and threshold are not used, hence the zeros.
  MaskedHistogramStepped8(plane, nullptr, channel, rows, columns, step, 0, row_bytes, 0, 0);
}

// The steps are in samples from one pixel to the next, so a channel can be counted inside
// interleaved data: with a step of 4, pixel 2 is read at offset 8. The rows advance in bytes.
void MaskedHistogramStepped8(const uint8_t* plane, const uint8_t* mask, int16_t channel, int32_t rows, int32_t columns,
                             ptrdiff_t step, ptrdiff_t mask_step, ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes,
                             int16_t threshold) {
  Histogram* histogram = counted.channels.Find(channel);
  if (histogram == nullptr) return;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      if (mask != nullptr && mask[row * mask_row_bytes + i * mask_step] <= threshold) continue;
      ++(*histogram)[plane[row * row_bytes + i * step]];
    }
  }
}

// Adds without clearing, so several palettes can go into one histogram. A count of 12 for entry 7
// goes to the bin of the luminance of `palette[7]`, `palette[263]` and `palette[519]`. `counts`
// and `histogram` must be different arrays, or moved counts would be read again.
void PaletteToLuminanceHistogram(const Histogram& counts, const uint8_t palette[768], Histogram& histogram) {
  for (size_t i = 0; i < counts.size(); ++i) {
    histogram[Luminance(palette[i], palette[256 + i], palette[512 + i])] += counts[i];
  }
}

}  // namespace SelectionSuite
