#include "imaging/pixels/scaling/transform_pixels.h"

#include "imaging/pixels/scaling/transform_handles.h"

void TransformPixels(Tamarind::Channel& channel, const RectMapping& mapping, int32_t interpolation,
                     LProgressScope* progress) {
  Tamarind::ScalingTransform(mapping.source, mapping.target).TransformPixels(channel, interpolation, true, 0, progress);
}
