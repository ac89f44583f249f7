#include "formats/gif/gif_reader.h"

#include "formats/gif/lzw_decoder.h"
#include "foundation/exceptions.h"
#include "foundation/text/encoding_mapper.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/editing/image_editor.h"
#include "platform/text/text_bytes.h"

namespace {

constexpr uint8_t kHasPalette = 0x80;  // in the packed bytes of the screen and of each picture
constexpr uint8_t kIsInterlaced = 0x40;
constexpr uint8_t kOtherEnd = 0x3C;  // with which some programs end their files

void SkipBlocks(SReadStream& source) {
  while (const uint8_t size = source.ReadByte()) source.Skip(size);
}

std::string ReadBlocks(SReadStream& source) {
  std::string text;
  while (const uint8_t size = source.ReadByte()) text += source.ReadText(size);
  return text;
}

[[noreturn]] void ThrowDecompressionError() {
  NanoTrellis::ThrowOperationFailedText("$$$/Err/Coppice/CLZWCodec/DecompressionError=A decompression error occurred.");
}

std::vector<uint8_t> DecodeIndexes(SReadStream& source, const GifFrame& frame) {
  const size_t width = size_t(frame.rect.Width());
  std::vector<uint8_t> indexes(size_t(frame.rect.Area()));
  LzwDecoder decoder(source);
  bool good = true;
  ForEachGifRow(frame.rect.Height(), frame.interlaced, [&](int32_t y) {
    good = good && decoder.Decode(std::span(indexes).subspan(size_t(y) * width, width));
  });
  if (!good) ThrowDecompressionError();
  return indexes;
}

// Shows the layer, and none that it doesn't know.
CFrameInfo MakeFrameInfo(FrameID id, const GifFrame& frame, const CLayer& layer) {
  CFrameInfo info;
  info.SetID(id);
  info.SetDelay(frame.delay);
  info.SetDisposal(frame.disposal == GifDisposal::kRestoreBackground ? FrameDisposal::kRestoreBackground
                                                                     : FrameDisposal::kLeave);
  CLayerSettings shown = layer.GetSettings();
  shown.SetVisible(true);
  info.SetLayerSettings(layer.GetLayerID(), shown);
  return info;
}

}  // namespace

void GifReader::ReadHeader() {
  SReadStream& source = GetSource();
  const std::string signature = source.ReadText(6);
  if (signature != "GIF89a" && signature != "GIF87a") ThrowUnknownFormat();
  GRect screen;
  screen.right = source.ReadUShort();
  screen.bottom = source.ReadUShort();
  const uint8_t packed = source.ReadByte();
  source.Skip(2);  // background colour and shape of the pixels
  const ColorTable global_colors = ReadColorTable(packed);
  colors_ = global_colors;

  for (;;) {
    switch (source.ReadByte()) {
      case 0:  // an empty block too many
        continue;
      case kGifExtension:
        ReadExtension();
        continue;
      case kGifImage:
        ReadFrame(global_colors);
        screen.UnionWith(frames_.back().rect);  // some files promise less than they hold
        continue;
      case kGifEnd:
      case kOtherEnd:
        return SetSize(uint32_t(screen.right), uint32_t(screen.bottom));
      default:
        ThrowUnknownFormat();
    }
  }
}

ColorTable GifReader::ReadColorTable(uint8_t packed) {
  if (!(packed & kHasPalette)) return {};
  ColorTable colors;
  for (int count = 2 << (packed & 7); count > 0; --count) {
    uint8_t rgb[3];
    GetSource().ReadBytes(rgb);
    colors.Append({.blue = rgb[2], .green = rgb[1], .red = rgb[0], .alpha = 255});
  }
  return colors;
}

void GifReader::ReadExtension() {
  switch (GetSource().ReadByte()) {
    case kGifControlLabel:
      return ReadControl();
    case kGifCommentLabel:
      return ReadComment();
    case kGifApplicationLabel:
      return ReadApplication();
    default:
      SkipBlocks(GetSource());
  }
}

void GifReader::ReadControl() {
  const std::string control = ReadBlocks(GetSource());
  if (control.size() < 4) return;
  SReadStream fields(platform::AsBytes(control), std::endian::little);
  const uint8_t packed = fields.ReadByte();
  next_frame_.disposal = GifDisposal(packed >> 2 & 7);
  next_frame_.delay = fields.ReadUShort();
  next_frame_.transparent_index.reset();
  if (packed & 1) next_frame_.transparent_index = fields.ReadByte();
}

namespace {

// Text of Windows' encoding is hardly ever UTF-8 by chance.
std::u16string DecodeComment(std::string_view text) {
  try {
    return NanoTrellis::UTF8ToUTF16(text);
  } catch (const NanoTrellis::OperationFailedException&) {
    return WindowsLatinToWString(text);
  }
}

}  // namespace

void GifReader::ReadComment() {
  const std::string comment = ReadBlocks(GetSource());
  for (const auto& [mark, text] : {std::pair(kGifCaptionMark, &caption_), {kGifCopyrightMark, &copyright_}}) {
    if (!comment.starts_with(mark)) continue;
    *text = DecodeComment(std::string_view(comment).substr(mark.size()));
    has_metadata_ = true;
  }
}

