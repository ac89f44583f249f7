#pragma once

#include "imaging/core/image/image.h"
#include "target_settings/color_tables/color_table.h"

// Optimised pictures as images of one layer, as the writers of file formats take them. The layer stays where its pixels
// are, and the image reaches from (0, 0) to their lower right corner: crop it to what the file shall hold.
CImage MakeFrameLayerImage(const Tamarind::ImageTileArray& pixels);
CImage MakeFrameLayerImage(const Tamarind::Channel& indexes, const ColorTable& colors);
