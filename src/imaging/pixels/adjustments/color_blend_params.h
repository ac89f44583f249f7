#pragma once

#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/blend/blend_params.h"

namespace Tamarind {

// What the blend suite needs to blend so many channels of two tiles together. A source of one pixel becomes the
// constant, and a mask that is full everywhere none.
template <size_t kPlanes>
BasicColorBlendParams<uint8_t, kPlanes> MakeColorBlendParams(const ImageTile& source, ChannelBuffer& mask,
                                                             ImageTile& destination, int first_channel = 0) {
  BasicColorBlendParams<uint8_t, kPlanes> params;
  params.rows = destination.GetHeight();
  params.columns = destination.GetWidth();
  params.source_row_bytes = source.GetRowBytes();
  params.destination_row_bytes = destination.GetRowBytes();
  const bool is_one_color = source.GetBounds().Area() == 1;
  for (size_t i = 0; i < kPlanes; ++i) {
    const int channel = first_channel + int(i);
    params.destination[i] = destination.GetPlane(channel);
    if (is_one_color) {
      params.constant[i] = *source.GetPlane(channel);
    } else {
      params.source[i] = source.GetPlane(channel);
    }
  }
  if (!mask.IsConstant(255)) {
    mask.Materialize();
    params.mask = mask.GetBase();
    params.mask_row_bytes = mask.GetRowBytes();
  }
  return params;
}

}  // namespace Tamarind
