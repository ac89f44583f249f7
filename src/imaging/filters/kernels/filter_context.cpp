/*
 * Turns the numbered operations and untyped words of the suite's clients into FilterContext
 * fields, and answers from those fields what an operation needs around it. SetKernelParameters
 * fills only what its kind uses and leaves the rest as it was. GetKernelNeeds reads the radius for
 * some kinds, so it must come after the parameters are set. Rectangles are copied at the call,
 * while other addresses are kept and read later.
 */
#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {
namespace {

template <class T>
const T* AsAddress(intptr_t word) {
  return reinterpret_cast<const T*>(word);
}

}  // namespace

UnsharpSettings::UnsharpSettings(int32_t amount, int32_t threshold)
    : amount_(amount), threshold_(threshold), factor_(amount * int64_t{4096} / 100) {
  // Correct reads factor_, which the initialisers have set by now. With an amount of 50 and a
  // threshold of 10 the factor is 2048; a difference of 100 gives a change of 50, less the
  // threshold 40. A change within the threshold gives 0.
  for (int32_t difference = -255; difference <= 255; ++difference) {
    table_[size_t(difference + 255)] = Saturate<int16_t>(Correct(difference, threshold));
  }
}

void SetKernelParameters(FilterContext& context, KernelKind kind, intptr_t first, intptr_t second, intptr_t third) {
  using enum KernelKind;
  switch (kind) {
    case kFindEdges:
    case kDespeckle:
    case kSharpenEdges:
      context.mapping = AsAddress<uint8_t>(first);
      context.mapping16 = AsAddress<uint16_t>(second);
      break;
    case kTraceContour:
      context.lower_level = uint8_t(first);
      context.upper_level = uint8_t(second);
      context.mapping = AsAddress<uint8_t>(third);
      break;
    case kConvolution:
      context.taps = AsAddress<TConvolutionKernel>(first);
      break;
    case kMinOrMax:
      context.takes_maximum = first != 0;
      context.alternates_shapes = second != 0;
      context.radius = int32_t(third);
      break;
    case kUnsharpParameters:
      context.radius = int32_t(first);
      context.unsharp = UnsharpSettings(int32_t(second), int32_t(third));
      break;
    case kAddNoise:
    case kDiffuse:
    case kDiffuseDarken:
    case kDiffuseLighten:
      context.pattern = AsAddress<void>(first);
      context.row_offsets = AsAddress<uint16_t>(second);
      context.area = *AsAddress<VRect>(third);
      break;
    case kMotionParameters:
    case kHorizontalRun:
    case kVerticalRun:
      context.motion = {int32_t(first), int32_t(second)};
      break;
    case kMosaic:
      context.cell = {int32_t(first), int32_t(second)};
      context.area = *AsAddress<VRect>(third);
      break;
    case kShapedConvolution:
      context.shape = AsAddress<ShapedKernel>(third);
      break;
    case kIntensityBlur:
      context.radius = int32_t(first);
      context.intensity = AsAddress<IntensityWeights>(third);
      break;
    default:
      // For kWeightedUnsharp and kBoxUnsharp this sets only the radius, so the amount and
      // threshold given earlier under kUnsharpParameters stay in force.
      context.radius = int32_t(first);
  }
}

void SetScratchPlane(FilterContext& context, KernelKind, int16_t index, void* plane) {
  if (index == 0 || index == 1) context.scratch_planes[size_t(index)] = plane;
}

void SetTileOrigin(FilterContext& context, int32_t row, int32_t column) { context.tile_origin = {row, column}; }

KernelNeeds GetKernelNeeds(const FilterContext& context, KernelKind kind) {
  using enum KernelKind;
  if (kind == kMedian || kind == kHorizontalRun || kind == kVerticalRun) return {.separate_output = true};
  if (kind == kDespeckle || kind == kSharpenEdges) return {.scratch_planes = 1};
  if (kind == kFacet) return {false, true, true, 1};
  // Radius 1 asks for one scratch plane, radius 2 for two, and from 6 on the whole area as well.
  // Radius 0 falls through to no needs.
  if (kind == kMinOrMax && context.radius >= 1)
    return {context.radius > 5, true, true, int16_t(1 + (context.radius > 1))};
  // The range test relies on the six weighted and box kinds being consecutive in the enum. The
  // radius is 16.16 here, so the limit is three pixels, and exactly 3.0 is still within it.
  if (kind >= kWeightedBlur && kind <= kBoxUnsharp) return {context.radius > 3 << 16, true, true, 1};
  if (kind >= kWideBlur && kind <= kWideUnsharp) return {.whole_area = true};
  if (kind == kMosaic) return {false, true, true, 0};
  return {};
}

void AcquireSuiteScratch(KernelKind, int64_t, void*& block, int64_t& size) {
  block = nullptr;
  size = 0;
}

void ReleaseSuiteScratch(void*, int64_t) {}

}  // namespace FilterSuite
