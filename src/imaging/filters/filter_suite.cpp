/*
 * Builds the numbered table through which clients reach the image kernels: one array of 187
 * procedures, filled once and then handed out unchanged. The slot number is the contract, so the
 * place of a kernel matters as much as its code. Kernels written as templates take one slot for
 * each sample type offered, be it `uint8_t`, `uint16_t` or `float`, and the slots of one kernel
 * often lie far apart. `MakeTable` does the filling, and `Table` keeps the result for the life of
 * the program.
 */
#include "imaging/filters/filter_suite.h"

#include <array>

#include "imaging/filters/kernels/blurs/box_passes.h"
#include "imaging/filters/kernels/blurs/gaussian_weights.h"
#include "imaging/filters/kernels/blurs/intensity_blur.h"
#include "imaging/filters/kernels/blurs/mosaic.h"
#include "imaging/filters/kernels/blurs/smooth_kernels.h"
#include "imaging/filters/kernels/blurs/tent_passes.h"
#include "imaging/filters/kernels/filter_context.h"
#include "imaging/filters/kernels/neighbours/convolution_kernel.h"
#include "imaging/filters/kernels/neighbours/edge_kernels.h"
#include "imaging/filters/kernels/neighbours/neighbour_codes.h"
#include "imaging/filters/kernels/neighbours/rank_kernels.h"
#include "imaging/filters/kernels/neighbours/relief_shading.h"
#include "imaging/filters/kernels/neighbours/shaped_convolution.h"
#include "imaging/filters/kernels/neighbours/sharpen_kernels.h"
#include "imaging/filters/kernels/noise_pattern.h"
#include "imaging/filters/kernels/regions/accumulators.h"
#include "imaging/filters/kernels/regions/float_diffusion.h"
#include "imaging/filters/kernels/regions/relaxation.h"
#include "imaging/filters/kernels/tones/contrast_kernels.h"
#include "imaging/filters/kernels/tones/difference_planes.h"
#include "imaging/filters/kernels/tones/masked_tone.h"
#include "imaging/filters/kernels/tones/range_mapping.h"
#include "imaging/filters/kernels/tones/tone_curves.h"

