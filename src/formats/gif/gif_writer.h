#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "formats/gif/gif_frame.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/native_quad.h"
#include "framework/core/progress_scope.h"

// The palette indexes of a frame's rectangle.
struct IndexRows {
  const uint8_t* first_row;
  ptrdiff_t row_bytes;
};

// Bits of an index into a palette, at least 1.
int GetGifColorBits(size_t color_count);

// Writes a GIF file block by block; the stream's byte order must be little-endian.
class GifWriter {
 public:
  explicit GifWriter(SWriteStream& out) : out_(out) {}

  void WriteHeader(int32_t width, int32_t height, std::span<const NativeQuad> palette,
                   std::optional<uint8_t> transparent_index);
  // How often an animation plays; 0 stands for ever, and once needs no block.
  void WriteLoopCount(int32_t loops);
  void WriteComment(std::string_view text);  // nothing for an empty one
  void WriteXmp(std::span<const uint8_t> packet);
  void WriteFrameHeader(const GifFrame& frame);
  void WriteFrame(const GifFrame& frame, IndexRows indexes, int color_bits, LProgressScope* progress = nullptr);
  void WriteEnd();

 private:
  SWriteStream& out_;
};

// A whole frame as the file holds it.
std::vector<uint8_t> EncodeGifFrame(const GifFrame& frame, IndexRows indexes, int color_bits);
