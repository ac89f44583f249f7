/*
 * Builds small paletted pictures for tests and writes pictures out as the bytes of a file. A color
 * table is passed to MakeIndexedImage, which fills one indexed layer row by row from a callback.
 * WriteImage hands a picture to Write, which sets up the format, a port in memory and a stream
 * around a callback, and returns what has reached the port.
 */
#include "tests/formats/sample_images.h"

#include "foundation/streams/memory_port.h"
#include "imaging/core/layers/indexed_layer.h"

ColorTable MakePalette(int count, int transparent_index) {
  ColorTable table;
  // The components wrap at 256: entry 37 starts with 3, since 37 * 7 = 259. The third one is i
  // itself, so up to 256 entries stay distinct.
  for (int i = 0; i < count; ++i)
    table.Append({uint8_t(i * 7), uint8_t(255 - i), uint8_t(i), uint8_t(i == transparent_index ? 0 : 255)});
  return table;
}

std::shared_ptr<CImage> MakeIndexedImage(int width, int height, const ColorTable& colors, const IndexAt& index_at) {
  Tamarind::Channel indexes(GRect::FromSize(width, height));
  std::vector<uint8_t> row(static_cast<size_t>(width));
  for (int y = 0; y < height; ++y) {
    // An index is cut to eight bits, so 256 would become 0.
    for (int x = 0; x < width; ++x) row[size_t(x)] = uint8_t(index_at(x, y));
    indexes.WritePixels({0, y, width, y + 1}, row.data(), width);
  }
  auto image = std::make_shared<CImage>(width, height);
  const auto palette = colors.GetColors();
  image->AddLayer(std::make_unique<Tamarind::IndexedLayer>(
      indexes, Tamarind::IndexedLayer::Palette(palette.begin(), palette.end())));
  return image;
}

std::vector<uint8_t> Write(const TargetSettings& settings, const ColorTable& colors,
                           const std::function<void(CFileFormat&, SWriteStream&, LProgressScope&)>& write,
                           const FormatMetadata& metadata) {
  const auto format = CreateFormatForTarget(settings, metadata, nullptr, colors);
  MemBlockPort port;
  SWriteStream stream(port, GetFormatDescription(settings.file_format).byte_order);
  LProgressScope progress;
  write(*format, stream, progress);
  // Finish comes before the block is read, so that nothing the stream may still hold is missing
  // from the result.
  stream.Finish();
  const auto bytes = port.GetBlock()->GetBytes();
  return {bytes.begin(), bytes.end()};
}

std::vector<uint8_t> WriteImage(const TargetSettings& settings, const ColorTable& colors, const CImage& image,
                                const FormatMetadata& metadata) {
  return Write(
      settings, colors,
      [&](CFileFormat& format, SWriteStream& stream, LProgressScope& progress) {
        format.WriteImage(image, stream, progress);
      },
      metadata);
}
