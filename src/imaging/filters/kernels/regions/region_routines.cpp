/*
 * Runs float smoothing on integer accumulators and on float planes, and prepares guidance and
 * tiled patterns for other region work. For the smoothing, two scratch planes take turns as input
 * and output: the step functions switch `current` in the pair, and the result is read from the
 * plane that it names at the end. The caller's plane is written last, once the steps are done.
 */
#include "imaging/filters/kernels/regions/region_routines.h"

#include "foundation/exceptions.h"
#include "imaging/filters/kernels/regions/float_diffusion.h"
#include "imaging/suites/memory/memory_suite.h"

namespace FilterSuite {
namespace {

// Both planes begin as a copy of an area with its border.
class PairMemory {
 public:
  PairMemory(PlaneRows<const float> source, int32_t rows, int32_t columns, int32_t border)
      : memory_{ScratchPlane<float>(rows, columns, border), ScratchPlane<float>(rows, columns, border)} {
    // Both planes need the border, as either may be the one that a step reads.
    for (auto& plane : memory_) CopyArea(Grown<float>({source, plane.Rows(), rows, columns}, border));
  }

  // The planes from `outside` pixels before the area's corner.
  PlanePair GetPair(int32_t outside = 0) {
    return {{Moved(memory_[0].Rows(), -outside, -outside), Moved(memory_[1].Rows(), -outside, -outside)}};
  }
  // The pair may begin outside the area, but the memory keeps its own corner, so the result starts
  // at the area's first pixel.
  PlaneRows<const float> GetResult(const PlanePair& pair) { return memory_[pair.current].Source(); }

 private:
  std::array<ScratchPlane<float>, 2> memory_;
};

template <class Sample>
void Diffuse(PlaneRows<int32_t> accumulator, int32_t rows, int32_t columns, const FloatDiffusionSettings& settings,
             int16_t level) {
  const int32_t border = settings.border;
  ScratchPlane<float> levels(rows, columns, border);
  // The accumulator must be readable for `border` pixels on all four sides.
  FixedToFloatKernel<Sample>(ReadOnly(Moved(accumulator, -border, -border)), Moved(levels.Rows(), -border, -border),
                             rows + 2 * border, columns + 2 * border);
  // The steps work on these copies; `levels` stays unchanged as the original that the fidelity
  // draws back to.
  PairMemory memory(levels.Source(), rows, columns, border);

  const double edge = level > 0 ? 1 : settings.edge / 50.0 + 1;
  const double speed = settings.speed / 256.0 * 1.4 * (level > 0 ? 0.4 : 1);
  const double sharpness = (settings.sharpness / 100.0) * (settings.sharpness / 100.0);
  // Two pixels of the border are left for the tensor's reach, the rest is smoothed along with the
  // area. A border of 10 gives 8 pixels at level 0 and 2 at level 2. The clamp keeps the shift
  // within the width of the type.
  const int32_t outside = (border - 2) >> std::clamp<int>(level, 0, 31);
  const int32_t height = rows + 2 * outside, width = columns + 2 * outside;
  const auto original = Moved(levels.Source(), -outside, -outside);

  ScratchPlane<float> across(height, width), down(height, width), mixed(height, width);
  const DiffusionTensor tensor{across.Rows(), down.Rows(), mixed.Rows()};
  DiffusionTensorKernel(original, tensor, height, width, edge, sharpness);
  PlanePair pair = memory.GetPair(outside);
  // The time step grows with the squared sharpness: at speed 256 and level 0 it is 1.1 / 1.2 *
  // 1.4, about 1.28, for 100 percent, and 0.35 / 1.2 * 1.4, about 0.41, for 50 percent.
  TensorDiffusionSteps(pair, original, tensor, height, width, settings.steps, (sharpness + 0.1) / 1.2 * speed,
                       std::sqrt(edge));
  FloatToFixedKernel<Sample>(memory.GetResult(pair), accumulator, rows, columns);
}

}  // namespace

template <class Sample>
void LaplacianGuidance(PlaneRows<const Sample> source, PlaneRows<int32_t> guidance, int32_t rows, int32_t columns) {
  for (int32_t y = 1; y < rows - 1; ++y) {
    for (int32_t x = 1; x < columns - 1; ++x) {
      const Patch p = Patch::At(source.Row(y) + x, StrideOf(source));
      // For 8 bits, a centre of 100 whose neighbours add up to 404 gives 4 << 15 = 131072.
      guidance.Row(y)[x] = (p.Cross() - 4 * p.c) << (sizeof(Sample) == 1 ? 15 : 8);
    }
  }
}

void TilePlane(KernelArea<int32_t> area, int32_t pattern_rows, int32_t pattern_columns) {
  if (area.rows < pattern_rows || area.columns < pattern_columns) NanoTrellis::ThrowAssertionFailed();
  CopyArea<int32_t>({area.source, area.destination, pattern_rows, pattern_columns});
  // Repeats what stands in the top left corner, so the copy above must come first.
  MemorySuite::ReplicateTile(reinterpret_cast<uint32_t*>(area.destination.base), area.rows, area.columns, pattern_rows,
                             pattern_columns, area.destination.row_bytes);
}

void FloatDiffusionRegion(PlaneRows<int32_t> accumulator, int32_t rows, int32_t columns,
                          const FloatDiffusionSettings& settings, int16_t level, int16_t sample_bits) {
  // Without steps nothing is checked either, so a border below 2 passes here.
  if (settings.steps < 1) return;
  if ((sample_bits != 8 && sample_bits != 16) || settings.border < 2) NanoTrellis::ThrowAssertionFailed();
  (sample_bits == 8 ? Diffuse<uint8_t> : Diffuse<uint16_t>)(accumulator, rows, columns, settings, level);
}

void FloatBlockSmoothing(PlaneRows<float> plane, int32_t rows, int32_t columns, int32_t steps, int32_t percent,
                         bool is_blocked, int16_t n) {
  if (steps < 1) return;
  // The plane is also the guide and so must not change until the steps are done. One pixel around
  // the area is read.
  PairMemory memory(ReadOnly(plane), rows, columns, 1);
  PlanePair pair = memory.GetPair();
  BlockPoissonSteps(pair, ReadOnly(plane), rows, columns, steps, percent / 100.0 * 0.32, is_blocked, n);
  CopyArea<float>({memory.GetResult(pair), plane, rows, columns});
}

INSTANTIATE_FOR_INTEGERS(LaplacianGuidance);

}  // namespace FilterSuite
