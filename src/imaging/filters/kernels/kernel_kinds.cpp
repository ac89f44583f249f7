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

namespace FilterSuite {
namespace {

using enum KernelKind;

template <class Sample, PlainKernel<Sample>* kKernel>
void WithoutContext(KernelArea<Sample> area, const FilterContext&) {
  kKernel(area);
}

ContextKernel<uint8_t>* FindByteKernel(KernelKind kind) {
  switch (kind) {
    case kTraceContour:
      return TraceContourKernel;
    case kMedian3x3:
      return WithoutContext<uint8_t, Median3x3Kernel>;
    case kFacet:
      return WithoutContext<uint8_t, FacetKernel>;
    case kDiffuse:
      return DiffuseKernel;
    case kDiffuseDarken:
      return DiffuseDarkenKernel;
    case kDiffuseLighten:
      return DiffuseLightenKernel;
    case kMosaic:
      return MosaicKernel;
    default:
      return nullptr;
  }
}

template <class Sample>
ContextKernel<Sample>* FindIntegerKernel(KernelKind kind) {
  if constexpr (sizeof(Sample) == 1) {
    if (const auto kernel = FindByteKernel(kind)) return kernel;
  }
  switch (kind) {
    case kBlur:
      return WithoutContext<Sample, BlurKernel<Sample>>;
    case kBlurMore:
      return WithoutContext<Sample, BlurMoreKernel<Sample>>;
    case kSharpen:
      return WithoutContext<Sample, SharpenKernel<Sample>>;
    case kSharpenMore:
      return WithoutContext<Sample, SharpenMoreKernel<Sample>>;
    case kFindEdges:
      return EdgeMagnitudeKernel<Sample>;
    case kMedian3x3:
    case kMedian:
      return MedianKernel<Sample>;
    case kDespeckle:
      return EdgeMaskedBlurMore<Sample>;
    case kSharpenEdges:
      return EdgeMaskedSharpen<Sample>;
    case kMinOrMax:
      return RepeatedMinMaxKernel<Sample>;
    default:
      return nullptr;
  }
}

}  // namespace

template <class Sample>
ContextKernel<Sample>* FindKernel(KernelKind kind) {
  if constexpr (std::is_integral_v<Sample>) {
    if (const auto kernel = FindIntegerKernel<Sample>(kind)) return kernel;
  }
  switch (kind) {
    case kConvolution:
      return TapListConvolution<Sample>;
    case kWeightedBlur:
      return SeparableWeightedBlur<Sample>;
    case kWeightedHighPass:
      return BlurThenHighPass<Sample, SeparableWeightedBlur<Sample>>;
    case kWeightedUnsharp:
      return BlurThenUnsharp<Sample, SeparableWeightedBlur<Sample>>;
    case kBoxBlur:
      return BoxSequenceKernel<Sample>;
    case kBoxHighPass:
      return BlurThenHighPass<Sample, BoxSequenceKernel<Sample>>;
    case kBoxUnsharp:
      return BlurThenUnsharp<Sample, BoxSequenceKernel<Sample>>;
    case kAddNoise:
      return AddNoiseKernel<Sample>;
    case kHorizontalRun:
      return HorizontalRunKernel<Sample>;
    case kVerticalRun:
      return VerticalRunKernel<Sample>;
    case kShapedConvolution:
      return ShapedKernelConvolution<Sample>;
    case kIntensityBlur:
      return IntensityWeightedBlur<Sample>;
    default:
      return nullptr;
  }
}

INSTANTIATE_FOR_ALL_DEPTHS(FindKernel);

}  // namespace FilterSuite
