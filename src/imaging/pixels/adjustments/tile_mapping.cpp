/*
 * Hands the planes of whole tiles to the copying and conversion routines, for the colour spaces to
 * share. The conversions take their size from the source and copying takes its channel count from
 * the destination, so the two tiles have to match in layout. Row widths are passed for each tile,
 * since they may differ.
 */
#include "imaging/pixels/adjustments/tile_mapping.h"

#include <bit>

namespace Tamarind {

void CopyPlane(const ImageTile& source, ImageTile& destination, int channel) {
  // For a tile copied to itself the planes coincide and nothing needs to be done.
  if (source.GetPlane(channel) != destination.GetPlane(channel)) destination.CopyChannelFrom(source, channel);
}

void CopyColors(const ImageTile& source, ImageTile& destination) {
  for (int i = 0; i < destination.GetChannelCount(); ++i) CopyPlane(source, destination, i);
}

void MapHues(const ImageTile& source, ImageTile& destination, const HueSaturationTables& tables,
             ConversionSuite::ExactHueLoop& loop) {
  loop(PlanesOf<3>(source), PlanesOf<3>(destination), tables.curve.data(),
       {tables.hues.data(), tables.saturations.data(), tables.lightnesses.data()}, source.GetHeight(),
       source.GetWidth(), source.GetRowBytes(), destination.GetRowBytes());
}

void MixColors(const ImageTile& source, ImageTile& destination, const MixerWeights& weights) {
  // Flattens the weights into 20 numbers, row by row. The cast compiles only if the rows take up
  // exactly 40 bytes.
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
