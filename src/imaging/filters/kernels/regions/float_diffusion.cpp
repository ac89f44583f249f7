/*
 * Iterative smoothing and reconstruction on float planes, with the conversions from and to
 * accumulators. The solvers work on a pair of planes: every step reads the current one, writes the
 * other and makes that current, so the result lies in the plane that pair.current names at the
 * end. Tensor diffusion needs its tensor filled beforehand, and reads it unchanged in all steps.
 * The last two functions are plain per-pixel maps.
 */
#include "imaging/filters/kernels/regions/float_diffusion.h"

#include "foundation/exceptions.h"
#include "imaging/suites/progress_steps.h"

namespace FilterSuite {
namespace {

using FloatPatch = Neighbours<float>;

float CurvatureAcross(const FloatPatch& p) { return p.w + p.e - 2 * p.c; }
float CurvatureDown(const FloatPatch& p) { return p.n + p.s - 2 * p.c; }

// No difference reaches over the edge of a block.
float BlockLaplacian(PlaneRows<const float> guide, int32_t row, int32_t column) {
  // Positions count from the area's corner, so that must be the corner of a block. Columns 7 and 8
  // get no curvature across, columns 1 to 6 do.
  const auto is_inside = [](int32_t position) { return position % 8 != 0 && position % 8 != 7; };
  const float* centre = guide.Row(row) + column;
  const auto curvature = [=](ptrdiff_t step) { return centre[-step] + centre[step] - 2 * *centre; };
  return (is_inside(row) ? curvature(StrideOf(guide)) : 0) + (is_inside(column) ? curvature(1) : 0);
}

template <class Work>
void Step(PlanePair& pair, int32_t rows, int32_t columns, const Work& work) {
  VDProgressScope::UpdateCurrent();
  // Taken before the switch, so a step never reads what it has just written. Only the area is
  // written, and the steps alternate, so both planes need a valid border of one pixel.
  const PlaneRows<float> from = pair.planes[pair.current];
  pair.current ^= 1;
  for (int32_t y = 0; y < rows; ++y) {
    float* to = pair.planes[pair.current].Row(y);
    for (int32_t x = 0; x < columns; ++x) to[x] = work(FloatPatch::At(from.Row(y) + x, StrideOf(from)), y, x);
  }
}

template <class Sample>
constexpr float kLevelsPerUnit = sizeof(Sample) == 1 ? 1 : 128;

}  // namespace

template <class Sample>
void FixedToFloatKernel(PlaneRows<const int32_t> accumulator, PlaneRows<float> levels, int32_t rows, int32_t columns) {
  ForSamples(
      rows, columns,
      [](int32_t value, float& level) { level = float(value >> kAccumulatorShift<Sample>) / kLevelsPerUnit<Sample>; },
      accumulator, levels);
}

template <class Sample>
void FloatToFixedKernel(PlaneRows<const float> levels, PlaneRows<int32_t> accumulator, int32_t rows, int32_t columns) {
  ForSamples(
      rows, columns,
      [](float level, int32_t& value) {
        const int64_t whole =
            TruncateTo<int32_t>(double(level) * kLevelsPerUnit<Sample> + (sizeof(Sample) == 1 ? 0.5 : 0));
        // Only whole levels are stored: with 8 bits 2.6 becomes 3, or 196608. The shift is done in
        // 64 bits, so that it can't overflow before the limit applies.
        value = Saturate<int32_t>(whole << kAccumulatorShift<Sample>);
      },
      levels, accumulator);
}

// Averages products of differences over 3 x 3 pixels, so the levels need a border of two. At an
// upright edge with xx / kCount = 3, floor 1 and sharpness 0, the energy is 4, across is 1 and
// down is 0.25.
void DiffusionTensorKernel(PlaneRows<const float> levels, const DiffusionTensor& tensor, int32_t rows, int32_t columns,
                           double edge, double sharpness) {
  for (int32_t y = 0; y < rows; ++y) {
    for (int32_t x = 0; x < columns; ++x) {
      double xx = 0, yy = 0, xy = 0;
      for (int32_t i = y - 1; i <= y + 1; ++i) {
        for (int32_t j = x - 1; j <= x + 1; ++j) {
          const double across = levels.Row(i)[j + 1] - levels.Row(i)[j - 1];
          const double down = levels.Row(i + 1)[j] - levels.Row(i - 1)[j];
          xx += across * across;
          yy += down * down;
          xy += across * down;
        }
      }
      constexpr double kCount = 9 * 4;  // nine differences, each over two pixels
      const double floor = edge * edge, energy = (xx + yy) / kCount + floor;
      const double divisor = (energy * sharpness + (1 - sharpness)) * energy;
      // With edge 0 a flat window has no energy, and ends here.
      if (divisor == 0) NanoTrellis::ThrowAssertionFailed();
      tensor.across.Row(y)[x] = float((xx / kCount + floor) / divisor);
      tensor.down.Row(y)[x] = float((yy / kCount + floor) / divisor);
      tensor.mixed.Row(y)[x] = float(xy / kCount / divisor);
    }
  }
}

void TensorDiffusionSteps(PlanePair& pair, PlaneRows<const float> original, const DiffusionTensor& tensor, int32_t rows,
                          int32_t columns, int32_t steps, double time_step, double fidelity) {
  for (int32_t step = 0; step < steps; ++step) {
    Step(pair, rows, columns, [&](const FloatPatch& p, int32_t y, int32_t x) {
      // The mixed second difference is a quarter of this sum and counts twice, hence the half.
      const float twist = (p.se + p.nw - p.sw - p.ne) * 0.5f;
      // The tensor's parts are swapped on purpose: a strong slope across weakens the smoothing
      // across and leaves that along the edge. The first term pulls back towards the original.
      return p.c + float(time_step) *
                       (float(fidelity) * (original.Row(y)[x] - p.c) + tensor.down.Row(y)[x] * CurvatureAcross(p) -
                        tensor.mixed.Row(y)[x] * twist + tensor.across.Row(y)[x] * CurvatureDown(p));
    });
  }
}

void BlockPoissonSteps(PlanePair& pair, PlaneRows<const float> guide, int32_t rows, int32_t columns, int32_t steps,
                       double sigma, bool is_blocked, int16_t n) {
  // The factor divides by n + 1.
  if (n == -1) NanoTrellis::ThrowAssertionFailed();
  for (int32_t left = steps; left >= 1; --left) {
    // The divisor falls from steps to 1, so the last step has the largest factor.
    const auto factor = float(-0.5 * sigma * sigma / (n + 1) / left * 10);
    Step(pair, rows, columns, [&](const FloatPatch& p, int32_t y, int32_t x) {
      // The value whose curvature would match the guide's: four neighbours of 8 and a Laplacian of
      // 4 give (32 - 4) / 4 = 7. Without blocks the guide's own pixel is the base.
      const float base = is_blocked ? (p.w + p.e + p.n + p.s - BlockLaplacian(guide, y, x)) * 0.25f : guide.Row(y)[x];
      return (CurvatureDown(p) + CurvatureAcross(p)) * factor + base;
    });
  }
}

void FloatLinearPowerMap(KernelArea<float> area, float a, float b, float gamma) {
  if (gamma == 1 && a == 1 && b == 0) return CopyArea(area);
  MapSamples(area, [=](float x) {
    const auto linear = float(double(x) * a + b);
    // The power is taken of the size and the sign put back, since a negative base with a
    // fractional exponent gives no number: with gamma 2, -3 becomes -9.
    return gamma == 1 ? linear : float(std::copysign(std::pow(std::abs(double(linear)), double(gamma)), linear));
  });
}

void FloatWeightedSumKernel(const std::array<PlaneRows<const float>, 3>& sources, PlaneRows<float> destination,
                            int32_t rows, int32_t columns, const std::array<float, 3>& weights) {
  ForSamples(
      rows, columns,
      [weights](float first, float second, float third, float& sum) {
        // Negative sums become 0, and so does NaN, as std::max keeps its first argument when the
        // comparison fails. There is no upper limit.
        sum = std::max(0.0f, weights[0] * first + weights[1] * second + weights[2] * third);
      },
      sources[0], sources[1], sources[2], destination);
}

INSTANTIATE_FOR_INTEGERS(FixedToFloatKernel);
INSTANTIATE_FOR_INTEGERS(FloatToFixedKernel);

}  // namespace FilterSuite
