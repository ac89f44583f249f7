/*
 * Fills plain plane records with the address and row step of a channel buffer, writing its memory
 * out first where needed.
 */
#include "imaging/pixels/tiles/plane_descriptor.h"

#include "imaging/pixels/tiles/channel_buffer.h"

namespace Tamarind {

void FillPlaneFromBuffer(PlaneDescriptor& plane, ChannelBuffer& buffer, bool is_up_to_date) {
  plane.base = buffer.GetBase();
  if (!buffer.HasMemory()) return;
  if (!is_up_to_date) buffer.Materialize(true);
  plane = {buffer.GetBase(), buffer.GetRowBytes(), true};
}

void FillSecondPlaneFromBuffer(PlaneDescriptor& plane, ChannelBuffer& buffer, bool is_up_to_date) {
  // A constant buffer is written out even if the caller says it is up to date.
  if (!is_up_to_date || buffer.IsConstant()) buffer.Materialize();
  plane = {buffer.GetBase(), buffer.GetRowBytes(), true};
}

}  // namespace Tamarind
