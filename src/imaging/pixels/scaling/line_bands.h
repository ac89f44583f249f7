// What the passes of all transforms share: they work on bands of whole rows or columns, side by side on the cores.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "imaging/geometry/vrect.h"
#include "imaging/pixels/tiles/channel.h"

// What a pass reads and makes, over one rectangle: the colours of a picture, and last the alpha through which they are
// seen; or a single channel.
using MixedChannels = std::vector<Tamarind::Channel>;
inline VRect BoundsOf(const MixedChannels& channels) { return ToVRect(channels.back().GetBounds()); }
MixedChannels FitTo(const VRect& bounds, MixedChannels channels, uint8_t fill = 0);  // new pixels are `fill`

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

// Makes `count` channels over `area`, from what `compute` makes of each band: that of all channels one behind the
// other, laid out as `ReadBand` does it. It is called on several threads. Progress goes to the current scope.
using ComputeBand = std::function<void(const VRect& band, uint8_t* result)>;
MixedChannels MakeInBands(size_t count, const VRect& area, bool bands_of_rows, bool transposed,
                          const ComputeBand& compute);
