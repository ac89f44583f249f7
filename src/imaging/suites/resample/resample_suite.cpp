/*
 * Builds the table through which the resampling procedures are called by slot number, with
 * separate slots for each sample type. Procedures that take a `Kernel` are wrapped, so that their
 * slots lack this argument and use one shared kernel instead. `SetResampleKernel` in slot 4
 * replaces that kernel, so it has to be called before the passes that depend on it, and a pass
 * uses whatever was installed last.
 */
#include "imaging/suites/resample/resample_suite.h"

#include <array>

#include "imaging/suites/resample/resample_lines.h"
#include "imaging/suites/resample/resample_maps.h"

namespace ResampleSuite {
namespace {

// Until a kernel is installed it has no taps, and `KernelPassH` and `KernelPassV` then copy bytes
// and set deeper samples to 0.
constinit Kernel installed_kernel;

// Left undefined, so that wrapping a procedure that doesn't take a kernel first fails to compile.
template <auto kProcedure>
struct WithInstalledKernel;

// Matching the procedure's type splits off the kernel and leaves the other arguments as
// `Argument`, from which `Call` gets its signature.
template <class... Argument, void (*kProcedure)(const Kernel&, Argument...)>
struct WithInstalledKernel<kProcedure> {
  // Static, so that its address is a plain function pointer like those of the unwrapped
  // procedures.
  static void Call(Argument... arguments) { kProcedure(installed_kernel, arguments...); }
};

// Callers know a procedure by its number alone, so an entry must keep its slot. The order follows
// no rule of depth: `KernelPassH` is in slot 5 for bytes, 14 for 16 bits and 27 for floats.
std::array<SuiteProcedure, 47> MakeTable() {
  std::array<SuiteProcedure, 47> slots{};
  slots[0] = AsSuiteProcedure(&NearestByTables<uint8_t>);
  slots[1] = AsSuiteProcedure(&NearestByTables1);
  slots[2] = AsSuiteProcedure(&BoxReduceH<uint8_t>);
  slots[3] = AsSuiteProcedure(&BoxReduceV<uint8_t>);
  slots[4] = AsSuiteProcedure(&SetResampleKernel);
  slots[5] = AsSuiteProcedure(&WithInstalledKernel<KernelPassH<uint8_t>>::Call);
  slots[6] = AsSuiteProcedure(&WithInstalledKernel<KernelPassV<uint8_t>>::Call);
  slots[7] = AsSuiteProcedure(&WithInstalledKernel<ResampleRows<uint8_t>>::Call);
  slots[8] = AsSuiteProcedure(&WithInstalledKernel<ProjectRows8>::Call);
  slots[9] = AsSuiteProcedure(&MapAxis8<Outside::kClamped>);
  slots[10] = AsSuiteProcedure(&MapPlane8<Outside::kClamped>);
  slots[11] = AsSuiteProcedure(&MapAxis8<Outside::kSkipped>);
  slots[12] = AsSuiteProcedure(&MapPlane8<Outside::kSkipped>);
  slots[13] = AsSuiteProcedure(&WithInstalledKernel<ResampleRows<uint16_t>>::Call);
  slots[14] = AsSuiteProcedure(&WithInstalledKernel<KernelPassH<uint16_t>>::Call);
  slots[15] = AsSuiteProcedure(&WithInstalledKernel<KernelPassV<uint16_t>>::Call);
  slots[16] = AsSuiteProcedure(&BoxReduceH<uint16_t>);
  slots[17] = AsSuiteProcedure(&BoxReduceV<uint16_t>);
  slots[18] = AsSuiteProcedure(&NearestByTables<uint16_t>);
  slots[19] = AsSuiteProcedure(&MapAxisPixels<uint32_t, uint8_t>);
  slots[20] = AsSuiteProcedure(&MapPlanePixels<uint32_t, uint8_t>);
  slots[21] = AsSuiteProcedure(&MapAxisPixels<int64_t, uint8_t>);
  slots[22] = AsSuiteProcedure(&MapPlanePixels<int64_t, uint8_t>);
  slots[23] = AsSuiteProcedure(&MapAxisPixels<int64_t, uint16_t>);
  slots[24] = AsSuiteProcedure(&MapPlanePixels<int64_t, uint16_t>);
  slots[25] = AsSuiteProcedure(&BlockAverage8);
  slots[26] = AsSuiteProcedure(&WithInstalledKernel<ResampleRows<float>>::Call);
  slots[27] = AsSuiteProcedure(&WithInstalledKernel<KernelPassH<float>>::Call);
  slots[28] = AsSuiteProcedure(&WithInstalledKernel<KernelPassV<float>>::Call);
  slots[29] = AsSuiteProcedure(&BoxReduceH<float>);
  slots[30] = AsSuiteProcedure(&BoxReduceV<float>);
  slots[31] = AsSuiteProcedure(&NearestByTables<float>);
  // From here to slot 41 the even slots have `false` as the last argument and the odd ones `true`.
  slots[32] = AsSuiteProcedure(&SampleLine<uint8_t, uint8_t, false>);
  slots[33] = AsSuiteProcedure(&SampleLine<uint8_t, uint8_t, true>);
  slots[34] = AsSuiteProcedure(&SampleLine<uint8_t, uint16_t, false>);
  slots[35] = AsSuiteProcedure(&SampleLine<uint8_t, uint16_t, true>);
  slots[36] = AsSuiteProcedure(&SampleLine<uint16_t, uint8_t, false>);
  slots[37] = AsSuiteProcedure(&SampleLine<uint16_t, uint8_t, true>);
  slots[38] = AsSuiteProcedure(&SampleLine<uint16_t, uint16_t, false>);
  slots[39] = AsSuiteProcedure(&SampleLine<uint16_t, uint16_t, true>);
  slots[40] = AsSuiteProcedure(&SampleLine<float, float, false>);
  slots[41] = AsSuiteProcedure(&SampleLine<float, float, true>);
  slots[42] = AsSuiteProcedure(&ScanPolygon);
  slots[43] = AsSuiteProcedure(&ScanPolygonClipped);
  slots[44] = AsSuiteProcedure(&FillPolygon<uint8_t>);
  slots[45] = AsSuiteProcedure(&FillPolygon<uint16_t>);
  slots[46] = AsSuiteProcedure(&FillPolygon<float>);
  return slots;
}

}  // namespace

uint16_t SetResampleKernel(uint16_t taps, const int16_t* weights) {
  // Only a view of the weights is kept, so the caller's array must stay in place for as long as
  // passes use it. It needs 128 sets of taps: 512 entries for 4 taps.
  installed_kernel = {taps, {weights, size_t{taps} * Kernel::kPhases}};
  return taps;
}

SuiteTable Table() {
  // Filled at the first call and kept until the program ends.
  static const auto table = MakeTable();
  return table;
}

}  // namespace ResampleSuite
