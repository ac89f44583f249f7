#include "imaging/colors/multichannel_color_space.h"

#include "imaging/pixels/tiles/channel_buffer.h"

const MultichannelColorSpace* MultichannelColorSpace::Instance() {
  static const MultichannelColorSpace space;
  return &space;
}

void MultichannelColorSpace::ExtractGray(const ImageTile&, Tamarind::ChannelBuffer& gray) const {
  gray.SetConstant(255);
  gray.Materialize();
}
