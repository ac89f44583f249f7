#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "foundation/regions/grect.h"

// What a GIF file says about each of its pictures.

inline constexpr int32_t kMaxGifSide = 65535;

// What happens to a frame's rectangle before the next frame is drawn.
enum class GifDisposal : uint8_t { kNone = 0, kLeave = 1, kRestoreBackground = 2, kRestorePrevious = 3 };

struct GifFrame {
  GRect rect;
  GifDisposal disposal = GifDisposal::kNone;
  int32_t delay = 0;  // hundredths of a second
  std::optional<uint8_t> transparent_index;
  bool interlaced = false;
};

// The control extension and the image descriptor in front of the data.
inline constexpr int64_t kGifFrameHeaderBytes = 18;

// The blocks of a file, by their first byte or by the label behind it.
inline constexpr uint8_t kGifExtension = 0x21;
inline constexpr uint8_t kGifImage = 0x2C;
inline constexpr uint8_t kGifEnd = 0x3B;
inline constexpr uint8_t kGifCommentLabel = 0xFE;
inline constexpr uint8_t kGifApplicationLabel = 0xFF;
inline constexpr uint8_t kGifControlLabel = 0xF9;

inline constexpr std::string_view kGifLoopApplication = "NETSCAPE2.0";
inline constexpr std::string_view kGifXmpApplication = "XMP DataXMP";

// How the comments with the document's texts begin.
inline constexpr std::string_view kGifCaptionMark = "<ALT>";
inline constexpr std::string_view kGifCopyrightMark = "<COPY>";

// Calls `visit(y)` for each row of a frame, in the order of the file. An interlaced frame comes in four passes.
template <class Visit>
void ForEachGifRow(int32_t height, bool interlaced, const Visit& visit) {
  constexpr int32_t kPasses[][2] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
  if (!interlaced) {
    for (int32_t y = 0; y < height; ++y) visit(y);
  } else {
    for (const auto& [first_row, step] : kPasses)
      for (int32_t y = first_row; y < height; y += step) visit(y);
  }
}
