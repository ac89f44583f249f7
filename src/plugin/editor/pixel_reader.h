#pragma once

#include <cstdint>

#include "api/animation_suite.h"
#include "api/export_record.h"
#include "imaging/pixels/tiles/channel.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class LProgressScope;

// Reads the pixels of the editor's document, in its own size and with 8 bits a sample. A mode whose channels are no
// colours gives a chequered pattern. A failure of the editor ends the reading.
class PixelReader {
 public:
  // `animation` may be null; the record must outlive the reader.
  PixelReader(const VDExportRecord& record, const VDAnimationSuite* animation)
      : record_(record), animation_(animation) {}

  // The flattened document, or one frame of it, as RGB with transparency.
  Tamarind::ImageTileArray ReadFrame(int32_t frame, LProgressScope& progress) const;

  // One plane of the document: an alpha channel or a mask.
  Tamarind::Channel ReadPlane(VDChannelPort port, LProgressScope& progress) const;

  // The same for a rectangle inside the document, into rows that lie `row_bytes` apart.
  void ReadRGBARows(int32_t frame, const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes) const;
  void ReadChannelRows(VDChannelPort port, const GRect& rect, uint8_t* samples, ptrdiff_t row_bytes) const;
  // Red and white squares, which stand for pixels that can't be shown.
  static void ReadCheckerRows(const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes);

 private:
  class FrameSource;

  GRect GetBounds() const { return GRect::FromSize(record_.image_width, record_.image_height); }
  void ReadFromPort(VDChannelPort port, const GRect& area, const VDPixelMemory& memory, VDRect& written) const;

  const VDExportRecord& record_;
  const VDAnimationSuite* animation_;
};

// Whether an export takes documents of that mode.
bool IsExportableMode(int32_t image_mode);
