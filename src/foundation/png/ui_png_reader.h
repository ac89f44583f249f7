#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/regions/grect.h"
#include "foundation/streams/file_port.h"
#include "foundation/values/native_quad_buffer.h"

class SReadStream;

// Reads the pictures of dialogs: PNG files in RGB or RGBA, 8 or 16 bits, interlaced or not, corrected for their gamma.
// Grey and indexed pictures are refused with a message. Checksums aren't compared.

namespace Trellis {

// Receives a picture while it is decoded.
class IPNGDataHandler {
 public:
  virtual ~IPNGDataHandler() = default;

  virtual void BeginImage(int32_t width, int32_t height, bool has_alpha) = 0;
  // The pixels of `area`, which lies inside the picture: red, green, blue and perhaps alpha, 8 bits each.
  virtual void WriteRows(const GRect& area, const uint8_t* source, bool has_alpha, size_t row_bytes,
                         size_t pixel_step) = 0;
};

}  // namespace Trellis

// `stream` is big-endian.
void ReadPNGImage(SReadStream& stream, Trellis::IPNGDataHandler& handler, bool* has_alpha = nullptr);

// A failure leaves `buffer` as it was.
void ReadPNGToNativeQuadBuffer(FilePort& port, NativeQuadBuffer& buffer, bool* has_alpha = nullptr);
