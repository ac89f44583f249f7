/*
 * Blends 8-bit planes as the normal mode does, a whole tile at once or plane by plane through the
 * blend suite. For a colour plane, TurnIntoShares must run on both transparencies first, and its
 * result goes to MixByShares; the transparency plane needs OverlayTransparency alone. Constant
 * buffers take shortcuts where the result is plain.
 */
#include "imaging/editing/moving/overlay_pixels.h"

#include "imaging/suites/blend/blend_suite.h"

namespace Tamarind {

void OverlayTile(ImageTile& beneath, ImageTile& above, uint8_t opacity) {
  ChannelBuffer coverage(above, kAlphaChannel);
  if (coverage.MultiplyConstant(opacity)) beneath.CompositeTile(above, coverage, BlendMode::kNormal);
}

void OverlayTransparency(ChannelBuffer& beneath, ChannelBuffer& above) {
  if (above.IsConstant(255)) return beneath.SetConstant(255);
  if (!above.IsConstant(0)) TurnIntoShares(above, beneath);  // which leaves their union in `beneath`
}

// An alpha of 128 stays a share of 128 over an opaque pixel, but becomes 255 over a transparent
// one, where nothing beneath may tint the colour.
void TurnIntoShares(ChannelBuffer& above_alpha, ChannelBuffer& beneath_alpha) {
  above_alpha.Materialize();
  beneath_alpha.Materialize();
  const GRect& bounds = above_alpha.GetBounds();
  BlendSuite::AlphaUnion8(above_alpha.GetBase(), beneath_alpha.GetBase(), bounds.Height(), bounds.Width(),
                          above_alpha.GetRowBytes(), beneath_alpha.GetRowBytes());
}

void MixByShares(ChannelBuffer& beneath, ChannelBuffer& above, ChannelBuffer& shares) {
  if (shares.IsConstant(0)) return;
  // The suite works on raw memory, so constant buffers need real pixels first.
  for (ChannelBuffer* buffer : {&beneath, &above, &shares}) buffer->Materialize();
  const GRect& bounds = beneath.GetBounds();
  BlendSuite::MixMasked8(above.GetBase(), beneath.GetBase(), shares.GetBase(), bounds.Height(), bounds.Width(),
                         above.GetRowBytes(), beneath.GetRowBytes(), shares.GetRowBytes());
}

}  // namespace Tamarind
