#pragma once

#include "formats/image_format_reader.h"

// Reads a wireless bitmap as black and white pixels.
class WbmpReader : public ImageFormatReader {
 public:
  bool HasImageResources() const override { return false; }  // the file has no place for any
  ImageResources GetImageResources() const override { return CFileFormat::GetImageResources(); }
  void ReadImage(CImage& image, LProgressScope& progress) override;
  CFileFormatInfo DescribeFile() const override { return MakeInfo(FileFormat::kWBMP); }

 protected:
  void ReadHeader() override;
};
