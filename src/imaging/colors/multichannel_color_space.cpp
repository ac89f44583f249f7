#include "imaging/colors/multichannel_color_space.h"

#include "imaging/core/pixels/channel_buffer.h"

const MultichannelColorSpace* MultichannelColorSpace::Instance() {
  static const MultichannelColorSpace space;
  return &space;
}

void MultichannelColorSpace::ExtractGray(const ImageTile&, Tamarind::ChannelBuffer& gray) const {
  gray.SetConstant(255);
  gray.Materialize();
}
