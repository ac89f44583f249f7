#pragma once

#include "formats/image_format_writer.h"
#include "formats/jpeg/jpeg_segments.h"
#include "imaging/pixels/tiles/channel.h"

struct JpegSettings;

// Writes a picture as JPEG.
class CJPEGFormat : public ImageFormatWriter {
 public:
  using ImageFormatWriter::ImageFormatWriter;
  void WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress,
                  std::string_view comment) override;

  bool HasColorProfile() const override { return profile_ != nullptr; }
  MemBlockRef GetColorProfile() const override { return profile_; }
  void SetColorProfile(const MemBlockRef& profile) override { profile_ = profile; }

  // Steers the quality pixel by pixel: full where the channel is 255, `floor_percent` of it where it is 0. The image's
  // top-left corner stands at `origin` of the channel.
  void SetQualityModulation(const Tamarind::Channel& channel, int32_t floor_percent, GPoint origin);

 private:
  JpegSettings MakeCodecSettings() const;
  JpegSegments MakeSegments() const;

  MemBlockRef profile_;
  bool modulated_ = false;
  Tamarind::Channel modulation_;
  int32_t floor_percent_ = 0;
  GPoint modulation_origin_;
};
