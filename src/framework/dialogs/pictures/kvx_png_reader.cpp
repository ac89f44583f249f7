/*
 * Decodes a PNG straight into an image of the dialog manager, with no buffer in between here. The
 * PNG reader drives the handler: BeginImage makes the image, WriteRows fills areas of it, and
 * TakeImage moves it out when reading is over.
 */
#include "framework/dialogs/pictures/kvx_png_reader.h"

#include <new>

#include "foundation/exceptions.h"
#include "foundation/png/ui_png_reader.h"
#include "foundation/streams/read_stream.h"

namespace {

class KVXImageDataHandler : public Trellis::IPNGDataHandler {
 public:
  KVXImage TakeImage() { return std::move(image_); }

  void BeginImage(int32_t width, int32_t height, bool has_alpha) override {
    try {
      image_ = KVXImage(width, height, has_alpha);
    } catch (const std::bad_alloc&) {
      NanoTrellis::ThrowOperationFailedText("$$$/Err/Trellis/PNGReader/KVXError=KVX returned an error.");
    }
  }

  void WriteRows(const GRect& area, const uint8_t* source, bool has_alpha, size_t row_bytes,
                 size_t pixel_step) override {
    NanoTrellis::Require(image_.GetBounds().Contains(area));
    for (int32_t y = area.top; y < area.bottom; ++y, source += row_bytes) {
      const uint8_t* samples = source;
      for (NativeQuad& pixel : image_.GetRow(y).subspan(area.left, area.Width())) {
        // Samples come red first, pixels are stored blue first. Without alpha the pixel is made
        // opaque and samples[3] stays unread: with a step of 3 it is the next pixel's red.
        pixel = {samples[2], samples[1], samples[0], has_alpha ? samples[3] : uint8_t(255)};
        samples += pixel_step;
      }
    }
  }

 private:
  KVXImage image_;
};

}  // namespace

KVXImage ReadPNGToKVXImage(FilePort& port) {
  SReadStream stream(port, std::endian::big);
  KVXImageDataHandler handler;
  ReadPNGImage(stream, handler);
  return handler.TakeImage();
}
