// Lays pixels over others in the normal mode, all planes at once or one by one. All arguments have the same bounds.
#pragma once

#include <cstdint>

#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {

// Uses up the transparency of `above`.
void OverlayTile(ImageTile& beneath, ImageTile& above, uint8_t opacity = 255);

void OverlayTransparency(ChannelBuffer& beneath, ChannelBuffer& above);

// Turns the transparency of what lies above into its share in each pixel of the result; uses up that of what lies
// beneath.
void TurnIntoShares(ChannelBuffer& above_alpha, ChannelBuffer& beneath_alpha);
void MixByShares(ChannelBuffer& beneath, ChannelBuffer& above, ChannelBuffer& shares);

}  // namespace Tamarind
