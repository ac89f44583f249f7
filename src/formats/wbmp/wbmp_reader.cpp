#include "formats/wbmp/wbmp_reader.h"

#include <limits>

#include "imaging/core/image/image.h"

namespace {

// Seven bits a byte, the highest first; all bytes but the last have the top bit set.
uint32_t ReadMultiByteNumber(SReadStream& stream) {
  uint64_t number = 0;
  uint8_t byte;
  do {
    byte = stream.ReadByte();
    number = number << 7 | (byte & 0x7F);
    if (number > std::numeric_limits<uint32_t>::max()) ThrowUnknownFormat();
  } while (byte & 0x80);
  return uint32_t(number);
}

}  // namespace

void WbmpReader::ReadHeader() {
  SReadStream& source = GetSource();
  const uint8_t type = source.ReadByte(), extensions = source.ReadByte();
  if (type != 0 || extensions != 0) ThrowUnknownFormat();
  const uint32_t width = ReadMultiByteNumber(source);
  SetSize(width, ReadMultiByteNumber(source));
}

void WbmpReader::ReadImage(CImage& image, LProgressScope& progress) {
  Tamarind::ImageTileArray pixels(image.GetBounds(), image.GetColorSpace(), 255, 255, true);
  std::vector<uint8_t> row(static_cast<size_t>(width_)), bits((row.size() + 7) / 8);
  for (int32_t y = 0; y < height_; ++y) {
    GetSource().ReadBytes(bits);
    for (size_t x = 0; x < row.size(); ++x) row[x] = (bits[x / 8] & (0x80 >> x % 8)) ? 255 : 0;
    for (int i = 0; i < pixels.GetColorChannelCount(); ++i)
      pixels.GetChannel(i).WritePixels({0, y, width_, y + 1}, row.data(), width_);
    progress.SetProgress(double(y + 1) / height_);
  }
  AddLayer(image, pixels);
}
