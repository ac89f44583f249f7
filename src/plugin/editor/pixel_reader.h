#pragma once

#include <cstdint>

#include "api/animation_suite.h"
#include "api/export_record.h"
#include "imaging/core/pixels/channel.h"
#include "imaging/core/pixels/image_tile_array.h"

class LProgressScope;

// Reads the pixels of the editor's document, in its own size. A failure of the editor ends the reading.
class PixelReader {
 public:
  // `animation` may be null; the record must outlive the reader.
  PixelReader(const VDExportRecord& record, const VDAnimationSuite* animation)
      : record_(record), animation_(animation) {}

  static bool CanRead(int32_t image_mode);

  // The flattened document, or one frame of it, as RGB with transparency.
  Tamarind::ImageTileArray ReadFrame(int32_t frame, LProgressScope& progress) const;

  // One plane of the document: an alpha channel or a mask.
  Tamarind::Channel ReadPlane(VDChannelPort port, LProgressScope& progress) const;

 private:
  class FrameSource;

  GRect GetBounds() const { return GRect::FromSize(record_.image_width, record_.image_height); }
  void ReadFromPort(VDChannelPort port, const GRect& area, const VDPixelMemory& memory, VDRect& written) const;

  const VDExportRecord& record_;
  const VDAnimationSuite* animation_;
};
