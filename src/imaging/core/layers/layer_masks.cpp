#include "foundation/exceptions.h"
#include "foundation/regions/gregion.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/layer.h"
#include "imaging/core/pixels/channel_buffer.h"

using Tamarind::Channel;
using Tamarind::ChannelBuffer;

Channel CLayer::GetLayerMask() const {
  Channel mask = mask_;
  mask.SetOrigin(GetMaskRect().Origin());
  return mask;
}

void CLayer::ReadLayerMask(ChannelBuffer& buffer) const {
  GetLayerMask().ReadBuffer(buffer, Tamarind::EdgeMode::kDefault, mask_default_);
}

void CLayer::CreateLayerMask(uint8_t default_color, const GRect& at_least) {
  mask_default_ = default_color;
  const GRect around = GetImageRect().Union(at_least);
  SetLayerMask(Channel(around.IsEmpty() ? GetBounds() : around, default_color));
}

void CLayer::SetLayerMask(const Channel& mask) {
  const GRect old_bounds = GetReach();
  mask_ = mask;
  mask_.SetOrigin(mask.GetOrigin() - GetLayerMaskOffset());
  Invalidate(old_bounds.Union(GetReach()), true, true, ChangeReason::kLayerMask);
}

void CLayer::WriteLayerMask(ChannelBuffer& buffer) {
  if (!GetMaskRect().Contains(buffer.GetBounds())) GrowLayerMaskToImage();
  Channel mask = GetLayerMask();
  mask_ = {};  // else writing would copy every tile
  mask.WriteBuffer(buffer);
  mask.SetOrigin(mask.GetOrigin() - GetLayerMaskOffset());
  mask_ = mask;
  Invalidate(settings_.GetEffects().GetBoundsWithEffects(buffer.GetBounds()), true, true, ChangeReason::kPixels);
}

void CLayer::ResizeLayerMask(const GRect& rect) {
  if (rect == GetMaskRect()) return;
  const Channel mask = GetLayerMask();
  const GRect kept = mask.GetBounds().Intersection(rect);
  Channel resized(rect, mask_default_);
  if (!kept.IsEmpty()) resized.CopyFrom(mask, kept, kept.Origin());
  SetLayerMask(resized);
}

void CLayer::GrowLayerMaskToImage() {
  if (!image_) return;
  const GRect grown = GetImageRect().Union(GetMaskRect());
  if (grown.Width() > kMaxImageSide || grown.Height() > kMaxImageSide)
    NanoTrellis::ThrowOperationFailedText("$$$/Err/ImageTooLarge=The result would make the image too big.");
  ResizeLayerMask(grown);
}

void CLayer::SetLayerMaskEnabled(bool enabled) {
  ChangeSettings(ChangeReason::kLayerMask, false, [&](CLayerSettings& own) { own.SetLayerMaskEnabled(enabled); });
}

void CLayer::SetLayerMaskOffset(GPoint offset) {
  ChangeSettings(ChangeReason::kLayerMask, false, [&](CLayerSettings& own) { own.SetLayerMaskOffset(offset); });
}

GRect CLayer::GetLayerMaskBounds() const {
  const GRect shown = mask_.GetNonZeroBounds().MovedBy(GetLayerMaskOffset());
  if (mask_default_ == 0) return shown;
  return (GRegion(GetBounds()) - GetMaskRect()).GetBounds().Union(shown);
}

GRect CLayer::GetMaskedBounds() const {
  const bool masked = HasEnabledMask();
  if (!settings_.GetTransparencyShapesLayer()) return masked ? GetLayerMaskBounds() : GetImageRect();
  const GRect content = GetContentBounds();
  return masked ? content.Intersection(GetLayerMaskBounds()) : content;
}

GRect CLayer::GetReach() const {
  GRect reach = settings_.GetTransparencyShapesLayer() ? GetBounds() : GetImageRect();
  if (HasEnabledMask() && mask_default_ == 0) reach.IntersectWith(GetMaskRect());
  return IsKnownBlank(reach) ? GRect{} : settings_.GetEffects().GetBoundsWithEffects(reach);
}
