#pragma once

#include "formats/gif/gif_animation.h"
#include "formats/gif/gif_writer.h"
#include "formats/image_format_writer.h"

// Writes a picture or an animation of indexed layers as GIF. All frames share one palette.
class CGIFFormat : public ImageFormatWriter {
 public:
  // `colors` is the palette of all frames.
  CGIFFormat(const TargetSettings& settings, const FormatMetadata& metadata, const ColorTable& colors);

  void WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress,
                  std::string_view comment) override;
  void WriteAnimation(const OptimizedLayerStore& frames, const CImage& document, FrameSetID timing,
                      SWriteStream& stream, LProgressScope& progress, std::string_view comment) override;

 private:
  void WriteStart(GifWriter& writer, int32_t width, int32_t height, int32_t loops, std::string_view comment) const;

  const ColorTable colors_;
  const std::optional<uint8_t> transparent_index_;
};
