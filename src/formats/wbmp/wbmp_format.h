#pragma once

#include "formats/image_format_writer.h"

// Writes a picture of two colours as a wireless bitmap: one bit a pixel, without a palette. The brighter colour becomes
// white.
class CWBMPFormat : public ImageFormatWriter {
 public:
  using ImageFormatWriter::ImageFormatWriter;

  // The file has no place for records.
  bool HasImageResources() const override { return false; }
  ImageResources GetImageResources() const override { return CFileFormat::GetImageResources(); }
  void SetImageResources(const ImageResources&) override {}

  void WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress,
                  std::string_view comment) override;
};
