#include "formats/gif/gif_format.h"

#include "formats/optimized_layer_store.h"
#include "foundation/exceptions.h"
#include "foundation/streams/counting_port.h"
#include "foundation/text/encoding_mapper.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/pixels/tiles/channel_bands.h"

namespace {

// The format names no encoding. Most programs expect Windows' or UTF-8.
std::string MakeComment(std::string_view mark, const NanoTrellis::UnicodeString& text) {
  if (text.IsEmpty()) return {};
  bool is_lossy = false;
  const std::string latin = WStringToWindowsLatin(text.UTF16(), &is_lossy);
  return std::string(mark) + (is_lossy ? text.UTF8() : latin);
}

void WriteTexts(GifWriter& writer, const NanoTrellis::UnicodeString& caption,
                const NanoTrellis::UnicodeString& copyright) {
  writer.WriteComment(MakeComment(kGifCaptionMark, caption));
  writer.WriteComment(MakeComment(kGifCopyrightMark, copyright));
}

std::vector<uint8_t> ReadIndexes(const Tamarind::IndexedLayer& layer, int32_t width, int32_t height) {
  std::vector<uint8_t> indexes(size_t(width) * size_t(height));
  layer.GetIndexChannel().ReadPixels(GRect::FromSize(width, height), indexes.data(), width);
  return indexes;
}

const CImage& GetFrameImage(const OptimizedLayerStore& frames, int32_t frame) {
  const OptimizedLayerStore::ImageRef image = frames.Get(kDefaultSliceGroup, frame);
  if (!image) NanoTrellis::ThrowNullPointerException();
  return *image;
}

}  // namespace

CGIFFormat::CGIFFormat(const TargetSettings& settings, const FormatMetadata& metadata, const ColorTable& colors)
    : ImageFormatWriter(settings, metadata), colors_(colors), transparent_index_(FindTransparentIndex(colors)) {}

void CGIFFormat::WriteStart(GifWriter& writer, int32_t width, int32_t height, int32_t loops,
                            std::string_view comment) const {
  writer.WriteHeader(width, height, colors_.GetColors(), transparent_index_);
  writer.WriteLoopCount(loops);
  WriteTexts(writer, GetCaption(), GetCopyright());
  writer.WriteXmp(GetXmpPacket());
  writer.WriteComment(comment);
}

void CGIFFormat::WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress,
                            std::string_view comment) {
  RequireSides(image, kMaxGifSide);
  GifWriter writer(stream);
  WriteStart(writer, image.GetWidth(), image.GetHeight(), 1, comment);
  WriteStill(image, stream, progress);
  writer.WriteEnd();
}

void CGIFFormat::WriteStill(const CImage& image, SWriteStream& stream, LProgressScope& progress) const {
  LProgressScope reading(&progress, 0.05);
  const auto indexes = ReadChannelInBands(GetIndexedLayer(image).GetIndexChannel(), image.GetBounds(),
                                          Tamarind::EdgeMode::kFail, reading);
  LProgressScope coding(&progress);
  const GifFrame frame = {image.GetBounds(), GifDisposal::kNone, 0, transparent_index_, settings_.interlaced};
  GifWriter(stream).WriteFrame(frame, {indexes.get(), image.GetWidth()}, GetGifColorBits(size_t(colors_.GetCount())),
                               &coding);
}

void CGIFFormat::WriteAnimation(const OptimizedLayerStore& frames, const CImage& document, FrameSetID timing,
                                SWriteStream& stream, LProgressScope& progress, std::string_view comment) {
  const CImage& first = GetFrameImage(frames, 0);
  RequireSides(first, kMaxGifSide);
  GifWriter writer(stream);
  WriteStart(writer, first.GetWidth(), first.GetHeight(), Tamarind::GetAnimation(document).GetLoopCount(timing),
             comment);
  WriteFrames(frames, document, timing, stream, progress);
  writer.WriteEnd();
}

void CGIFFormat::WriteFrames(const OptimizedLayerStore& frames, const CImage& document, FrameSetID timing,
                             SWriteStream& stream, LProgressScope& progress) const {
  const CImage& first = GetFrameImage(frames, 0);
  const int32_t count = frames.GetFrameCount(kDefaultSliceGroup);
  if (count == 1) return WriteStill(first, stream, progress);

  GifAnimationOptions options;
  options.crop_to_changes = CropsFramesToChanges();
  options.thin_out_repetition = LeavesOutRepetition();
  options.interlaced = settings_.interlaced;
  options.transparent_index = transparent_index_;
  options.color_bits = GetGifColorBits(size_t(colors_.GetCount()));

  const Tamarind::Animation& animation = Tamarind::GetAnimation(document);
  const auto get_frame = [&](int32_t frame) {
    const CImage& image = GetFrameImage(frames, frame);
    return AnimationFrame{ReadIndexes(GetIndexedLayer(image), image.GetWidth(), image.GetHeight()),
                          animation.GetFrameDelay(frame, timing), animation.GetFrameDisposal(frame, timing),
                          size_t(frame) < areas_.size() ? areas_[size_t(frame)] : GRect()};
  };
  WriteGifFrames(stream, first.GetWidth(), first.GetHeight(), count, options, get_frame, progress);
}

void CGIFFormat::WriteEncodedFrames(std::span<const uint8_t> frames, int32_t width, int32_t height, int32_t loops,
                                    SWriteStream& stream) const {
  GifWriter writer(stream);
  WriteStart(writer, width, height, loops, {});
  stream.WriteBytes(frames);
  writer.WriteEnd();
}

bool CropsFramesToChanges() { return GetTransientProperties().GetBoolean("UseBoundingBoxOptimization", true); }
bool LeavesOutRepetition() { return GetTransientProperties().GetBoolean("UseRedundantPixelRemovalOptimization", true); }

int64_t EstimateGIFOverhead(const ColorTable& colors, const NanoTrellis::UnicodeString& caption,
                            const NanoTrellis::UnicodeString& copyright, int32_t loops) {
  CountingPort port;
  SWriteStream stream(port, std::endian::little);
  GifWriter writer(stream);
  writer.WriteHeader(1, 1, colors.GetColors(), std::nullopt);
  writer.WriteLoopCount(loops);
  WriteTexts(writer, caption, copyright);
  writer.WriteEnd();
  stream.Finish();
  return int64_t(port.GetLength());
}
