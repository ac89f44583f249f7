#include "formats/jpeg/codec/targa_header.h"

#include <array>

#include "foundation/byte_order.h"

void JPEGWriteTargaHeader(SWriteStream& stream, OutputHeaderKind kind, int width, int height, int components) {
  if (kind != OutputHeaderKind::kTarga) return;
  constexpr size_t kTypeAt = 2, kWidthAt = 12, kHeightAt = 14, kPixelBitsAt = 16;
  constexpr uint8_t kColorType = 2, kGrayType = 3;
  std::array<uint8_t, 18> header{};
  header[kTypeAt] = components == 1 ? kGrayType : kColorType;
  StoreLittle(&header[kWidthAt], uint16_t(width));
  StoreLittle(&header[kHeightAt], uint16_t(height));
  header[kPixelBitsAt] = uint8_t(8 * components);
  stream.WriteBytes(header);
}
