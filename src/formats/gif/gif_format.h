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

  // For frames with loss: the rectangle that each of them was quantized for.
  void SetFrameAreas(std::vector<GRect> areas) { areas_ = std::move(areas); }

  // Only the frames of such a file, each with its header; and a file around them.
  void WriteFrames(const OptimizedLayerStore& frames, const CImage& document, FrameSetID timing, SWriteStream& stream,
                   LProgressScope& progress) const;
  void WriteEncodedFrames(std::span<const uint8_t> frames, int32_t width, int32_t height, int32_t loops,
                          SWriteStream& stream) const;

 private:
  void WriteStill(const CImage& image, SWriteStream& stream, LProgressScope& progress) const;
  void WriteStart(GifWriter& writer, int32_t width, int32_t height, int32_t loops, std::string_view comment) const;

  const ColorTable colors_;
  const std::optional<uint8_t> transparent_index_;
  std::vector<GRect> areas_;
};

// Whether the user wants frames to cover only what changes, and to leave out pixels that are shown already.
bool CropsFramesToChanges();
bool LeavesOutRepetition();

// The size of everything in a GIF file but its frames and XMP.
int64_t EstimateGIFOverhead(const ColorTable& colors, const NanoTrellis::UnicodeString& caption,
                            const NanoTrellis::UnicodeString& copyright, int32_t loops);
