#pragma once

#include <string>
#include <vector>

#include "formats/image_format_reader.h"
#include "formats/png/png_writer.h"
#include "foundation/png/png_scanlines.h"
#include "target_settings/color_tables/color_table.h"

// Reads a PNG file of any kind. Of 16-bit samples the upper half counts.
class PngReader : public ImageFormatReader {
 public:
  void ReadImage(CImage& image, LProgressScope& progress) override;
  CFileFormatInfo DescribeFile() const override;

 protected:
  void ReadHeader() override;

 private:
  struct Chunk {
    std::string type;
    uint32_t size = 0;
  };

  Chunk ReadChunkStart();
  std::vector<uint8_t> ReadData(const Chunk& chunk);
  Chunk ReadRecords();  // up to the first chunk of the picture's data, which it returns
  std::vector<uint8_t> ReadPictureData(Chunk chunk);
  void ReadPalette(const std::vector<uint8_t>& data);
  void ReadTransparency(const std::vector<uint8_t>& data);
  void ReadText(const std::vector<uint8_t>& data);
  void ReadInternationalText(const std::vector<uint8_t>& data);

  size_t GetRowBytes(int32_t pixels) const;
  void UnpackSamples(const std::vector<uint8_t>& row, std::vector<uint8_t>& samples) const;
  // Writes the pixels of a scanline to their places in the whole row.
  void PlacePixels(const uint8_t* samples, const PngScanline& line, NativeQuad* row) const;

  PngPicture picture_;
  uint8_t bit_depth_ = 8;
  ColorTable colors_;
};
