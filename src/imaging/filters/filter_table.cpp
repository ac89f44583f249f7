/*
 * Describes the built-in filters as rows of constants and makes a `TBuiltInFilter` from each. A
 * row joins an identifier, a name, a category, a mode word and a family; rows of the simple family
 * also give a kernel, a margin and sometimes a curve over levels. `RegisterBuiltInFilters` passes
 * the filters on in the order of the rows, while `MakeSimpleBuiltInFilter` makes one of the simple
 * family from its arguments, without a row in the table.
 */
#include "imaging/filters/filter_description.h"
#include "imaging/filters/filter_families.h"

namespace Family = FilterFamilies;
using Kind = FilterSuite::KernelKind;

namespace {

// Mode words. The first three spread colours for a layer whose transparency stays.
constexpr uint32_t kMattesLayers = 0x30015;  // blurs carry the transparency along
constexpr uint32_t kSpreadsLayers = 0x30003;
constexpr uint32_t kKeepsTransparency = 0x30000;
constexpr uint32_t kLooksAtNoNeighbour = 0x10000;
constexpr uint32_t kMovesTransparency = 0x1;
constexpr uint32_t kOnWhite = 0x3D0000;
constexpr uint32_t kOnGray = 0x290000;

// Levels run from 0 to 255: 0 becomes 255, and 200 becomes 55.
uint8_t Inverted(int32_t level) { return uint8_t(255 - level); }
// How much of the source stays, by the strength of the edge.
uint8_t KeepingEdges(int32_t level) { return uint8_t(255 * std::max(level - 64, 0) / 191); }
// Level 128 gives 255 * 64 / 191 = 85 in `KeepingEdges` and so 170 here. Levels up to 64 give 0
// there and 255 here.
uint8_t KeepingAllButEdges(int32_t level) { return Inverted(KeepingEdges(level)); }

// Values follow the order of `FilterRow`'s fields. A row that ends early leaves the rest to their
// defaults, so a curve can be given only after the flag, the kernel and the margin.
constexpr FilterRow kFilters[] = {
    {"blurEvent", "Blur", "Blur", kMattesLayers, &Family::kSimple, true, Kind::kBlur, 1},
    {"blurMore", "Blur More", "Blur", kMattesLayers, &Family::kSimple, true, Kind::kBlurMore, 1},
    {"gaussianBlur", "Gaussian Blur", "Blur", kMattesLayers, &Family::kGaussianBlur},
    {"fragment", "Fragment", "Pixelate", kMattesLayers, &Family::kFragment},
    {"unsharpMask", "Unsharp Mask", "Sharpen", kSpreadsLayers, &Family::kUnsharpMask},
    {"sharpen", "Sharpen", "Sharpen", kSpreadsLayers, &Family::kSimple, true, Kind::kSharpen, 1},
    {"sharpenMore", "Sharpen More", "Sharpen", kSpreadsLayers, &Family::kSimple, true, Kind::kSharpenMore, 1},
    {"facet", "Facet", "Pixelate", kSpreadsLayers, &Family::kSimple, true, Kind::kFacet, 2},
    {"sharpenEdges", "Sharpen Edges", "Sharpen", kSpreadsLayers, &Family::kSimple, true, Kind::kSharpenEdges, 1,
     KeepingAllButEdges},
    {"despeckle", "Despeckle", "Noise", kSpreadsLayers, &Family::kSimple, true, Kind::kDespeckle, 1, KeepingEdges},
    {"findEdges", "Find Edges", "Stylize", kOnWhite, &Family::kSimple, false, Kind::kFindEdges, 1, Inverted},
    {"emboss", "Emboss", "Stylize", kOnGray, &Family::kEmboss, false},
    {"traceContour", "Trace Contour", "Stylize", kKeepsTransparency, &Family::kTraceContour, false, Kind::kTraceContour,
     1, Inverted},
    {"mosaic", "Mosaic", "Pixelate", kMattesLayers, &Family::kMosaic},
    {"addNoise", "Add Noise", "Noise", kLooksAtNoNeighbour, &Family::kAddNoise},
    {"diffuse", "Diffuse", "Stylize", kSpreadsLayers, &Family::kDiffuse},
    {"motionBlur", "Motion Blur", "Blur", kMattesLayers, &Family::kMotionBlur},
    {"dustAndScratches", "Dust & Scratches", "Noise", kKeepsTransparency, &Family::kDustAndScratches},
    {"highPass", "High Pass", "Other", kKeepsTransparency, &Family::kHighPass},
    {"custom", "Custom", "Other", kKeepsTransparency, &Family::kCustom},
    {"median", "Median", "Noise", kSpreadsLayers, &Family::kMedian},
    {"maximum", "Maximum", "Other", kSpreadsLayers, &Family::kMaximum},
    {"minimum", "Minimum", "Other", kSpreadsLayers, &Family::kMinimum},
    {"offset", "Offset", "Other", kMovesTransparency, &Family::kOffset},
};

}  // namespace

void RegisterBuiltInFilters(const Tamarind::TFilterEnumerator& take) {
  for (const FilterRow& row : kFilters) take(TBuiltInFilter(row));
}

TBuiltInFilter MakeSimpleBuiltInFilter(const char* category, const char* name, Kind kernel, const char* id,
                                       int32_t margin, uint32_t mode_word, bool adapter_flag) {
  // The row wants id, name and category, while the parameters start with category and name. All
  // three are `const char*`, so a mix-up would still compile.
  return TBuiltInFilter({id, name, category, mode_word, &Family::kSimple, adapter_flag, kernel, margin});
}