namespace FilterSuite {
namespace {

// Wraps the 16-bit blend of slot 98 for slot 99. The wrapped kernel takes a struct of options as
// its last argument, while this one takes a single bool for `shifts` and fixes `doubles` to true.
// It is a plain function because a slot is filled from a function's address, which can't carry a
// fixed option along.
void DoubledBlend16(KernelArea<uint16_t> area, PlaneRows<const uint16_t> other, PlaneRows<const int32_t> accumulator,
                    const RegionMasks& masks, bool shifts) {
  TexturePreservingBlendKernel(area, other, accumulator, masks, {.shifts = shifts, .doubles = true});
}

// Fills each index from 0 to 186 exactly once. `AsSuiteProcedure` brings functions of different
// signatures to one type, so the compiler can't notice two exchanged lines: swapping slots 98 and
// 99 would still build, though one takes a struct of options where the other takes a bool. Change
// a kernel's signature only together with its callers.
std::array<SuiteProcedure, 187> MakeTable() {
  // The braces value-initialise the array, so an index left out below would not hold an
  // indeterminate value. The size, here and in the return type, has to grow with the last index.
  std::array<SuiteProcedure, 187> slots{};
  slots[0] = AsSuiteProcedure(&SetKernelParameters);
  slots[1] = AsSuiteProcedure(&GetKernelNeeds);
  slots[2] = AsSuiteProcedure(&AcquireSuiteScratch);
  slots[3] = AsSuiteProcedure(&ReleaseSuiteScratch);
  slots[4] = AsSuiteProcedure(&SetScratchPlane);
  // The one-byte kernels come first and their wider forms much later. Slots 5 to 8 return for
  // `uint16_t` in the same order, 108 higher: `SharpenKernel` is 7 here and 115 there.
  slots[5] = AsSuiteProcedure(&BlurKernel<uint8_t>);
  slots[6] = AsSuiteProcedure(&BlurMoreKernel<uint8_t>);
  slots[7] = AsSuiteProcedure(&SharpenKernel<uint8_t>);
  slots[8] = AsSuiteProcedure(&SharpenMoreKernel<uint8_t>);
  slots[9] = AsSuiteProcedure(&EdgeMagnitudeKernel<uint8_t>);
  slots[10] = AsSuiteProcedure(&TraceContourKernel);
  slots[11] = AsSuiteProcedure(&TapListConvolution<uint8_t>);
  slots[12] = AsSuiteProcedure(&LocalDeviationKernel);
  slots[13] = AsSuiteProcedure(&MinNeighbourCodeKernel);
  slots[14] = AsSuiteProcedure(&Mean3x3Kernel);
  slots[15] = AsSuiteProcedure(&TakeNeighbourKernel);
  // These two swap places for `uint16_t`: the sharpening is 16 here and 118 there, the blurring 17
  // and 117, so no single offset links them.
  slots[16] = AsSuiteProcedure(&EdgeMaskedSharpen<uint8_t>);
  slots[17] = AsSuiteProcedure(&EdgeMaskedBlurMore<uint8_t>);
  slots[18] = AsSuiteProcedure(&FacetKernel);
  slots[19] = AsSuiteProcedure(&MinMaxOfThree<uint8_t>);
  slots[20] = AsSuiteProcedure(&MinMax3x3Pass<uint8_t>);
  slots[21] = AsSuiteProcedure(&RepeatedMinMaxKernel<uint8_t>);
  slots[22] = AsSuiteProcedure(&MedianKernel<uint8_t>);
  slots[23] = AsSuiteProcedure(&Median3x3Kernel);
  slots[24] = AsSuiteProcedure(&GetWeightLimits);
  slots[25] = AsSuiteProcedure(&SetSeparableWeights);
  // A slot holds a procedure and not a number, so the constant goes in as a template argument.
  slots[26] = AsSuiteProcedure(&FixedAnswer<kMaxWeightedRadius>);
  // For one-byte samples the two single passes precede `SeparableWeightedBlur`; for `uint16_t` and
  // `float` that blur comes before its passes, at 74 and 140.
  slots[27] = AsSuiteProcedure(&HorizontalWeightedPass<uint8_t>);
  slots[28] = AsSuiteProcedure(&VerticalWeightedPass<uint8_t>);
  slots[29] = AsSuiteProcedure(&SeparableWeightedBlur<uint8_t>);
  slots[30] = AsSuiteProcedure(&MakeBoxPasses);
  // The six box kernels keep their order in each sample type: 31 to 36, 77 to 82 and 143 to 148.
  slots[31] = AsSuiteProcedure(&BoxBlurKernel<uint8_t>);
  slots[32] = AsSuiteProcedure(&BoxSequenceKernel<uint8_t>);
  slots[33] = AsSuiteProcedure(&HorizontalBoxPass<uint8_t>);
  slots[34] = AsSuiteProcedure(&VerticalBoxPass<uint8_t>);
  slots[35] = AsSuiteProcedure(&HorizontalBoxSequence<uint8_t>);
  slots[36] = AsSuiteProcedure(&VerticalBoxSequence<uint8_t>);
  slots[37] = AsSuiteProcedure(&HighPassDifferenceKernel<uint8_t>);
  // The blur is a template argument, so each pairing of a blur with what follows it is a function
  // of its own. Two such followers, two blurs and three sample types make twelve slots: 38, 39,
  // 41, 42, 85 to 88 and 151 to 154. The sample type is written twice and has to agree, as it does
  // in all twelve.
  slots[38] = AsSuiteProcedure(&BlurThenHighPass<uint8_t, SeparableWeightedBlur<uint8_t>>);
  slots[39] = AsSuiteProcedure(&BlurThenHighPass<uint8_t, BoxSequenceKernel<uint8_t>>);
  slots[40] = AsSuiteProcedure(&UnsharpKernel<uint8_t>);
  slots[41] = AsSuiteProcedure(&BlurThenUnsharp<uint8_t, SeparableWeightedBlur<uint8_t>>);
  slots[42] = AsSuiteProcedure(&BlurThenUnsharp<uint8_t, BoxSequenceKernel<uint8_t>>);
  slots[43] = AsSuiteProcedure(&RandomCodeKernel);
  slots[44] = AsSuiteProcedure(&RandomRowOffsetsKernel);
  slots[45] = AsSuiteProcedure(&CopyRowsByOffsetKernel);
  slots[46] = AsSuiteProcedure(&DarkerNeighbourKernel);
  slots[47] = AsSuiteProcedure(&LighterNeighbourKernel);
  slots[48] = AsSuiteProcedure(&UniformNoiseKernel);
  slots[49] = AsSuiteProcedure(&GaussianNoiseKernel);
  slots[50] = AsSuiteProcedure(&AddNoiseRowsKernel);
  slots[51] = AsSuiteProcedure(&BlockAverageKernel);
  slots[52] = AsSuiteProcedure(&SquareCellsKernel);
  slots[53] = AsSuiteProcedure(&EnvelopeContrastKernel);
  slots[54] = AsSuiteProcedure(&OffsetDifferenceKernel);
  slots[55] = AsSuiteProcedure(&SetTileOrigin);
  slots[56] = AsSuiteProcedure(&MosaicKernel);
  slots[57] = AsSuiteProcedure(&AddNoiseKernel<uint8_t>);
  slots[58] = AsSuiteProcedure(&DiffuseKernel);
  slots[59] = AsSuiteProcedure(&DiffuseDarkenKernel);
  slots[60] = AsSuiteProcedure(&DiffuseLightenKernel);
  slots[61] = AsSuiteProcedure(&HorizontalRunKernel<uint8_t>);
  slots[62] = AsSuiteProcedure(&VerticalRunKernel<uint8_t>);
  // Four tent passes, each for two count types. Slots 63 to 66 finish one type before the next,
  // while 67 to 70 finish one pass before the next: `TentColumnPass` is 69 for `TentCounts` and 70
  // for `ShortTentCounts`.
  slots[63] = AsSuiteProcedure(&TentRowPass<TentCounts>);
  slots[64] = AsSuiteProcedure(&TentColumnPassTo8<TentCounts>);
  slots[65] = AsSuiteProcedure(&TentRowPass<ShortTentCounts>);
  slots[66] = AsSuiteProcedure(&TentColumnPassTo8<ShortTentCounts>);
  slots[67] = AsSuiteProcedure(&TentColumnPassInverted<TentCounts>);
  slots[68] = AsSuiteProcedure(&TentColumnPassInverted<ShortTentCounts>);
  slots[69] = AsSuiteProcedure(&TentColumnPass<TentCounts>);
  slots[70] = AsSuiteProcedure(&TentColumnPass<ShortTentCounts>);
  slots[71] = AsSuiteProcedure(&ReliefShading);
  slots[72] = AsSuiteProcedure(&MaskedReliefShading);
  slots[73] = AsSuiteProcedure(&MedianKernel<uint16_t>);
  // Slots 74 to 88 and 140 to 154 hold the same fifteen kernels in the same order, first for
  // `uint16_t` and then for `float`, so adding 66 leads from one to the other:
  // `HorizontalBoxSequence` is 81 and 147. The one-byte forms between 27 and 42 are ordered
  // differently, so no single offset reaches them.
  slots[74] = AsSuiteProcedure(&SeparableWeightedBlur<uint16_t>);
  slots[75] = AsSuiteProcedure(&HorizontalWeightedPass<uint16_t>);
  slots[76] = AsSuiteProcedure(&VerticalWeightedPass<uint16_t>);
  slots[77] = AsSuiteProcedure(&BoxBlurKernel<uint16_t>);
  slots[78] = AsSuiteProcedure(&BoxSequenceKernel<uint16_t>);
  slots[79] = AsSuiteProcedure(&HorizontalBoxPass<uint16_t>);
  slots[80] = AsSuiteProcedure(&VerticalBoxPass<uint16_t>);
  slots[81] = AsSuiteProcedure(&HorizontalBoxSequence<uint16_t>);
  slots[82] = AsSuiteProcedure(&VerticalBoxSequence<uint16_t>);
  slots[83] = AsSuiteProcedure(&UnsharpKernel<uint16_t>);
  slots[84] = AsSuiteProcedure(&HighPassDifferenceKernel<uint16_t>);
  slots[85] = AsSuiteProcedure(&BlurThenUnsharp<uint16_t, SeparableWeightedBlur<uint16_t>>);
  slots[86] = AsSuiteProcedure(&BlurThenUnsharp<uint16_t, BoxSequenceKernel<uint16_t>>);
  slots[87] = AsSuiteProcedure(&BlurThenHighPass<uint16_t, SeparableWeightedBlur<uint16_t>>);
  slots[88] = AsSuiteProcedure(&BlurThenHighPass<uint16_t, BoxSequenceKernel<uint16_t>>);
  slots[89] = AsSuiteProcedure(&AddNoiseKernel<uint16_t>);
  slots[90] = AsSuiteProcedure(&NoiseValuesKernel);
  slots[91] = AsSuiteProcedure(&CoherenceFillKernel);
  slots[92] = AsSuiteProcedure(&QuadharmonicFillKernel);
  slots[93] = AsSuiteProcedure(&BiharmonicFillKernel);
  slots[94] = AsSuiteProcedure(&HarmonicFillKernel);
  slots[95] = AsSuiteProcedure(&MaskedCopyKernel<uint8_t>);
  slots[96] = AsSuiteProcedure(&MaskedCopyKernel<uint16_t>);
  slots[97] = AsSuiteProcedure(&SmoothIterateKernel);
  // Here the caller chooses all the options, `doubles` included, which slot 99 fixes. The one-byte
  // form follows at 100, after both two-byte entries.
  slots[98] = AsSuiteProcedure(&TexturePreservingBlendKernel<uint16_t>);
  slots[99] = AsSuiteProcedure(&DoubledBlend16);
  slots[100] = AsSuiteProcedure(&TexturePreservingBlendKernel<uint8_t>);
  slots[101] = AsSuiteProcedure(&AccumulatorToPlaneKernel<uint8_t>);
  slots[102] = AsSuiteProcedure(&AccumulatorToPlaneKernel<uint16_t>);
  // The sample types change order for this one kernel, two bytes at 103 and one at 104, whereas
  // its neighbours on both sides start with one byte.
  slots[103] = AsSuiteProcedure(&AccumulatorFromDifferenceKernel<uint16_t>);
  slots[104] = AsSuiteProcedure(&AccumulatorFromDifferenceKernel<uint8_t>);
  slots[105] = AsSuiteProcedure(&AccumulatorFromPlaneKernel<uint8_t>);
  slots[106] = AsSuiteProcedure(&AccumulatorFromPlaneKernel<uint16_t>);
  slots[107] = AsSuiteProcedure(&ShapedKernelConvolution<uint8_t>);
  slots[108] = AsSuiteProcedure(&ShapedKernelConvolution<uint16_t>);
  slots[109] = AsSuiteProcedure(&MinMaxOfThree<uint16_t>);
  slots[110] = AsSuiteProcedure(&MinMax3x3Pass<uint16_t>);
  slots[111] = AsSuiteProcedure(&RepeatedMinMaxKernel<uint16_t>);
  slots[112] = AsSuiteProcedure(&EdgeMagnitudeKernel<uint16_t>);
  slots[113] = AsSuiteProcedure(&BlurKernel<uint16_t>);
  slots[114] = AsSuiteProcedure(&BlurMoreKernel<uint16_t>);
  slots[115] = AsSuiteProcedure(&SharpenKernel<uint16_t>);
  slots[116] = AsSuiteProcedure(&SharpenMoreKernel<uint16_t>);
  slots[117] = AsSuiteProcedure(&EdgeMaskedBlurMore<uint16_t>);
  slots[118] = AsSuiteProcedure(&EdgeMaskedSharpen<uint16_t>);
  slots[119] = AsSuiteProcedure(&HorizontalRunKernel<uint16_t>);
  slots[120] = AsSuiteProcedure(&VerticalRunKernel<uint16_t>);
  slots[121] = AsSuiteProcedure(&TapListConvolution<uint16_t>);
  // From here to slot 139 each kernel fills a pair, with `uint8_t` at the even index and
  // `uint16_t` at the odd one, so `PlaneHistogram` is 132 and 133. Inserting a kernel in this run
  // would shift the numbers after it; a new one belongs behind the last slot.
  slots[122] = AsSuiteProcedure(&MaskedToneBlendRGB<uint8_t>);
  slots[123] = AsSuiteProcedure(&MaskedToneBlendRGB<uint16_t>);
  slots[124] = AsSuiteProcedure(&MaskedToneBlendGray<uint8_t>);
  slots[125] = AsSuiteProcedure(&MaskedToneBlendGray<uint16_t>);
  slots[126] = AsSuiteProcedure(&RangeWeightAccumulate<uint8_t>);
  slots[127] = AsSuiteProcedure(&RangeWeightAccumulate<uint16_t>);
  slots[128] = AsSuiteProcedure(&TableWeightPlanes<uint8_t>);
  slots[129] = AsSuiteProcedure(&TableWeightPlanes<uint16_t>);
  slots[130] = AsSuiteProcedure(&LuminanceMaximumMix<uint8_t>);
  slots[131] = AsSuiteProcedure(&LuminanceMaximumMix<uint16_t>);
  slots[132] = AsSuiteProcedure(&PlaneHistogram<uint8_t>);
  slots[133] = AsSuiteProcedure(&PlaneHistogram<uint16_t>);
  slots[134] = AsSuiteProcedure(&PullTowardNeutral<uint8_t>);
  slots[135] = AsSuiteProcedure(&PullTowardNeutral<uint16_t>);
  slots[136] = AsSuiteProcedure(&LinearRangeMapRGB<uint8_t>);
  slots[137] = AsSuiteProcedure(&LinearRangeMapRGB<uint16_t>);
  slots[138] = AsSuiteProcedure(&LinearRangeMap<uint8_t>);
  slots[139] = AsSuiteProcedure(&LinearRangeMap<uint16_t>);
  slots[140] = AsSuiteProcedure(&SeparableWeightedBlur<float>);
  slots[141] = AsSuiteProcedure(&HorizontalWeightedPass<float>);
  slots[142] = AsSuiteProcedure(&VerticalWeightedPass<float>);
  slots[143] = AsSuiteProcedure(&BoxBlurKernel<float>);
  slots[144] = AsSuiteProcedure(&BoxSequenceKernel<float>);
  slots[145] = AsSuiteProcedure(&HorizontalBoxPass<float>);
  slots[146] = AsSuiteProcedure(&VerticalBoxPass<float>);
  slots[147] = AsSuiteProcedure(&HorizontalBoxSequence<float>);
  slots[148] = AsSuiteProcedure(&VerticalBoxSequence<float>);
  slots[149] = AsSuiteProcedure(&UnsharpKernel<float>);
  slots[150] = AsSuiteProcedure(&HighPassDifferenceKernel<float>);
  slots[151] = AsSuiteProcedure(&BlurThenUnsharp<float, SeparableWeightedBlur<float>>);
  slots[152] = AsSuiteProcedure(&BlurThenUnsharp<float, BoxSequenceKernel<float>>);
  slots[153] = AsSuiteProcedure(&BlurThenHighPass<float, SeparableWeightedBlur<float>>);
  slots[154] = AsSuiteProcedure(&BlurThenHighPass<float, BoxSequenceKernel<float>>);
  // The widest type comes first here: `float`, `uint16_t`, then `uint8_t`. Code that counts up
  // with the sample size would land on the wrong kernel.
  slots[155] = AsSuiteProcedure(&IntensityWeightedBlur<float>);
  slots[156] = AsSuiteProcedure(&IntensityWeightedBlur<uint16_t>);
  slots[157] = AsSuiteProcedure(&IntensityWeightedBlur<uint8_t>);
  slots[158] = AsSuiteProcedure(&FloatNoiseValuesKernel);
  slots[159] = AsSuiteProcedure(&AddNoiseKernel<float>);
  slots[160] = AsSuiteProcedure(&SetSingleBoxPass);
  slots[161] = AsSuiteProcedure(&HorizontalRunKernel<float>);
  slots[162] = AsSuiteProcedure(&VerticalRunKernel<float>);
  slots[163] = AsSuiteProcedure(&ShapedKernelConvolution<float>);
  slots[164] = AsSuiteProcedure(&MaskedDifferenceTone<uint8_t>);
  slots[165] = AsSuiteProcedure(&MaskedDifferenceTone<uint16_t>);
  slots[166] = AsSuiteProcedure(&TapListConvolution<float>);
  // Listed for `uint16_t` and `float` only; the slot before it belongs to another kernel and is no
  // one-byte form of this one.
  slots[167] = AsSuiteProcedure(&UnsharpApplyKernel<uint16_t>);
  slots[168] = AsSuiteProcedure(&UnsharpApplyKernel<float>);
  slots[169] = AsSuiteProcedure(&SignedDifference<uint8_t>);
  slots[170] = AsSuiteProcedure(&SignedDifference<uint16_t>);
  slots[171] = AsSuiteProcedure(&AddSignedDifference<uint8_t>);
  slots[172] = AsSuiteProcedure(&AddSignedDifference<uint16_t>);
  slots[173] = AsSuiteProcedure(&DiffusionTensorKernel);
  slots[174] = AsSuiteProcedure(&TensorDiffusionSteps);
  slots[175] = AsSuiteProcedure(&BlockPoissonSteps);
  slots[176] = AsSuiteProcedure(&FixedToFloatKernel<uint8_t>);
  slots[177] = AsSuiteProcedure(&FixedToFloatKernel<uint16_t>);
  slots[178] = AsSuiteProcedure(&FloatToFixedKernel<uint8_t>);
  slots[179] = AsSuiteProcedure(&FloatToFixedKernel<uint16_t>);
  slots[180] = AsSuiteProcedure(&FloatLinearPowerMap);
  slots[181] = AsSuiteProcedure(&FloatWeightedSumKernel);
  slots[182] = AsSuiteProcedure(&FloatLogKernel);
  slots[183] = AsSuiteProcedure(&CompressKernel);
  slots[184] = AsSuiteProcedure(&CompressColourKernel);
  slots[185] = AsSuiteProcedure(&PowerKernel);
  slots[186] = AsSuiteProcedure(&PowerColourKernel);
  return slots;
}

}  // namespace

// The array is built on the first call and only once, even if several threads arrive together, as
// the language promises for a local static. Its slots then stay at one address, which matters
// wherever a `SuiteTable` refers to them.
SuiteTable Table() {
  static const auto table = MakeTable();
  return table;
}

}  // namespace FilterSuite
