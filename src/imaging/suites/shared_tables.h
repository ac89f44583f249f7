// Constant tables that pixel loops read: quotients, noise and tone curves. They are data, built by the compiler.
#pragma once

#include <array>
#include <cstdint>

// [n][c] is n / c, 255 standing for 1; see `Divide8`.
extern const std::array<std::array<uint8_t, 256>, 256> kQuotients;

inline uint8_t Quotient8(uint8_t n, uint8_t c) { return kQuotients[n][c]; }

// How much soft light lifts each level at most.
extern const std::array<uint8_t, 256> kSoftLightLift;

// x * (255 - x) / 255: how much soft light lowers each level at most.
extern const std::array<uint8_t, 256> kParabola;

// Factors of the highlight dodge and the shadow burn by weight, from 1.0 (32768) to 2.0 (65535).
extern const std::array<uint16_t, 256> kHalfDodge;

// 16384 * sqrt(1 + (i / 256)^2)
extern const std::array<uint16_t, 257> kHypotenuse;

// Random bytes, the same in every run. Dissolve looks them up by the pixel's position; who reads them in order starts
// again `kNoiseWrap` bytes back after passing that length, so a row may run on into the rest.
inline constexpr int32_t kNoiseWrap = 12281;
extern const std::array<uint8_t, 16384> kNoise;

// The noise byte of the pixel (x, y): it depends on the absolute position only, so that tiles fit together.
inline uint8_t NoiseAt(uint32_t x, uint32_t y) {
  const uint32_t seed = y * 413293u + 12345u;
  return kNoise[((((seed >> 3) ^ x) * 20077u + 12345u) >> 3) & (kNoise.size() - 1)];
}
