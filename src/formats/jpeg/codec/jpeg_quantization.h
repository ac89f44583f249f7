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

// The steps of one quantisation table, in zigzag order. Coefficients are divided by the written step, but those below
// half the full step become 0: high frequencies that survive are rebuilt finely, and noise costs no bits.
struct QuantTable {
  std::array<uint8_t, kBlockArea> written;
  std::array<uint8_t, kBlockArea> full;
};

QuantTable MakeLuminanceTable(const QuantScale& scale);
QuantTable MakeChrominanceTable(const QuantScale& scale, bool subsampled);

// Turns transformed blocks into coefficients.
class BlockQuantizer {
 public:
  explicit BlockQuantizer(const QuantTable& table);

  // `transformed` is what ForwardDct leaves; AC coefficients are multiplied by `ac_gain` first.
  void Quantize(const float* transformed, float ac_gain, int16_t* zigzag) const;

 private:
  // In the order of the transformed block.
  alignas(32) std::array<float, kBlockArea> reciprocals_;
  alignas(32) std::array<float, kBlockArea> dead_zone_;
};

// Turns coefficients back into what InverseDct takes.
class BlockDequantizer {
 public:
  explicit BlockDequantizer(const std::array<uint16_t, kBlockArea>& steps);  // in zigzag order

  void Dequantize(const int16_t* zigzag, float* transformed) const;

 private:
  std::array<float, kBlockArea> factors_;  // in zigzag order
};
