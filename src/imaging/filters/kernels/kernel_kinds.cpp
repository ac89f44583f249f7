/*
 * Finds the kernel for an operation and a sample type by searching tables from the most special to
 * the most general. FindKernel asks FindIntegerKernel first for integer samples, which in turn
 * asks FindByteKernel first for bytes; the first hit wins. The entries share one signature, so a
 * caller can run whichever it gets with an area and a context.
 */
#include "imaging/filters/kernels/kernel_kinds.h"

#include <type_traits>

#include "imaging/filters/kernels/blurs/box_passes.h"
#include "imaging/filters/kernels/blurs/gaussian_weights.h"
#include "imaging/filters/kernels/blurs/intensity_blur.h"
#include "imaging/filters/kernels/blurs/mosaic.h"
#include "imaging/filters/kernels/blurs/smooth_kernels.h"
#include "imaging/filters/kernels/neighbours/convolution_kernel.h"
#include "imaging/filters/kernels/neighbours/edge_kernels.h"
#include "imaging/filters/kernels/neighbours/neighbour_codes.h"
#include "imaging/filters/kernels/neighbours/rank_kernels.h"
#include "imaging/filters/kernels/neighbours/shaped_convolution.h"
#include "imaging/filters/kernels/neighbours/sharpen_kernels.h"
#include "imaging/filters/kernels/noise_pattern.h"
#include "imaging/filters/kernels/tones/contrast_kernels.h"
#include "platform/lookup.h"

namespace FilterSuite {
namespace {

using enum KernelKind;

// Gives a kernel that needs no settings the signature of the tables. The kernel is a template
// argument, not a captured value, so each one yields a plain function whose address can stand in a
// constexpr table.
template <class Sample, PlainKernel<Sample>* kKernel>
void WithoutContext(KernelArea<Sample> area, const FilterContext&) {
  kKernel(area);
}

// Kinds whose kernels take bytes only. For 16 bits, kFacet, kMosaic and the others here that no
// later table lists find nothing.
ContextKernel<uint8_t>* FindByteKernel(KernelKind kind) {
  constexpr std::pair<KernelKind, ContextKernel<uint8_t>*> kKernels[] = {
      {kTraceContour, TraceContourKernel},
      {kMedian3x3, WithoutContext<uint8_t, Median3x3Kernel>},
      {kFacet, WithoutContext<uint8_t, FacetKernel>},
      {kDiffuse, DiffuseKernel},
      {kDiffuseDarken, DiffuseDarkenKernel},
      {kDiffuseLighten, DiffuseLightenKernel},
      {kMosaic, MosaicKernel},
  };
  return platform::LookUp(kKernels, kind);
}

template <class Sample>
ContextKernel<Sample>* FindIntegerKernel(KernelKind kind) {
  if constexpr (sizeof(Sample) == 1) {
    // This must come before the table below, since kMedian3x3 is in both: bytes get
    // Median3x3Kernel, 16 bits get MedianKernel, which also receives the context.
    if (const auto kernel = FindByteKernel(kind)) return kernel;
  }
  constexpr std::pair<KernelKind, ContextKernel<Sample>*> kKernels[] = {
      {kBlur, WithoutContext<Sample, BlurKernel<Sample>>},
      {kBlurMore, WithoutContext<Sample, BlurMoreKernel<Sample>>},
      {kSharpen, WithoutContext<Sample, SharpenKernel<Sample>>},
      {kSharpenMore, WithoutContext<Sample, SharpenMoreKernel<Sample>>},
      {kFindEdges, EdgeMagnitudeKernel<Sample>},
      {kMedian3x3, MedianKernel<Sample>},
      {kMedian, MedianKernel<Sample>},
      {kDespeckle, EdgeMaskedBlurMore<Sample>},
      {kSharpenEdges, EdgeMaskedSharpen<Sample>},
      {kMinOrMax, RepeatedMinMaxKernel<Sample>},
  };
  return platform::LookUp(kKernels, kind);
}

}  // namespace

template <class Sample>
ContextKernel<Sample>* FindKernel(KernelKind kind) {
  // The branch is dropped at compile time for float, so the integer kernels are not instantiated
  // for it. FindKernel<float>(kBlur) therefore goes straight to the last table, which has no
  // kBlur, and finds nothing.
  if constexpr (std::is_integral_v<Sample>) {
    if (const auto kernel = FindIntegerKernel<Sample>(kind)) return kernel;
  }
  // Kernels for every depth. The high-pass and unsharp entries take their blur as a template
  // argument, so the weighted and the box kinds differ only in that blur.
  constexpr std::pair<KernelKind, ContextKernel<Sample>*> kKernels[] = {
      {kConvolution, TapListConvolution<Sample>},
      {kWeightedBlur, SeparableWeightedBlur<Sample>},
      {kWeightedHighPass, BlurThenHighPass<Sample, SeparableWeightedBlur<Sample>>},
      {kWeightedUnsharp, BlurThenUnsharp<Sample, SeparableWeightedBlur<Sample>>},
      {kBoxBlur, BoxSequenceKernel<Sample>},
      {kBoxHighPass, BlurThenHighPass<Sample, BoxSequenceKernel<Sample>>},
      {kBoxUnsharp, BlurThenUnsharp<Sample, BoxSequenceKernel<Sample>>},
      {kAddNoise, AddNoiseKernel<Sample>},
      {kHorizontalRun, HorizontalRunKernel<Sample>},
      {kVerticalRun, VerticalRunKernel<Sample>},
      {kShapedConvolution, ShapedKernelConvolution<Sample>},
      {kIntensityBlur, IntensityWeightedBlur<Sample>},
  };
  return platform::LookUp(kKernels, kind);
}

// The template is defined only in this file, so its instances must be made here for callers
// elsewhere to link.
INSTANTIATE_FOR_ALL_DEPTHS(FindKernel);

}  // namespace FilterSuite
