#pragma once

#include <array>

#include "formats/jpeg/codec/jpeg_encoder.h"

// One component of a piece of a strip.
struct SamplePlane {
  static constexpr int kMaxWidth = 256;

  int width = 0;  // multiples of the block size
  int height = 0;
  alignas(32) float samples[kMaxWidth * 2 * kBlockSize];

  const float* Row(int y) const { return samples + y * kMaxWidth; }
  float* Row(int y) { return samples + y * kMaxWidth; }
};

// The samples of a piece of a strip as the transform takes them: luminance and the two colour differences around 0,
// whole blocks wide and high. Samples beyond the picture mirror those before its edge, which costs the fewest bits.
// A piece is small enough for the stack and the processor's cache.
class SamplePiece {
 public:
  static constexpr int kMaxWidth = SamplePlane::kMaxWidth;

  // Takes `width` columns from `left` on of the strip's `height` rows.
  void Fill(const JpegRows& rows, int left, int width, int height, int components, bool subsampled);

  const SamplePlane& operator[](size_t component) const { return planes_[component]; }

 private:
  void FillSubsampled(const JpegRows& rows, int left, int width, int height);

  std::array<SamplePlane, 3> planes_;
};
