#include "formats/gif/gif_writer.h"

#include <algorithm>
#include <bit>

#include "formats/gif/code_block_writer.h"
#include "formats/gif/lzw_encoder.h"
#include "foundation/streams/memory_port.h"

namespace {

constexpr size_t kMaxBlock = 255;

void WriteIndexes(SWriteStream& out, const GifFrame& frame, IndexRows indexes, int color_bits,
                  LProgressScope* progress) {
  const int root_bits = std::max(color_bits, 2);  // the format has no smaller codes
  out.WriteByte(uint8_t(root_bits));
  CodeBlockWriter blocks(out);
  LzwEncoder encoder(root_bits, blocks);
  const int32_t height = frame.rect.Height();
  int32_t done = 0;
  ForEachGifRow(height, frame.interlaced, [&](int32_t y) {
    encoder.Encode({indexes.first_row + y * indexes.row_bytes, size_t(frame.rect.Width())});
    if (++done % 8 == 0 && progress) progress->SetProgress(double(done) / height);
  });
  encoder.Finish();
  blocks.Finish();
}

}  // namespace

int GetGifColorBits(size_t color_count) {
  return std::max(1, int(std::bit_width(std::max<size_t>(color_count, 1) - 1)));
}

void GifWriter::WriteHeader(int32_t width, int32_t height, std::span<const NativeQuad> palette,
                            std::optional<uint8_t> transparent_index) {
  const int bits = GetGifColorBits(palette.size());
  out_.WriteCString("GIF89a");
  out_.WriteShort(int16_t(width));
  out_.WriteShort(int16_t(height));
  out_.WriteByte(uint8_t(0x80 | (bits - 1) << 4 | (bits - 1)));  // a palette for all frames
  out_.WriteByte(transparent_index.value_or(0));                 // background colour
  out_.WriteByte(0);                                             // square pixels
  for (const NativeQuad& color : palette) {
    out_.WriteByte(color.red);
    out_.WriteByte(color.green);
    out_.WriteByte(color.blue);
  }
  out_.WriteZeros(3 * ((uint64_t(1) << bits) - palette.size()));
}

void GifWriter::WriteLoopCount(int32_t loops) {
  if (loops == 1) return;
  out_.WriteByte(kGifExtension);
  out_.WriteByte(kGifApplicationLabel);
  out_.WriteByte(11);
  out_.WriteCString(kGifLoopApplication);
  out_.WriteByte(3);
  out_.WriteByte(1);
  out_.WriteShort(int16_t(std::clamp(loops - 1, 0, 65535)));  // repetitions
  out_.WriteByte(0);
}

void GifWriter::WriteComment(std::string_view text) {
  if (text.empty()) return;
  out_.WriteByte(kGifExtension);
  out_.WriteByte(kGifCommentLabel);
  for (; !text.empty(); text.remove_prefix(std::min(text.size(), kMaxBlock))) {
    const std::string_view block = text.substr(0, kMaxBlock);
    out_.WriteByte(uint8_t(block.size()));
    out_.WriteCString(block);
  }
  out_.WriteByte(0);
}

// The packet isn't cut into blocks. A reader that takes its bytes for block lengths is led to the end by the countdown.
void GifWriter::WriteXmp(std::span<const uint8_t> packet) {
  if (packet.empty()) return;
  out_.WriteByte(kGifExtension);
  out_.WriteByte(kGifApplicationLabel);
  out_.WriteByte(11);
  out_.WriteCString(kGifXmpApplication);
  out_.WriteBytes(packet);
  out_.WriteByte(1);
  for (int length = 255; length >= 0; --length) out_.WriteByte(uint8_t(length));
  out_.WriteByte(0);
}

void GifWriter::WriteFrameHeader(const GifFrame& frame) {
  out_.WriteByte(kGifExtension);
  out_.WriteByte(kGifControlLabel);
  out_.WriteByte(4);
  out_.WriteByte(uint8_t(uint8_t(frame.disposal) << 2 | frame.transparent_index.has_value()));
  out_.WriteShort(int16_t(std::clamp(frame.delay, 0, 65535)));
  out_.WriteByte(frame.transparent_index.value_or(0));
  out_.WriteByte(0);

  out_.WriteByte(kGifImage);
  for (int32_t number : {frame.rect.left, frame.rect.top, frame.rect.Width(), frame.rect.Height()})
    out_.WriteShort(int16_t(number));
  out_.WriteByte(frame.interlaced ? 0x40 : 0);
}

void GifWriter::WriteFrame(const GifFrame& frame, IndexRows indexes, int color_bits, LProgressScope* progress) {
  WriteFrameHeader(frame);
  WriteIndexes(out_, frame, indexes, color_bits, progress);
}

void GifWriter::WriteEnd() { out_.WriteByte(kGifEnd); }

std::vector<uint8_t> EncodeGifFrame(const GifFrame& frame, IndexRows indexes, int color_bits) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::little);
  GifWriter(stream).WriteFrame(frame, indexes, color_bits);
  stream.Finish();
  const std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  return {bytes.begin(), bytes.end()};
}
