#include "imaging/colour/gray_color_space.h"

#include "imaging/core/pixels/image_tile.h"

namespace Tamarind {

const GrayColorSpace* GrayColorSpace::Instance() {
  static const GrayColorSpace space;
  return &space;
}

void GrayColorSpace::SetPixelColor(const Color& color, ImageTile& pixel) const { pixel.Fill(color.GetGray8(), 255); }

void GrayColorSpace::GetBlackAndWhite(ImageTile& black, ImageTile& white) const {
  black.Fill(0, 255);
  white.Fill(255, 255);
}

void GrayColorSpace::ExtractGray(const ImageTile& source, ChannelBuffer& gray) const {
  source.CopyChannelToBuffer(gray, 0);
}

void GrayColorSpace::PackPixels(const ImageTile& source, NativeQuad* pixels, ptrdiff_t row_bytes) const {
  for (int32_t y = 0; y < source.GetHeight(); ++y) {
    const uint8_t* gray = source.GetPlane(0) + y * source.GetRowBytes();
    const uint8_t* alpha = source.HasMask() ? source.GetMask() + y * source.GetRowBytes() : nullptr;
    auto* row = reinterpret_cast<NativeQuad*>(reinterpret_cast<uint8_t*>(pixels) + y * row_bytes);
    for (int32_t x = 0; x < source.GetWidth(); ++x) {
      row[x] = {gray[x], gray[x], gray[x], alpha ? alpha[x] : uint8_t{255}};
    }
  }
}

}  // namespace Tamarind
