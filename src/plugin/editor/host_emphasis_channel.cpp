#include "plugin/editor/host_emphasis_channel.h"

#include "document/image_document.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "plugin/editor/host_document_records.h"
#include "plugin/editor/pixel_reader.h"

std::optional<Tamarind::Channel> HostEmphasisChannel::MakeChannel(const CImage& image, bool emphasize_text,
                                                                  bool emphasize_vectors) const {
  constexpr VDCode kProperties[] = {kVDPropertyVectorMask, kVDPropertyTextMask, kVDPropertyTextAndVectorMask};
  const size_t which = !emphasize_text ? 0 : emphasize_vectors ? 2 : 1;
  const std::lock_guard lock(mutex_);
  Mask& mask = masks_[which];
  if (!mask.was_read) mask.pixels = ReadMask(kProperties[which]);
  mask.was_read = true;
  const GRect bounds = image.GetBounds();
  if (!mask.pixels || mask.pixels->GetBounds() == bounds) return mask.pixels;
  const ResampleMethod method = document_.GetInterpolationMethod();
  if (!mask.scaled || mask.scaled->GetBounds() != bounds || mask.scaled_by != method) {
    Tamarind::Channel scaled = *mask.pixels;
    Tamarind::ScalingTransform(scaled.GetBounds(), bounds).TransformPixels(scaled, int32_t(method), true, 0);
    mask.scaled = scaled;
    mask.scaled_by = method;
  }
  return mask.scaled;
}

std::optional<Tamarind::Channel> HostEmphasisChannel::ReadMask(VDCode property) const {
  const intptr_t port = GetHostNumber(record_, property).value_or(0);
  if (port == 0) return {};
  LProgressScope unseen;
  return PixelReader(record_, nullptr).ReadPlane(reinterpret_cast<VDChannelPort>(port), unseen);
}
