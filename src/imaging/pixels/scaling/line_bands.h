// What the passes of all transforms share: they work on bands of whole rows or columns, side by side on the cores.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "imaging/pixels/planes/pixel_plane.h"

// What a pass finds beyond the edges of its source: this value, or without one the nearest pixel.
using Background = std::optional<uint8_t>;
inline constexpr Background kExtendEdges;

// So many samples beyond each end of a line are at hand: no kernel reaches further.
inline constexpr int32_t kLineMargin = 12;
inline constexpr int32_t kBandLines = Tamarind::Channel::kTileSize;  // at most

// The bands of a longer line take gigabytes, which the system would promise and then end the process for.
inline constexpr int32_t kLongestLine = 1 << 20;

// The rows with the margins at both ends. Fails as too big when they would lie beyond the last coordinate.
VRect WithLineMargins(const VRect& rows);

// The pixels of a rectangle row by row, or transposed column by column.
std::vector<uint8_t> ReadBand(const Tamarind::Channel& source, const VRect& rect, bool transposed,
                              Background background);

// Sets the margins around a band's `count` columns of `lines` samples each.
template <class Sample>
void FillMargins(Sample* samples, size_t count, size_t lines, Background background) {
  Sample* const end = samples + count * lines;
  for (size_t i = 0; i < kLineMargin; ++i) {
    for (const auto& [margin, edge] : {std::pair{samples - (i + 1) * lines, samples}, {end + i * lines, end - lines}})
      background ? std::fill_n(margin, lines, Sample(*background)) : std::copy_n(edge, lines, margin);
  }
}

// Fills `area` with what `compute` makes of its bands, which it lays out as `ReadBand` does; if the plane has colours,
// their bands follow. It is called on several threads. Progress goes to the current scope.
using ComputeBand = std::function<void(const VRect& band, uint8_t* result)>;
void WriteInBands(PixelPlane& destination, const VRect& area, bool bands_of_rows, bool transposed,
                  const ComputeBand& compute);
