#include "imaging/core/layers/section_divider_layer.h"

#include "imaging/core/pixels/channel_buffer.h"
#include "imaging/core/pixels/image_tile.h"

namespace Tamarind {

void SectionDividerLayer::GetTile(ImageTile& tile) const { tile.Fill(255, 255); }

void SectionDividerLayer::GetChannelBuffer(ChannelBuffer& buffer, int /*channel*/) const { buffer.SetConstant(255); }

}  // namespace Tamarind
