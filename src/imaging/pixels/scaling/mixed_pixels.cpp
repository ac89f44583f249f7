#include "imaging/pixels/scaling/mixed_pixels.h"

using Tamarind::Channel;

MixedPixels::MixedPixels(const Channel& pixels, const Channel* alpha, Background background)
    : pixels_(pixels), background_(background) {
  if (alpha) alpha_ = *alpha;
}

MixedPixels::MixedPixels(const PixelPlane& plane, Background background)
    : pixels_(PlaneToChannel(plane)), background_(background) {
  if (plane.alpha) alpha_ = PlaneToChannel(*plane.alpha);
}

std::vector<float> MixedPixels::ReadShares(const VRect& rect, bool transposed) const {
  if (!alpha_ || alpha_->IsAllFull(ToGRect(rect))) return {};
  const std::vector<uint8_t> alpha = ReadBand(*alpha_, rect, transposed, kExtendEdges);
  if (std::all_of(alpha.begin(), alpha.end(), [&](uint8_t value) { return value == alpha.front(); })) return {};
  return {alpha.begin(), alpha.end()};
}
