// Walks and bins that the loops of the selection suite share. Counting and looking up use the same bins, so that a
// table made from a histogram fits the pixels that were counted.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace SelectionSuite {

enum class Direction { kVertical, kHorizontal };

// Calls `visit(sample)` for each unselected sample before a selected one, then for each after one.
template <Direction kDirection, class Sample, class Visit>
void ForBorderSamples(PlaneRows<Sample> plane, ptrdiff_t rows, ptrdiff_t columns, const Visit& visit) {
  constexpr auto kHalf = SampleDepth<std::remove_const_t<Sample>>::kHalf;
  constexpr int kDown = kDirection == Direction::kVertical ? 1 : 0;
  constexpr int kRight = 1 - kDown;
  const auto visit_beside = [&](Sample& sample, Sample neighbour) {
    if (sample < kHalf && neighbour >= kHalf) visit(sample);
  };
  for (ptrdiff_t row = 0; row < rows - kDown; ++row) {
    for (ptrdiff_t i = 0; i < columns - kRight; ++i)
      visit_beside(plane.Row(row)[i], plane.Row(row + kDown)[i + kRight]);
  }
  for (ptrdiff_t row = rows - 1; row >= kDown; --row) {
    for (ptrdiff_t i = columns - 1; i >= kRight; --i)
      visit_beside(plane.Row(row)[i], plane.Row(row - kDown)[i - kRight]);
  }
}

// Calls `visit(pixel, row, column)` with the samples of all planes at each position.
template <class Sample, size_t kPlanes, class Visit>
void ForPixels(const std::array<const Sample*, kPlanes>& planes, ptrdiff_t rows, ptrdiff_t columns, ptrdiff_t row_bytes,
               const Visit& visit) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      std::array<Sample, kPlanes> pixel;
      for (size_t p = 0; p < kPlanes; ++p) pixel[p] = PlaneRows{planes[p], row_bytes}.Row(row)[i];
      visit(pixel, row, i);
    }
  }
}

// The first `kChannels` samples of a pixel, times its alpha where one follows them.
template <size_t kChannels, class Sample, size_t kPlanes>
constexpr std::array<Sample, kChannels> ChannelsOf(const std::array<Sample, kPlanes>& pixel) {
  std::array<Sample, kChannels> channels;
  for (size_t c = 0; c < kChannels; ++c) {
    channels[c] = kPlanes > kChannels ? SampleDepth<Sample>::Mul(pixel[c], pixel.back()) : pixel[c];
  }
  return channels;
}

// Calls `visit(table, bin)` for the channels of a colour (tables 0 to 2) and for how they relate (3 to 5).
template <class Sample, size_t kChannels, class Visit>
void ForColorBins(const std::array<Sample, kChannels>& color, const Visit& visit) {
  std::array<int, kChannels> bins;
  for (size_t c = 0; c < kChannels; ++c) visit(c, bins[c] = SampleDepth<Sample>::To8(color[c]));
  const auto difference = [&](size_t c) { return (bins[c] - bins[(c + 1) % kChannels] + 256) >> 1; };
  if constexpr (kChannels == 2) {
    visit(3, difference(0));
    visit(4, (bins[0] + bins[1]) >> 1);
  } else if constexpr (kChannels == 3) {
    for (size_t c = 0; c < kChannels; ++c) visit(3 + c, difference(c));
  }
}

// One pointer for each channel that a document can have; other numbers have none.
template <class Table>
class ChannelTables {
 public:
  bool Set(int32_t channel, Table* table) {
    if (!Has(channel)) return false;
    tables_[channel] = table;
    return true;
  }
  Table* Find(int32_t channel) const { return Has(channel) ? tables_[channel] : nullptr; }

 private:
  static constexpr int32_t kChannels = 58;
  static bool Has(int32_t channel) { return channel >= 0 && channel < kChannels; }

  std::array<Table*, kChannels> tables_{};
};

}  // namespace SelectionSuite
