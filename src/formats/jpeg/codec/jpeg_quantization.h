#pragma once

#include <array>
#include <cstdint>

#include "formats/jpeg/codec/jpeg_codec.h"

// How coarse a picture is quantised.
struct QuantScale {
  float scale = 1.0f;  // factor on the base tables
  int variant = 0;     // which base tables: bits 1 to 3 luminance, bits 4 and 5 chrominance
  int max_step = 85;
  float softening = 0.75f;  // high frequencies are written this much finer
};

using QuantSteps = std::array<uint16_t, kBlockArea>;  // in zigzag order

// The steps of one quantisation table, in zigzag order. Coefficients are divided by the written step, but those below
// half the full step become 0: high frequencies that survive are rebuilt finely, and noise costs no bits.
struct QuantTable {
  std::array<uint8_t, kBlockArea> written;
  QuantSteps full;
};

enum class QuantKind { kLuminance, kChrominance };

// The steps of a base table at a scale. `subsampled` says whether the picture has components of different sizes.
QuantSteps ScaleSteps(QuantKind kind, const QuantScale& scale, bool subsampled);

// Raises a JpegError for a step of 0, and for one that takes more than a byte when it is written.
QuantTable SoftenSteps(QuantKind kind, const QuantSteps& full, float softening);

// Turns transformed blocks into coefficients.
class BlockQuantizer {
 public:
  explicit BlockQuantizer(const QuantTable& table);

  // `transformed` is what ForwardDct leaves. AC coefficients go that steps `coarseness` times as large would drop.
  void Quantize(const float* transformed, float coarseness, int16_t* zigzag) const;

 private:
  // In the order of the transformed block.
  alignas(32) std::array<float, kBlockArea> reciprocals_;
  alignas(32) std::array<float, kBlockArea> dead_zone_;
};

// Turns coefficients back into what InverseDct takes.
class BlockDequantizer {
 public:
  explicit BlockDequantizer(const QuantSteps& steps);

  void Dequantize(const int16_t* zigzag, float* transformed) const;

 private:
  std::array<float, kBlockArea> factors_;  // in zigzag order
};
