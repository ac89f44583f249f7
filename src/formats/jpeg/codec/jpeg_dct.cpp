#include "formats/jpeg/codec/jpeg_dct.h"

#include <cmath>
#include <numbers>

namespace {

constexpr float kCos4 = 0.707106781f;           // cos(4 pi / 16)
constexpr float kCos6 = 0.382683433f;           // cos(6 pi / 16)
constexpr float kCos2MinusCos6 = 0.541196100f;  // cos(2 pi / 16) - cos(6 pi / 16)
constexpr float kCos2PlusCos6 = 1.306562965f;   // cos(2 pi / 16) + cos(6 pi / 16)

// Transforms all eight columns at once.
void TransformColumns(float* block) {
  for (int c = 0; c < kBlockSize; ++c) {
    float* x = block + c;
    const float sum07 = x[0] + x[56], diff07 = x[0] - x[56];
    const float sum16 = x[8] + x[48], diff16 = x[8] - x[48];
    const float sum25 = x[16] + x[40], diff25 = x[16] - x[40];
    const float sum34 = x[24] + x[32], diff34 = x[24] - x[32];

    const float even0 = sum07 + sum34, even3 = sum07 - sum34;
    const float even1 = sum16 + sum25, even2 = sum16 - sum25;
    const float rotated = (even2 + even3) * kCos4;
    x[0] = even0 + even1;
    x[32] = even0 - even1;
    x[16] = even3 + rotated;
    x[48] = even3 - rotated;

    const float odd0 = diff34 + diff25, odd1 = diff25 + diff16, odd2 = diff16 + diff07;
    const float turn = (odd0 - odd2) * kCos6;
    const float low = odd0 * kCos2MinusCos6 + turn;
    const float high = odd2 * kCos2PlusCos6 + turn;
    const float middle = odd1 * kCos4;
    const float plus = diff07 + middle, minus = diff07 - middle;
    x[40] = minus + low;
    x[24] = minus - low;
    x[8] = plus + high;
    x[56] = plus - high;
  }
}

// Each step of TransformColumns transposed, the last one first.
void RestoreColumns(float* block) {
  for (int c = 0; c < kBlockSize; ++c) {
    float* x = block + c;
    const float even0 = x[0] + x[32], even1 = x[0] - x[32];
    const float even2 = (x[16] - x[48]) * kCos4;
    const float even3 = x[16] + x[48] + even2;
    const float sum07 = even0 + even3, sum34 = even0 - even3;
    const float sum16 = even1 + even2, sum25 = even1 - even2;

    const float plus = x[8] + x[56], high = x[8] - x[56];
    const float minus = x[40] + x[24], low = x[40] - x[24];
    const float turn = (low + high) * kCos6;
    const float odd0 = low * kCos2MinusCos6 + turn;
    const float odd1 = (plus - minus) * kCos4;
    const float odd2 = high * kCos2PlusCos6 - turn;
    const float diff07 = plus + minus + odd2, diff16 = odd1 + odd2, diff25 = odd0 + odd1, diff34 = odd0;

    x[0] = sum07 + diff07;
    x[56] = sum07 - diff07;
    x[8] = sum16 + diff16;
    x[48] = sum16 - diff16;
    x[16] = sum25 + diff25;
    x[40] = sum25 - diff25;
    x[24] = sum34 + diff34;
    x[32] = sum34 - diff34;
  }
}

void Transpose(float* block) {
  for (int r = 0; r < kBlockSize; ++r)
    for (int c = r + 1; c < kBlockSize; ++c) std::swap(block[r * kBlockSize + c], block[c * kBlockSize + r]);
}

}  // namespace

void ForwardDct(float* block) {
  TransformColumns(block);
  Transpose(block);
  TransformColumns(block);
}

void InverseDct(float* block) {
  RestoreColumns(block);
  Transpose(block);
  RestoreColumns(block);
}

double DctGain(int frequency) {
  return frequency == 0 ? 1.0 : std::numbers::sqrt2 * std::cos(frequency * std::numbers::pi / 16);
}
