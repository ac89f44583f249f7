// A layer keeps its channels in its own coordinates, and its settings say where they lie in the image.
#pragma once

#include "imaging/pixels/tiles/channel.h"
#include "imaging/pixels/tiles/channel_buffer.h"

namespace Tamarind {

inline Channel MovedBy(Channel channel, GPoint offset) {
  channel.SetOrigin(channel.GetOrigin() + offset);
  return channel;
}

// The pixels stay in their place; new ones are `fill`.
inline Channel Resized(Channel channel, const GRect& bounds, uint8_t fill) {
  channel.SetBounds(bounds, fill);
  return channel;
}

// Writes a buffer of the image into a channel that lies there moved by `offset`.
inline void WriteBufferAt(Channel& channel, GPoint offset, ChannelBuffer& buffer) {
  const GRect rect = buffer.GetBounds().MovedBy(GPoint{} - offset);
  if (buffer.IsConstant()) return channel.FillRect(rect, buffer.GetValue());
  buffer.Materialize();
  channel.WritePixels(rect, buffer.GetBase(), buffer.GetRowBytes());
}

}  // namespace Tamarind
