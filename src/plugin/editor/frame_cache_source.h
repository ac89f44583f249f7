#pragma once

#include "imaging/core/animation/frame_renderer.h"
#include "imaging/pixels/scaling/resample_channel.h"
#include "plugin/editor/pixel_reader.h"

// Frames as the editor renders them, in the size of the export.
class VDFrameCacheSource : public Tamarind::FrameRenderer {
 public:
  VDFrameCacheSource(const VDExportRecord& record, const VDAnimationSuite* animation, const GRect& bounds,
                     ResampleMethod method)
      : reader_(record, animation),
        document_(GRect::FromSize(record.image_width, record.image_height)),
        bounds_(bounds),
        method_(method) {}

  Tamarind::ImageTileArray RenderFrame(int32_t frame, FrameSetID frame_set, LProgressScope* progress) override;

 private:
  PixelReader reader_;
  GRect document_;
  GRect bounds_;
  ResampleMethod method_;
};
