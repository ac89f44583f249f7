#pragma once

#include <cstdint>

#include "imaging/pixels/tiles/image_tile_array.h"

// How pixels between pixels are found. The numbers are those of the stored preference; unknown ones mean bicubic,
// and so do the last two for the functions here.
enum class ResampleMethod : int32_t {
  kNearest = 0,
  kBilinear = 1,
  kBicubic = 2,
  kBicubicSmoother = 3,
  kBicubicSharper = 4
};

// Scales the pixels of `source_rect` to a new channel over `destination_rect`. A picture keeps its edges and isn't
// shifted: a mirrored picture gives the mirrored result, and the same size gives the same picture. `source_rect` must
// not be empty. The nearest method always takes the whole channel.
Tamarind::Channel ResampleChannel(const Tamarind::Channel& source, const GRect& source_rect,
                                  const GRect& destination_rect, ResampleMethod method,
                                  LProgressScope* progress = nullptr);

// The same for all channels of a picture. Colours count as much as they are seen: neither what lies unseen under
// transparency nor a faint shadow bleeds into the edges.
void ResampleImage(Tamarind::ImageTileArray& image, const GRect& source_rect, const GRect& destination_rect,
                   ResampleMethod method, LProgressScope* progress = nullptr);
