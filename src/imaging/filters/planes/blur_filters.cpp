/*
 * Turns the settings of each filter into a context, a kernel kind and a reach, and hands these to
 * ApplyFilterKernel, which does the work on the pixels. Blur, high pass and unsharp mask share one
 * path: PlanBlur chooses between a table of weights and box passes by the radius, and the kernel
 * kind has to follow that choice. The reach must cover all that the kernel reads around a pixel.
 */
#include "imaging/filters/planes/blur_filters.h"

#include "imaging/filters/kernels/blurs/box_passes.h"
#include "imaging/filters/kernels/blurs/gaussian_weights.h"

using namespace FilterSuite;

namespace {

// What follows a blur, as the kinds of a narrow and of a wide one.
struct CPostPass {
  // Goes with a table of weights, thus with radii up to kMaxWeightedRadius.
  KernelKind after_weights;
  KernelKind after_boxes;
  UnsharpSettings unsharp{};
};

// Answers its reach.
int32_t PlanBlur(BlurRadius radius, FilterContext& context) {
  if (radius.fixed > kMaxWeightedRadius) return MakeBoxPasses(context, radius.fixed, radius.three_passes);
  context.weights = MakeGaussianWeights(radius.fixed);
  // The table is centred on the pixel: 7 weights reach 3 pixels to either side.
  return int32_t(context.weights.size() / 2);
}

void BlurWithPostPass(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                      BlurRadius radius, const CountedBlockRef& mask, const CPostPass& pass) {
  FilterContext context;
  context.unsharp = pass.unsharp;
  // This has to come before the choice of the kind, which looks at whether the plan left any box
  // radii in the context.
  const int32_t reach = PlanBlur(radius, context);
  ApplyFilterKernel(source, destination, area, context.box_radii.empty() ? pass.after_weights : pass.after_boxes, reach,
                    context, mask);
}

}  // namespace

int32_t GetBlurReach(BlurRadius radius) {
  FilterContext context;
  // Makes the whole plan and drops the context, so that the answer can't differ from the reach the
  // filters work with.
  return PlanBlur(radius, context);
}

void GaussianBlurPlane(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                       BlurRadius radius, const CountedBlockRef& mask) {
  BlurWithPostPass(source, destination, area, radius, mask, {KernelKind::kWeightedBlur, KernelKind::kBoxBlur});
}

void HighPassPlane(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                   BlurRadius radius, const CountedBlockRef& mask) {
  BlurWithPostPass(source, destination, area, radius, mask, {KernelKind::kWeightedHighPass, KernelKind::kBoxHighPass});
}

void UnsharpMaskPlane(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                      BlurRadius radius, const CountedBlockRef& mask, uint16_t amount, uint16_t threshold) {
  BlurWithPostPass(source, destination, area, radius, mask,
                   {KernelKind::kWeightedUnsharp, KernelKind::kBoxUnsharp, {amount, threshold}});
}

void ApplyTraceContour(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area,
                       uint8_t lower_level, uint8_t upper_level, const uint8_t table[256],
                       const CountedBlockRef& mask) {
  FilterContext context;
  context.mapping = table;
  context.lower_level = lower_level;
  context.upper_level = upper_level;
  ApplyFilterKernel(source, destination, area, KernelKind::kTraceContour, 1, context, mask);
}

void ApplyMinOrMax(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area, int16_t radius,
                   bool takes_maximum, bool alternates_shapes, const CountedBlockRef& mask) {
  // Here the filtered pixels would equal the source, so that a plain copy is right under any mask.
  // The null test also guards the look at the plane's bounds below.
  if (radius < 1 || !source.plane) return CopyPlaneArea(source.plane, destination, area);
  FilterContext context;
  context.radius = radius;
  context.takes_maximum = takes_maximum;
  context.alternates_shapes = alternates_shapes;
  if (!alternates_shapes) {
    // A square that covers the plane from everywhere has seen all there is.
    const VRect all = area.Union(GetPlaneBounds(*source.plane));
    // For an area inside a plane of 300 by 200 pixels, a radius of 500 becomes 300. The reach
    // passed on below shrinks with it, and so does the memory for each piece. The area is part of
    // the union because it may stick out of the plane.
    context.radius = std::min(context.radius, std::max(all.Height(), all.Width()));
  }
  ApplyFilterKernel(source, destination, area, KernelKind::kMinOrMax, context.radius, context, mask);
}

void ApplyMedian(const PlaneReference& source, const CountedBlockRef& destination, const VRect& area, int16_t radius,
                 const CountedBlockRef& mask) {
  if (radius < 1) return CopyPlaneArea(source.plane, destination, area);
  FilterContext context;
  context.radius = radius;
  // The smallest radius has a kernel of its own; the reach is the radius for both kinds.
  ApplyFilterKernel(source, destination, area, radius == 1 ? KernelKind::kMedian3x3 : KernelKind::kMedian, radius,
                    context, mask);
}

void SharpenBufferArea(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area,
                       AreaEdge edge) {
  ApplyFilterKernel({source, edge}, destination, area, KernelKind::kSharpen, 1, {});
}