void GifReader::ReadApplication() {
  SReadStream& source = GetSource();
  const std::string name = source.ReadCountedString();
  if (name.empty()) return;
  if (name == kGifXmpApplication) {
    // The packet isn't cut into blocks: its bytes lead into the countdown behind it, which ends where the blocks end.
    constexpr uint64_t kCountdown = 257;
    const uint64_t start = source.GetPosition();
    SkipBlocks(source);
    const uint64_t end = source.GetPosition(), size = end - 1 - start;
    if (size <= kCountdown) return;
    source.SetPosition(start);
    resources_.Set(ResourceID::kXMP, VMBuffer(source.ReadBlock(size - kCountdown)));
    source.SetPosition(end);
    has_metadata_ = true;
    return;
  }
  const std::string data = ReadBlocks(source);
  if (name == kGifLoopApplication && data.size() == 3 && data[0] == 1) {
    const int repetitions = uint8_t(data[1]) | uint8_t(data[2]) << 8;
    loops_ = repetitions > 0 ? repetitions + 1 : 0;
  }
}

void GifReader::ReadFrame(const ColorTable& global_colors) {
  SReadStream& source = GetSource();
  Frame frame{next_frame_, global_colors};
  next_frame_ = {};
  frame.rect.left = source.ReadUShort();
  frame.rect.top = source.ReadUShort();
  frame.rect.right = frame.rect.left + source.ReadUShort();
  frame.rect.bottom = frame.rect.top + source.ReadUShort();
  const uint8_t packed = source.ReadByte();
  frame.interlaced = (packed & kIsInterlaced) != 0;
  if (packed & kHasPalette) frame.colors = colors_ = ReadColorTable(packed);
  frame.data_position = source.GetPosition();
  source.Skip(1);  // the smallest size of a code
  SkipBlocks(source);
  frame.data_size = source.GetPosition() - frame.data_position;
  // A code stands for fewer pixels than there are codes: little data can't fill a large picture.
  if (uint64_t(frame.rect.Area()) > frame.data_size * 8 * kMaxCodes) ThrowDecompressionError();
  frames_.push_back(std::move(frame));
}

void GifReader::ReadImage(CImage& image, LProgressScope& progress) {
  if (frames_.empty()) return;
  Tamarind::ImageTileArray canvas(image.GetBounds(), image.GetColorSpace(), 255, 0, true);
  Tamarind::Animation::Frames frames;
  CFrameSet frame_set{.loop_count = loops_};
  for (size_t i = 0; i < frames_.size(); ++i) {
    const Frame& frame = frames_[i];
    const Tamarind::ImageTileArray before = canvas;
    DrawFrame(frame, canvas);
    auto layer = std::make_unique<Tamarind::PixelLayer>(canvas, MakeNumberedLayerName(int32_t(i) + 1));
    layer->SetVisible(i == 0);
    const FrameID id{int32_t(i)};
    frame_set.frames.push_back(id);
    frames[id] = MakeFrameInfo(id, frame, image.AddLayer(std::move(layer)));

    if (frame.disposal == GifDisposal::kRestoreBackground) canvas.FillRect(frame.rect, 255, 0);
    if (frame.disposal == GifDisposal::kRestorePrevious) canvas = before;
    progress.SetProgress(double(i + 1) / double(frames_.size()));
  }
  Tamarind::GetAnimation(image).SetFrameMaps(std::move(frames), {{kDocumentFrameSet, frame_set}},
                                             {{kDocumentFrameSet, 0}}, kDocumentFrameSet);
  if (Tamarind::ImageEditor* editor = Tamarind::FindImageEditor(image))
    editor->SelectOnlyLayerAt(image.GetLayerCount() - 1);
}

void GifReader::DrawFrame(const Frame& frame, Tamarind::ImageTileArray& canvas) {
  if (frame.rect.IsEmpty()) return;
  GetSource().SetPosition(frame.data_position);
  const std::vector<uint8_t> indexes = DecodeIndexes(GetSource(), frame);
  const ptrdiff_t row_bytes = ptrdiff_t(frame.rect.Width()) * ptrdiff_t(sizeof(NativeQuad));
  std::vector<NativeQuad> pixels(indexes.size());
  canvas.ReadInterleaved(frame.rect, pixels.data(), row_bytes);
  for (size_t i = 0; i < indexes.size(); ++i)
    if (indexes[i] != frame.transparent_index) pixels[i] = frame.colors.GetColor(indexes[i]);
  canvas.WriteInterleaved(frame.rect, pixels.data(), row_bytes);
}

CFileFormatInfo GifReader::DescribeFile() const {
  CFileFormatInfo info = MakeInfo(FileFormat::kGIF);
  info.settings.reduction_algorithm = ReductionAlgorithm::kCustom;
  info.settings.color_table = colors_;
  info.settings.SetTransparency(false);
  if (frames_.empty()) return info;
  const Frame& last = frames_.back();
  info.settings.interlaced = last.interlaced;
  if (last.transparent_index) {
    info.settings.SetTransparency(true);
    if (*last.transparent_index < colors_.GetCount()) {
      NativeQuad color = colors_.GetColor(*last.transparent_index);
      color.alpha = 0;
      info.settings.color_table.SetColor(*last.transparent_index, color);
    }
  }
  return info;
}
