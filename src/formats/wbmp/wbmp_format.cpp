#include "formats/wbmp/wbmp_format.h"

#include <vector>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

namespace {

// Seven bits a byte, the highest first; all bytes but the last have the top bit set.
void WriteMultiByteNumber(SWriteStream& stream, uint32_t number) {
  int shift = 28;
  while (shift > 0 && number >> shift == 0) shift -= 7;
  for (; shift > 0; shift -= 7) stream.WriteByte(uint8_t(0x80 | (number >> shift & 0x7F)));
  stream.WriteByte(uint8_t(number & 0x7F));
}

int Brightness(NativeQuad color) { return (1802 * color.blue + 9667 * color.green + 4915 * color.red + 8192) >> 14; }

}  // namespace

void CWBMPFormat::WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress, std::string_view) {
  NanoTrellis::Require(image.GetLayerCount() <= 1);
  const Tamarind::IndexedLayer& layer = GetIndexedLayer(image);
  const auto& palette = layer.GetPalette();
  NanoTrellis::Require(palette.size() == 2);
  const uint8_t white = Brightness(palette[0]) > Brightness(palette[1]) ? 0 : 1;

  stream.WriteByte(0);  // type: black and white, uncompressed
  stream.WriteByte(0);  // no extensions
  WriteMultiByteNumber(stream, uint32_t(image.GetWidth()));
  WriteMultiByteNumber(stream, uint32_t(image.GetHeight()));

  const Tamarind::Channel indexes = layer.GetIndexChannel();
  std::vector<uint8_t> row(size_t(image.GetWidth())), bits((row.size() + 7) / 8);
  for (int32_t y = 0; y < image.GetHeight(); ++y) {
    indexes.ReadPixels({0, y, image.GetWidth(), y + 1}, row.data(), ptrdiff_t(row.size()));
    std::fill(bits.begin(), bits.end(), uint8_t(0));
    for (size_t x = 0; x < row.size(); ++x)
      if (row[x] == white) bits[x / 8] |= uint8_t(0x80 >> x % 8);
    stream.WriteBytes(bits);
    progress.SetProgress(double(y + 1) / image.GetHeight());
  }
}
