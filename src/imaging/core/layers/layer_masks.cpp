#include "imaging/core/layers/layer.h"
#include "imaging/core/layers/placed_channel.h"
#include "imaging/pixels/tiles/channel_buffer.h"

using Tamarind::Channel;
using Tamarind::ChannelBuffer;

Channel CLayer::GetLayerMask() const { return MovedBy(state_.mask, GetLayerMaskOffset()); }

void CLayer::ReadLayerMask(ChannelBuffer& buffer) const {
  GetLayerMask().ReadBuffer(buffer, Tamarind::EdgeMode::kDefault, state_.mask_default);
}

void CLayer::CreateLayerMask(uint8_t default_color, const GRect& at_least) {
  SetLayerMaskDefaultColor(default_color);
  const GRect around = GetImageRect().Union(at_least);
  SetLayerMask(Channel(around.IsEmpty() ? GetBounds() : around, default_color));
}

void CLayer::SetLayerMask(const Channel& mask) {
  ChangeLayer(ChangeReason::kLayerMask, [&] {
    if (mask.IsEmpty()) state_.settings.ForgetLayerMask();
    state_.mask = MovedBy(mask, GPoint{} - GetLayerMaskOffset());
  });
}

void CLayer::WriteLayerMask(ChannelBuffer& buffer) {
  if (!GetMaskRect().Contains(buffer.GetBounds())) GrowLayerMaskToImage();
  WriteBufferAt(state_.mask, GetLayerMaskOffset(), buffer);
  InvalidatePixels(buffer.GetBounds(), ChangeReason::kPixels);
}

void CLayer::ResizeLayerMask(const GRect& rect) {
  if (rect == GetMaskRect()) return;
  SetLayerMask(Resized(GetLayerMask(), rect, state_.mask_default));
}

void CLayer::GrowLayerMaskToImage() {
  if (image_) ResizeLayerMask(GetExpandedRect(GetMaskRect()));
}

void CLayer::DeleteLayerMask() {
  SetLayerMaskTarget(false);
  SetLayerMask({});
}

void CLayer::SetLayerMaskDefaultColor(uint8_t color) {
  const auto set = [&] { state_.mask_default = color; };
  HasLayerMask() && color != state_.mask_default ? ChangeLayer(ChangeReason::kLayerMask, set) : set();
}

void CLayer::SetLayerMaskEnabled(bool enabled) {
  ChangeSettings(ChangeReason::kLayerMask, false, [&](CLayerSettings& own) { own.SetLayerMaskEnabled(enabled); });
}

void CLayer::SetLayerMaskOffset(GPoint offset) {
  ChangeSettings(ChangeReason::kLayerMask, false, [&](CLayerSettings& own) { own.SetLayerMaskOffset(offset); });
}

void CLayer::SetLayerMaskLinked(bool linked) {
  if (linked == IsLayerMaskLinked()) return;
  state_.settings.SetLayerMaskLinked(linked);
  ReportLinkChange(ChangeReason::kLayerMask);
}

// A link shows only in that it decides whether a global mask gives the layer its bounds.
void CLayer::ReportLinkChange(ChangeReason reason) {
  const bool shows = DependsOnOwnBounds();
  Invalidate(shows ? GetReach() : GRect{}, shows, shows && HasFlags(kUnifyPosition, true), reason);
}

void CLayer::SetLayerMaskTarget(bool target) {
  if (target == IsLayerMaskTarget()) return;
  if (target) SetVectorMaskTarget(false);
  state_.edit_target = target ? EditTarget::kLayerMask : EditTarget::kContent;
  Invalidate(GetReach(), false, false, ChangeReason::kLayerMask);
}

CLayer::RebaseOffsets CLayer::RebaseMaskOrigin() {
  const GPoint offset = HasLayerMask() ? GetLayerMaskOffset() : GPoint{};
  state_.mask.SetOrigin(state_.mask.GetOrigin() + offset);
  return {.origin = RebasePixels(), .layer_mask = GPoint{} - offset};
}
