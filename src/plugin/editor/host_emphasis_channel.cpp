#include "plugin/editor/host_emphasis_channel.h"

#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/core/scaling/transform_pixels.h"
#include "plugin/editor/pixel_reader.h"

std::optional<Tamarind::Channel> HostEmphasisChannel::MakeChannel(const CImage& image, bool emphasize_text,
                                                                  bool emphasize_vectors) const {
  constexpr VDCode kProperties[] = {kVDPropertyVectorMask, kVDPropertyTextMask, kVDPropertyTextAndVectorMask};
  const size_t which = !emphasize_text ? 0 : emphasize_vectors ? 2 : 1;
  const std::lock_guard lock(mutex_);
  Mask& mask = masks_[which];
  if (!mask.was_read) mask.pixels = ReadMask(kProperties[which], image.GetBounds());
  mask.was_read = true;
  return mask.pixels;
}

std::optional<Tamarind::Channel> HostEmphasisChannel::ReadMask(VDCode property, const GRect& bounds) const {
  intptr_t port = 0;
  if (record_.properties->Get(kVDSignature, property, 0, &port, nullptr) != kVDNoError || port == 0) return {};
  LProgressScope unseen;
  Tamarind::Channel mask = PixelReader(record_, nullptr).ReadPlane(reinterpret_cast<VDChannelPort>(port), unseen);
  if (mask.GetBounds() != bounds) TransformPixels(mask, {mask.GetBounds(), bounds}, int32_t(method_));
  return mask;
}
