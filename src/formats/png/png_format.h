#pragma once

#include "formats/image_format_writer.h"
#include "formats/png/png_writer.h"

// Writes a picture as PNG: an indexed layer with its palette (PNG-8), a pixel layer in true colour (PNG-24).
class CPNGFormat : public ImageFormatWriter {
 public:
  using ImageFormatWriter::ImageFormatWriter;
  void WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress,
                  std::string_view comment) override;

  void SetPixelsPerMeter(uint32_t count) { pixels_per_meter_ = count; }  // 0, as at first, for a file that doesn't say

 private:
  void WriteStart(PngWriter& writer, const PngPicture& picture) const;
  void WriteIndexes(PngWriter& writer, const CImage& image, LProgressScope& progress) const;
  void WriteTrueColor(PngWriter& writer, const CImage& image, LProgressScope& progress) const;

  uint32_t pixels_per_meter_ = 0;
};
