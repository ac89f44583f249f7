#pragma once

#include "formats/image_format_reader.h"

// Reads a wireless bitmap as black and white pixels.
class WbmpReader : public ImageFormatReader {
 public:
  void ReadImage(CImage& image, LProgressScope& progress) override;
  CFileFormatInfo DescribeFile() const override { return MakeInfo(FileFormat::kWBMP); }

 protected:
  void ReadHeader() override;
};
