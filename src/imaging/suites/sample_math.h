// Integer arithmetic on samples: multiply, mix, divide and change depth. 8-bit samples, masks and opacities run from 0
// to 255; 16-bit ones from 0 to 32768, which is full (not 65535). Everything is exact, so that a picture comes out the
// same however it is cut up; the widths are chosen so that loops over bytes vectorise in 16-bit lanes.
#pragma once

#include <algorithm>
#include <cstdint>

inline constexpr int kFull8 = 255;
inline constexpr int kFull16 = 32768;

// x / 255 rounded to nearest, for 0 <= x <= 255 * 255.
constexpr uint8_t Div255(unsigned x) {
  const auto t = static_cast<uint16_t>(x + 128);
  return static_cast<uint8_t>(static_cast<uint16_t>(t + (t >> 8)) >> 8);
}

// x * y / 255 rounded to nearest.
constexpr uint8_t Mul8(uint8_t x, uint8_t y) { return Div255(static_cast<unsigned>(x) * y); }

// Moves d towards t by k / 255, rounded to nearest: k = 0 gives d, k = 255 gives t.
constexpr uint8_t Lerp8(uint8_t d, uint8_t t, uint8_t k) {
  return Div255(static_cast<unsigned>(d) * (255u - k) + static_cast<unsigned>(t) * k);
}

// e * k / 255 rounded to nearest, for a signed difference e of -255 to 255.
constexpr int MulSigned8(int e, uint8_t k) {
  const int t = e * k + 128 - (e < 0 ? 1 : 0);
  return (t + (t >> 8)) >> 8;
}

constexpr uint8_t Clamp8(int x) { return static_cast<uint8_t>(std::clamp(x, 0, kFull8)); }

// n * 255 / c rounded to nearest and at most 255; 0 / 0 is 0. Loops read it from the table behind `Quotient8`.
constexpr uint8_t Divide8(uint8_t n, uint8_t c) {
  if (n == 0) return 0;
  return c <= n ? 255 : static_cast<uint8_t>((255u * n + c / 2u) / c);
}

// x * y / 32768 rounded to nearest.
constexpr uint16_t Mul15(uint32_t x, uint32_t y) { return static_cast<uint16_t>((x * y + 16384) >> 15); }

// Mixes d and s, s with the weight m / 32768.
constexpr uint16_t Mix15(uint32_t d, uint32_t s, uint32_t m) {
  return static_cast<uint16_t>(((32768 - m) * d + s * m + 16384) >> 15);
}

// Moves d towards t by k / 32768. Halves round up, also for negative differences.
constexpr int32_t Lerp15(int32_t d, int32_t t, int32_t k) {
  return d + static_cast<int32_t>((static_cast<int64_t>(t - d) * k + 16384) >> 15);
}

// n * 32768 / c rounded to nearest and at most 32768; 0 / 0 is 0.
constexpr uint16_t Divide16(uint16_t n, uint16_t c) {
  if (n == 0) return 0;
  return c <= n ? kFull16 : static_cast<uint16_t>((n * 32768u + c / 2u) / c);
}

// x / 255 rounded to nearest, for products that are wider than `Div255` takes.
constexpr uint32_t Div255R(uint32_t x) { return static_cast<uint32_t>((static_cast<uint64_t>(x) + 127) / 255); }

// Brightness of a colour: 0.30, 0.59 and 0.11 in 14 bits. Serves 8-bit, 16-bit and signed values between blend steps.
constexpr int32_t Luminance(int32_t red, int32_t green, int32_t blue) {
  return (4915 * red + 9667 * green + 1802 * blue + 8192) >> 14;
}

constexpr uint16_t Sample8To16(uint8_t x) { return static_cast<uint16_t>((x * 257u + 1) >> 1); }
constexpr uint8_t Sample16To8(uint16_t x) { return static_cast<uint8_t>((x * 255u + 16384) >> 15); }

// Floating samples run from 0.0 to 1.0; what lies outside is clipped, and a NaN is 0.
constexpr double ClampUnit(double x) { return x > 1.0 ? 1.0 : x > 0.0 ? x : 0.0; }
constexpr uint8_t SampleFloatTo8(float x) { return static_cast<uint8_t>(ClampUnit(x) * 255.0 + 0.5); }
constexpr float Sample8ToFloat(uint8_t x) { return static_cast<float>(x * (1.0 / 255.0)); }
constexpr uint16_t SampleFloatTo16(float x) { return static_cast<uint16_t>(ClampUnit(x) * 32768.0 + 0.5); }
constexpr float Sample16ToFloat(uint16_t x) { return static_cast<float>(x * (1.0 / 32768.0)); }

// 255, 32768 or 1.0.
template <class Sample>
inline constexpr Sample kFullScale = Sample(sizeof(Sample) == 1   ? kFull8
                                            : sizeof(Sample) == 2 ? kFull16
                                                                  : 1);

// Converts between any two of uint8_t, uint16_t and float.
template <class To, class From>
constexpr To ConvertSample(From x) {
  if constexpr (sizeof(To) == sizeof(From)) {
    return x;
  } else if constexpr (sizeof(From) == 1) {
    return sizeof(To) == 2 ? To(Sample8To16(x)) : To(Sample8ToFloat(x));
  } else if constexpr (sizeof(From) == 2) {
    return sizeof(To) == 1 ? To(Sample16To8(x)) : To(Sample16ToFloat(x));
  } else {
    return sizeof(To) == 1 ? To(SampleFloatTo8(x)) : To(SampleFloatTo16(x));
  }
}

// A curve has an entry for every eighth 16-bit level, and is straight in between. Beyond full scale it stays there.
constexpr uint16_t ReadCurve16(const uint16_t curve[4097], uint32_t x) {
  if (x >= kFull16) return curve[4096];
  const uint16_t* entry = curve + (x >> 3);
  return static_cast<uint16_t>(entry[0] + (((entry[1] - entry[0]) * static_cast<int>(x & 7) + 4) >> 3));
}

// For loops over both depths: bytes have an entry each.
constexpr uint8_t ReadCurve(const uint8_t curve[256], uint8_t x) { return curve[x]; }
constexpr uint16_t ReadCurve(const uint16_t curve[4097], uint16_t x) { return ReadCurve16(curve, x); }
