#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/values/native_quad.h"

// Pictures as independent decoders read them.
struct DecodedPicture {
  int width = 0;
  int height = 0;
  std::vector<NativeQuad> pixels;
};

// What a viewer shows at each frame, and for how long.
struct DecodedGif {
  std::vector<DecodedPicture> frames;
  std::vector<int> delays;
};

DecodedPicture DecodePng(std::span<const uint8_t> file);
DecodedPicture DecodeJpeg(std::span<const uint8_t> file);       // colour samples are repeated, not interpolated
DecodedPicture DecodeSmallWbmp(std::span<const uint8_t> file);  // with sides below 128
DecodedGif DecodeGif(std::span<const uint8_t> file);
