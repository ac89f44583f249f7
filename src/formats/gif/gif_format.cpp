#include "formats/gif/gif_format.h"

#include "formats/optimized_layer_store.h"
#include "foundation/exceptions.h"
#include "foundation/text/encoding_mapper.h"
#include "framework/core/property_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"

namespace {

std::string MakeComment(std::string_view mark, const NanoTrellis::UnicodeString& text) {
  return text.IsEmpty() ? std::string() : std::string(mark) + WStringToWindowsLatin(text.UTF16());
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
  const int32_t width = image.GetWidth(), height = image.GetHeight();
  const std::vector<uint8_t> indexes = ReadIndexes(GetIndexedLayer(image), width, height);
  GifWriter writer(stream);
  WriteStart(writer, width, height, 1, comment);
  const GifFrame frame = {image.GetBounds(), GifDisposal::kNone, 0, transparent_index_, settings_.interlaced};
  writer.WriteFrame(frame, {indexes.data(), width}, GetGifColorBits(size_t(colors_.GetCount())), &progress);
  writer.WriteEnd();
}

void CGIFFormat::WriteAnimation(const OptimizedLayerStore& frames, const CImage& document, FrameSetID timing,
                                SWriteStream& stream, LProgressScope& progress, std::string_view comment) {
  const auto get_image = [&](int32_t frame) -> const CImage& {
    const OptimizedLayerStore::ImageRef image = frames.Get(kDefaultSliceGroup, frame);
    if (!image) NanoTrellis::ThrowNullPointerException();
    return *image;
  };
  RequireSides(get_image(0), kMaxGifSide);
  const int32_t width = get_image(0).GetWidth(), height = get_image(0).GetHeight();
  const Tamarind::Animation& animation = Tamarind::GetAnimation(document);

  GifAnimationOptions options;
  options.crop_to_changes = GetGlobalProperties().GetBoolean(Atom("UseBoundingBoxOptimization"), true);
  options.thin_out_repetition = GetGlobalProperties().GetBoolean(Atom("UseRedundantPixelRemovalOptimization"), true);
  options.interlaced = settings_.interlaced;
  options.transparent_index = transparent_index_;
  options.color_bits = GetGifColorBits(size_t(colors_.GetCount()));

  GifWriter writer(stream);
  WriteStart(writer, width, height, animation.GetLoopCount(timing), comment);
  const auto get_frame = [&](int32_t frame) {
    const CImage& image = get_image(frame);
    return AnimationFrame{ReadIndexes(GetIndexedLayer(image), image.GetWidth(), image.GetHeight()),
                          animation.GetFrameDelay(frame, timing), animation.GetFrameDisposal(frame, timing)};
  };
  WriteGifFrames(stream, width, height, frames.GetFrameCount(kDefaultSliceGroup), options, get_frame, progress);
  writer.WriteEnd();
}
