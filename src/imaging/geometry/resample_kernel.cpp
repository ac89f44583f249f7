/*
 * Tabulates interpolation kernels as 14-bit whole-number weights, one row of taps for each of 128
 * positions between two samples. MakeResampleKernel chooses the kernel function and its width, and
 * Tabulate samples it and scales each row to the common sum. Cubics that reduce are made with room
 * to spare, then trimmed to the taps in use. Linear weights are computed directly, and add up
 * exactly.
 */
#include "imaging/geometry/resample_kernel.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "foundation/exceptions.h"

namespace {

constexpr double kSmallestScale = 0.25;

struct CubicForm {
  double stretch;       // how much wider than the plain cubic
  double sharpness;     // the cubic's parameter at full size
  double at_a_quarter;  // and at a quarter and below
  int taps;             // at full size
};

CubicForm GetForm(Interpolation interpolation) {
  switch (interpolation) {
    case Interpolation::kSmoothCubic:
      return {1.15, -0.625, -1.0, 6};
    case Interpolation::kSharpCubic:
      return {1.05, -1.0, -2.2, 6};
    case Interpolation::kSoftCubic:
      return {1.2, -0.5, -0.5, 6};
    case Interpolation::kCubic:
      return {1.0, -0.75, -0.75, 4};
    default:
      NanoTrellis::ThrowAssertionFailed();
  }
}

ResampleKernel MakeLinear() {
  ResampleKernel kernel{.taps = 2, .weights = {}};
  for (int phase = 0; phase < ResampleKernel::kPhases; ++phase) {
    kernel.weights.push_back(int16_t(16384 - 128 * phase));
    kernel.weights.push_back(int16_t(128 * phase));
  }
  return kernel;
}

template <class Weight>
ResampleKernel Tabulate(int taps, Weight weight_at) {
  ResampleKernel kernel{.taps = taps, .weights = {}};
  std::vector<double> row(static_cast<size_t>(taps));
  for (int phase = 0; phase < ResampleKernel::kPhases; ++phase) {
    const double position = double(phase) / ResampleKernel::kPhases;
    // The distance from the position to each tap. With 4 taps the first is -1, so at phase 64 the
    // distances are -1.5, -0.5, 0.5 and 1.5.
    for (int i = 0; i < taps; ++i) row[size_t(i)] = weight_at(kernel.GetFirstTap() + i - position);
    const double unit = (1 << ResampleKernel::kWeightBits) / std::accumulate(row.begin(), row.end(), 0.0);
    // The cast drops fractions, so a row's sum can differ slightly from 16384.
    for (double weight : row) kernel.weights.push_back(int16_t(weight * unit));
  }
  return kernel;
}

ResampleKernel MakeCubic(int taps, double width, double a) {
  return Tabulate(taps, [=](double x) { return ParamCubicKernel(x * width, a); });
}

// Leaves out the taps at both ends that no position uses; the kernel stays centred.
ResampleKernel Trim(const ResampleKernel& kernel) {
  int first = kernel.taps, last = 0;
  for (int phase = 0; phase < ResampleKernel::kPhases; ++phase) {
    for (int i = 0; i < kernel.taps; ++i) {
      if (kernel.GetWeights(phase)[size_t(i)] == 0) continue;
      first = std::min(first, i);
      last = std::max(last, i);
    }
  }
  // The same number goes from both ends, which keeps the count even and GetFirstTap() right. If 20
  // taps are used from 3 to 15, 3 go from each end and 14 stay.
  const int unused = std::min(first, kernel.taps - 1 - last);
  ResampleKernel trimmed{.taps = kernel.taps - 2 * unused, .weights = {}};
  for (int phase = 0; phase < ResampleKernel::kPhases; ++phase) {
    const auto row = kernel.GetWeights(phase).subspan(size_t(unused), size_t(trimmed.taps));
    trimmed.weights.insert(trimmed.weights.end(), row.begin(), row.end());
  }
  return trimmed;
}

}  // namespace

Interpolation RequireBasicInterpolation(int32_t code) {
  NanoTrellis::Require(code <= int32_t(Interpolation::kCubic));
  return ToBasicInterpolation(code);
}

Interpolation ToBasicInterpolation(int32_t code) {
  // Checked before the cast and the minimum, which turns 3, 4 and 5 into 2. Negative codes from
  // RequireBasicInterpolation are caught here too.
  NanoTrellis::Require(code >= 0 && code <= int32_t(Interpolation::kSoftCubic));
  return std::min(Interpolation(code), Interpolation::kCubic);
}

// `a` is the slope at the distance 1. The pieces meet at 0 there, and the second ends at 0 at the
// distance 2.
double ParamCubicKernel(double x, double a) {
  x = std::abs(x);
  if (x < 1) return ((a + 2) * x - (a + 3)) * x * x + 1;
  if (x < 2) return ((a * x - 5 * a) * x + 8 * a) * x - 4 * a;
  return 0;
}

double Spline36Kernel(double x) {
  x = std::abs(x);
  const double t = x - std::floor(x);
  if (x < 1) return ((13.0 / 11 * t - 453.0 / 209) * t - 3.0 / 209) * t + 1;
  if (x < 2) return ((-6.0 / 11 * t + 270.0 / 209) * t - 156.0 / 209) * t;
  if (x < 3) return ((1.0 / 11 * t - 45.0 / 209) * t + 26.0 / 209) * t;
  return 0;
}

double SincKernel(double x, int taps) {
  const double radius = taps / 2.0, u = std::numbers::pi_v<float> * std::abs(x);
  // The formula below would divide 0 by 0 here.
  if (x == 0) return 1;
  return std::abs(x) >= radius ? 0 : (radius * std::sin(u / radius) / u) * (std::sin(u) / u);
}

ResampleKernel MakeResampleKernel(Interpolation interpolation, double scale, double whole_scale) {
  if (interpolation == Interpolation::kLinear) return MakeLinear();
  if (interpolation == Interpolation::kSpline) return Tabulate(6, Spline36Kernel);
  if (interpolation == Interpolation::kSinc) return Tabulate(16, [](double x) { return SincKernel(x, 16); });
  // The kinds that ignore the scale are done by now; GetForm fails for whatever isn't a cubic.
  const CubicForm form = GetForm(interpolation);
  if (scale >= 1) return MakeCubic(form.taps, 1 / form.stretch, form.sharpness);

  const double width = std::max(scale, kSmallestScale) / form.stretch;
  // Goes from 0 at full size to 1 at a quarter. For kSharpCubic at a whole scale of 0.625 it is
  // 0.5, and the parameter becomes -1.6.
  const double reduction = (1 - std::max(whole_scale, kSmallestScale)) / (1 - kSmallestScale);
  const double a = form.sharpness + (form.at_a_quarter - form.sharpness) * reduction;
  // The cubic reaches 2 / width to either side, so 4 / width taps cover it. At scale 0.25 the
  // widest form, with stretch 1.2, needs 19.2, which 20 hold. Halving with the plain cubic takes
  // 10 taps, of which 8 remain.
  return Trim(MakeCubic(std::ceil(4 / width) <= 10 ? 10 : 20, width, a));
}
