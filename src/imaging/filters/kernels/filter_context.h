// The settings of the filter that is running. Kernels only read them; each piece of a plane gets a copy that knows
// where the piece lies. What the pointers name belongs to the caller.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "imaging/filters/kernels/kernel_area.h"
#include "imaging/geometry/vrect.h"

class TConvolutionKernel;

namespace FilterSuite {

struct ShapedKernel;
class IntensityWeights;

// Clients of the suite name an operation by these numbers.
enum class KernelKind : int8_t {
  kBlur = 1,
  kBlurMore,
  kSharpen,
  kSharpenMore,
  kFindEdges,
  kTraceContour,
  kMedian3x3,
  kMedian,
  kConvolution,
  kDespeckle,
  kSharpenEdges,
  kFacet,
  kMinOrMax,
  kBlurParameters,  // this and the next two have no kernel
  kHighPassParameters,
  kUnsharpParameters,
  kWeightedBlur,
  kWeightedHighPass,
  kWeightedUnsharp,
  kBoxBlur,
  kBoxHighPass,
  kBoxUnsharp,
  kWideBlur,  // nor have these three
  kWideHighPass,
  kWideUnsharp,
  kAddNoise,
  kDiffuse,
  kMotionParameters,
  kMosaic = 30,
  kDiffuseDarken,
  kDiffuseLighten,
  kHorizontalRun,
  kVerticalRun,
  kAnisotropicDiffuse,  // a region operation
  kShapedConvolution,
  kIntensityBlur,
  kFloatSmoothing,  // and another
};

// How far the unsharp mask pushes a pixel away from its blur.
class UnsharpSettings {
 public:
  UnsharpSettings() = default;
  UnsharpSettings(int32_t amount, int32_t threshold);

  int32_t GetAmount() const { return amount_; }        // percent
  int32_t GetThreshold() const { return threshold_; }  // of 255

  // The correction for the blur minus the source, in levels of 8 and of 16 bits.
  int32_t GetCorrection8(int32_t difference) const { return table_[size_t(difference + 255)]; }
  int64_t GetCorrection16(int32_t difference) const {
    return Correct(difference, (threshold_ * int64_t{257} + 1) >> 1);
  }

 private:
  int64_t Correct(int32_t difference, int64_t threshold) const {
    const int64_t change = (factor_ * difference + 2048) >> 12;
    return change - std::max(-threshold, std::min(change, threshold));
  }

  int32_t amount_ = 0;
  int32_t threshold_ = 0;
  int64_t factor_ = 0;  // of 4096
  std::array<int16_t, 511> table_{};
};

struct FilterContext {
  int32_t radius = 0;              // median, minimum, maximum, intensity blur; 16.16 for the Gaussian blurs
  bool takes_maximum = false;      // or the minimum
  bool alternates_shapes = false;  // squares and crosses in turn come close to a disc

  const uint8_t* mapping = nullptr;     // 256 entries: for the strength of an edge, and for a contour
  const uint16_t* mapping16 = nullptr;  // 4097 entries
  uint8_t lower_level = 0;              // a contour inside what is at least this bright; 0 for none
  uint8_t upper_level = 255;            // and inside what is at most this bright; 255 for none

  const TConvolutionKernel* taps = nullptr;
  const ShapedKernel* shape = nullptr;
  const IntensityWeights* intensity = nullptr;

  std::vector<uint16_t> weights{256};  // of the separable blur: an odd number of them, 256 in all
  std::vector<int32_t> box_radii;      // the largest first
  UnsharpSettings unsharp;

  VPoint motion;  // the runs are one pixel longer than its parts
  VPoint cell;    // height and width of the mosaic

  const void* pattern = nullptr;          // noise (int16_t, float for float planes) or neighbour codes (bytes)
  const uint16_t* row_offsets = nullptr;  // into the pattern, for each row of `area`

  VRect area;          // cells and patterns start at its corner
  VPoint tile_origin;  // of the piece in hand

  std::array<void*, 2> scratch_planes{};  // what a client offers; our kernels bring their own

  VPoint GetTileOffset() const { return tile_origin - area.TopLeft(); }
};

// The shapes of most kernels.
template <class Sample>
using PlainKernel = void(KernelArea<Sample>);
template <class Sample>
using ContextKernel = void(KernelArea<Sample>, const FilterContext&);

// --- For clients of the suite, who fill a context by kinds and words instead of by its fields

// What the three words mean depends on the kind; those that are addresses must stay valid.
void SetKernelParameters(FilterContext& context, KernelKind kind, intptr_t first, intptr_t second, intptr_t third);
void SetScratchPlane(FilterContext& context, KernelKind kind, int16_t index, void* plane);
void SetTileOrigin(FilterContext& context, int32_t row, int32_t column);

struct KernelNeeds {
  bool whole_area = false;
  bool separate_output = false;
  bool mask_mode = false;
  int16_t scratch_planes = 0;

  bool operator==(const KernelNeeds&) const = default;
};
KernelNeeds GetKernelNeeds(const FilterContext& context, KernelKind kind);

// The suite lends no memory: the answer is always none.
void AcquireSuiteScratch(KernelKind kind, int64_t bytes, void*& block, int64_t& size);
void ReleaseSuiteScratch(void* block, int64_t size);

}  // namespace FilterSuite
