#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Ways of scaling pixels, as the editor numbers them.
enum class Interpolation : int32_t {
  kNearest = 0,
  kLinear = 1,
  kCubic = 2,
  kSmoothCubic = 3,  // softer when enlarging
  kSharpCubic = 4,   // sharper when reducing
  kSoftCubic = 5,    // this one and the next two are no choice of the user's
  kSpline = 6,
  kSinc = 7,
};

// For procedures that know only the first three. Both fail for a code that they can't serve.
Interpolation RequireBasicInterpolation(int32_t code);
Interpolation ToBasicInterpolation(int32_t code);  // every cubic becomes the plain one

// The weight of a sample at the distance `x`.
double ParamCubicKernel(double x, double a);
inline double CubicKernel(double x) { return ParamCubicKernel(x, -0.75); }
double Spline36Kernel(double x);
double SincKernel(double x, int taps);

// Weights of the samples around a position, for 128 positions between two samples. They add up to about 16384.
struct ResampleKernel {
  static constexpr int kPhases = 128;
  static constexpr int kWeightBits = 14;

  int taps = 0;  // even
  std::vector<int16_t> weights;

  // The weights for `phase` / 128 behind a sample: the first one is that of the sample GetFirstTap() away from it.
  std::span<const int16_t> GetWeights(int phase) const {
    return {&weights[size_t(phase) * size_t(taps)], size_t(taps)};
  }
  int GetFirstTap() const { return 1 - taps / 2; }
};

// Fails for the nearest pixel, which needs no kernel, and for codes that mean nothing. A `scale` below 1 widens a
// cubic, down to a quarter; the whole scale of the picture, from which boxes may have taken a part before, decides how
// sharp it is.
ResampleKernel MakeResampleKernel(Interpolation interpolation, double scale = 1, double whole_scale = 1);
