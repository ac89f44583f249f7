#pragma once

#include <optional>
#include <vector>

#include "formats/image_format_reader.h"
#include "formats/jpeg/codec/jpeg_decoder.h"

// Reads a JPEG file. The picture can be read once, into an image or into tiles.
class JpegReader : public ImageFormatReader {
 public:
  void ReadImage(CImage& image, LProgressScope& progress) override;
  void DecodeIntoTiles(Tamarind::ImageTileArray& tiles, LProgressScope& progress) override;
  CFileFormatInfo DescribeFile() const override;

  bool HasColorProfile() const override { return profile_ != nullptr; }
  MemBlockRef GetColorProfile() const override { return profile_; }

 protected:
  void ReadHeader() override;

 private:
  void WritePixels(Tamarind::ImageTileArray& tiles, LProgressScope& progress) const;

  std::vector<uint8_t> file_;
  std::optional<JpegDecoder> decoder_;
  int32_t quality_ = 60;
  MemBlockRef profile_;
};
