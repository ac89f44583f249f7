#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

#include "foundation/values/native_quad.h"
#include "optimise/dither/error_diffusion.h"

// How much of an error, -255 to 255, is laid on the pixel that it reached, and how much a pixel passes on to those
// below behind it, below it and ahead of it. No single amount exceeds 127, so that a colour far from all entries can't
// smear over the picture.

// The same for every pixel. At 100 percent 1/4, 1/4 and 3/8 are passed on and the rest is dropped, which keeps flat
// areas calm.
class FixedShares {
 public:
  explicit FixedShares(int percent);

  int Applied(int error) const { return applied_[At(error)]; }
  int BelowBehind(int error) const { return quarter_[At(error)]; }
  int Below(int error) const { return quarter_[At(error)]; }
  int Ahead(int error) const { return ahead_[At(error)]; }

 private:
  using Table = std::array<int16_t, 511>;
  static size_t At(int error) { return size_t(error + 255); }

  Table applied_, quarter_, ahead_;
};

// An amount of its own for each pixel. At 1 all of the error is passed on: 1/4, 3/8 and 3/8.
class PixelShares {
 public:
  explicit PixelShares(float amount) : amount_(amount) {}

  int Applied(int error) const { return std::min(127, int(double(error) * amount_)); }
  int BelowBehind(int error) const { return Limit(double(error) * amount_ * 0.25); }
  int Below(int error) const { return Limit((error - BelowBehind(error)) * double(amount_) * 0.5); }
  int Ahead(int error) const { return Below(error); }

 private:
  static int Limit(double share) { return std::clamp(int(share), -127, 127); }

  float amount_;
};

// Left to itself the compiler calls this once it has several users, which makes diffusion a third slower.
template <class Shares>
[[gnu::always_inline]] inline NativeQuad ApplyError(NativeQuad pixel, ColorError error, const Shares& shares) {
  const auto apply = [&](uint8_t level, int e) { return uint8_t(std::clamp(level + shares.Applied(e), 0, 255)); };
  return {apply(pixel.blue, error.blue), apply(pixel.green, error.green), apply(pixel.red, error.red), 255};
}

// Passes on how far `wanted` is from the colour that the pixel got.
template <class Shares>
void DiffuseError(NativeQuad wanted, NativeQuad got, const Shares& shares, ErrorRows<ColorError>::Walk& walk) {
  const int red = wanted.red - got.red, green = wanted.green - got.green, blue = wanted.blue - got.blue;
  const auto pass = [&](auto share) {
    return ColorError{int16_t(share(red)), int16_t(share(green)), int16_t(share(blue))};
  };
  walk.Pass(pass([&](int error) { return shares.BelowBehind(error); }),
            pass([&](int error) { return shares.Below(error); }), pass([&](int error) { return shares.Ahead(error); }));
}
