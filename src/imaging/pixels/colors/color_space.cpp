/*
 * Supplies the base class defaults: an empty profile, and the wanted matte for any channel but
 * transparency.
 */
#include "imaging/pixels/colors/color_space.h"

#include "imaging/pixels/tiles/image_tile.h"
#include "platform/colors/color_engine.h"

namespace Tamarind {

platform::ColorProfile ColorSpace::GetProfile() const { return {}; }

MatteKind ColorSpace::GetChannelMatte(int channel, MatteKind wanted) const {
  return channel == kAlphaChannel ? MatteKind::kNone : wanted;
}

}  // namespace Tamarind
