#include "imaging/core/adjustments/tile_mapping.h"

#include <bit>

#include "imaging/suites/conversion/adjustment_kernels.h"

namespace Tamarind {

void CopyPlane(const ImageTile& source, ImageTile& destination, int channel) {
  if (source.GetPlane(channel) != destination.GetPlane(channel)) destination.CopyChannelFrom(source, channel);
}

void CopyColors(const ImageTile& source, ImageTile& destination) {
  for (int i = 0; i < destination.GetChannelCount(); ++i) CopyPlane(source, destination, i);
}

void MapEachChannel(const ImageTile& source, ImageTile& destination, std::span<const ByteTable> tables) {
  for (int i = 0; i < destination.GetChannelCount(); ++i) {
    MapPlanarPixels(PlanesOf<1>(source, i), PlanesOf<1>(destination, i), source.GetHeight(), source.GetWidth(),
                    source.GetRowBytes(), destination.GetRowBytes(),
                    [&table = tables[size_t(i)]](PixelOf<1> level) { return PixelOf<1>{table[level[0]]}; });
  }
}

void MixColors(const ImageTile& source, ImageTile& destination, const MixerWeights& weights) {
  const auto matrix = std::bit_cast<std::array<int16_t, 20>>(weights.rows);
  const auto in = PlanesOf<4>(source);
  const auto out = PlanesOf<4>(destination);
  const int32_t rows = source.GetHeight(), columns = source.GetWidth();
  if (source.GetChannelCount() == 4) {
    ConversionSuite::ChannelMixerCMYK(in[0], in[1], in[2], in[3], out[0], out[1], out[2], out[3], matrix.data(), rows,
                                      columns, source.GetRowBytes(), destination.GetRowBytes());
  } else {
    ConversionSuite::ChannelMixer(in[0], in[1], in[2], out[0], out[1], out[2], matrix.data(), rows, columns,
                                  source.GetRowBytes(), destination.GetRowBytes());
  }
}

}  // namespace Tamarind
