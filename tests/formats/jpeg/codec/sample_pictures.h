#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "formats/jpeg/codec/jpeg_encoder.h"

// Pictures for the tests of the codec, and what an independent codec makes of them.

struct Picture {
  int width, height;
  std::array<std::vector<uint8_t>, kMaxJpegComponents> planes;
};

// Gradients, a hard edge and some noise: every kind of block.
Picture MakePicture(int width, int height);

JpegSettings Scaled(float scale, int variant = 0, int max_step = 85);
std::vector<uint8_t> Encode(const Picture& picture, const JpegSettings& settings, int components = 3);

// Where the markers from `first` to `last` stand.
std::vector<size_t> FindMarkers(const std::vector<uint8_t>& file, JpegMarker first, JpegMarker last);

struct Decoded {
  int width = 0, height = 0, components = 0;
  long warnings = 0;
  std::vector<uint8_t> pixels;  // interleaved
};

Decoded Decode(std::span<const uint8_t> file);

// The generic decoder, which doesn't know our segment and is told unusual colours instead. A fatal error ends the test
// program, which tells as well.
Decoded DecodeElsewhere(const std::vector<uint8_t>& file, std::optional<JpegColors> colors = {});

int LargestDifference(const Decoded& a, const Decoded& b);

// How the generic encoder is to write a file.
struct ForeignFile {
  int components = 3;
  int columns = 1;  // luminance samples to one of colour
  int rows = 1;
  bool progressive = false;
  int restart_interval = 0;
  int quality = 75;
};
std::vector<uint8_t> EncodeElsewhere(const Picture& picture, const ForeignFile& settings);
