#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "formats/jpeg/codec/jpeg_codec.h"

// Rows of a picture, one plane a component; behind them the modulation plane, or null.
struct JpegRows {
  std::array<const uint8_t*, kMaxJpegComponents> planes{};
  const uint8_t* modulation = nullptr;
  ptrdiff_t row_bytes = 0;
};

// How the pixels of a picture become the samples of its components.
struct SampleLayout {
  JpegColors colors = JpegColors::kAsStored;
  std::vector<McuShare> shares;  // one a component
  McuShare largest;
  bool blended = true;  // a smaller component holds means; else every sample is its first pixel's
  bool precise = true;  // converted samples and means keep their fractions
};

// One component of a piece of a strip.
struct SamplePlane {
  static constexpr int kMaxWidth = 256;

  int width = 0;  // multiples of the block size
  int height = 0;
  alignas(32) float samples[kMaxWidth * kMaxShare * kBlockSize];

  const float* Row(int y) const { return samples + y * kMaxWidth; }
  float* Row(int y) { return samples + y * kMaxWidth; }
};

// The samples of a piece of a strip as the transform takes them: around 0, whole blocks wide and high. Samples beyond
// the picture mirror those before its edge, which costs the fewest bits. A piece is small enough for the stack, and
// what common pictures use of it for the processor's cache.
class SamplePiece {
 public:
  explicit SamplePiece(const SampleLayout& layout) : layout_(layout) {}

  int GetMaxWidth() const;  // whole MCUs

  // Takes `width` columns from `left` on of the strip's `height` rows.
  void Fill(const JpegRows& rows, int left, int width, int height);

  const SamplePlane& operator[](size_t component) const { return planes_[component]; }

 private:
  // A group is as many rows as the highest component has blocks in an MCU; `count` of them lie inside the picture.
  void FillGroup(const JpegRows& rows, int left, int width, int group, int count);

  const SampleLayout& layout_;
  std::array<SamplePlane, kMaxJpegComponents> planes_;
};
