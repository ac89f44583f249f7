/*
 * Works with codes that name one pixel of a 3 by 3 patch, counted row by row from 0 at the top
 * left, with 4 for the pixel itself. One step writes codes into the destination, and a later one
 * replaces each code there with the pixel it names, so the order of the steps is fixed. Facet
 * derives its codes from local deviation; the diffuse kernels copy theirs from the context's
 * pattern.
 */
#include "imaging/filters/kernels/neighbours/neighbour_codes.h"

#include <array>

#include "imaging/filters/kernels/blurs/smooth_kernels.h"
#include "imaging/filters/kernels/neighbours/edge_kernels.h"
#include "imaging/filters/kernels/noise_pattern.h"

namespace FilterSuite {
namespace {

// The destination must hold codes from 0 to 8 on entry, since they index the offsets unchecked. A
// second run would take pixels for codes.
template <class Choose>
void ReplaceCodes(KernelArea<uint8_t> area, const Choose& choose) {
  std::array<ptrdiff_t, 9> offsets;
  // Code 0 is one row up and one pixel left, code 5 is 0 rows and one pixel right. Row bytes serve
  // as a sample distance because samples are bytes.
  for (int code = 0; code < 9; ++code) offsets[size_t(code)] = (code / 3 - 1) * area.source.row_bytes + code % 3 - 1;
  for (int32_t y = 0; y < area.rows; ++y) {
    const uint8_t* from = area.source.Row(y);
    uint8_t* to = area.destination.Row(y);
    for (ptrdiff_t x = 0; x < area.columns; ++x) to[x] = choose(from[x], from[x + offsets[to[x]]]);
  }
}

void Diffuse(KernelArea<uint8_t> area, const FilterContext& context, PlainKernel<uint8_t>* fetch) {
  CopyRowsByOffsetKernel(area.destination, area.rows, area.columns, static_cast<const uint8_t*>(context.pattern),
                         context.row_offsets, context.GetTileOffset());
  fetch(area);
}

}  // namespace

// Among equal pixels the first in this order wins.
void MinNeighbourCodeKernel(KernelArea<uint8_t> area) {
  MapPatches(area, [](const Patch& p) {
    int32_t least = p.c, code = 4;
    const auto visit = [&](int32_t value, int32_t its_code) {
      // The code must be chosen before the least value is updated, as it compares with the old
      // one. In a flat patch the code stays 4.
      code = value < least ? its_code : code;
      least = std::min(least, value);
    };
    visit(p.e, 5);
    visit(p.w, 3);
    visit(p.n, 1);
    visit(p.s, 7);
    visit(p.sw, 6);
    visit(p.ne, 2);
    visit(p.se, 8);
    visit(p.nw, 0);
    return code;
  });
}

void TakeNeighbourKernel(KernelArea<uint8_t> area) {
  ReplaceCodes(area, [](uint8_t, uint8_t named) { return named; });
}

void DarkerNeighbourKernel(KernelArea<uint8_t> area) {
  ReplaceCodes(area, [](uint8_t centre, uint8_t named) { return std::min(centre, named); });
}

void LighterNeighbourKernel(KernelArea<uint8_t> area) {
  ReplaceCodes(area, [](uint8_t centre, uint8_t named) { return std::max(centre, named); });
}

void RandomCodeKernel(uint8_t* codes, int32_t count) {
  // The fifth entry is 8 instead of 4, so a pixel is never given its own code.
  constexpr std::array<uint8_t, 8> kNeighbours{0, 1, 2, 3, 8, 5, 6, 7};
  uint32_t bits = 0;
  // One random number serves four codes, three bits from each group of four. Low digits of 0x4321
  // give the codes 1, 2, 3 and 8.
  for (int32_t i = 0; i < count; ++i, bits >>= 4) {
    if (i % 4 == 0) bits = NextNoiseRandom();
    codes[i] = kNeighbours[bits & 7];
  }
}

void CopyRowsByOffsetKernel(PlaneRows<uint8_t> destination, int32_t rows, int32_t columns, const uint8_t* pattern,
                            const uint16_t* row_offsets, VPoint offset) {
  for (int32_t y = 0; y < rows; ++y) {
    // Rows and columns count from the corner of the whole area, not of the piece, so neighbouring
    // pieces continue the same pattern. The pattern must reach the row's offset plus offset.h plus
    // the columns.
    std::copy_n(pattern + row_offsets[offset.v + y] + offset.h, columns, destination.Row(y));
  }
}

void FacetKernel(KernelArea<uint8_t> area) {
  if (area.IsEmpty()) return;
  ScratchPlane<uint8_t> scratch(area.rows, area.columns, 1);
  // The scratch plane is filled one pixel beyond the area on every side, since a code may name a
  // neighbour there. The kernels that fill it look one pixel further, so the picture is read two
  // pixels beyond the area. This must be built before area.source is redirected to the scratch
  // plane.
  const auto into_scratch = Grown<uint8_t>({area.source, scratch.Rows(), area.rows, area.columns}, 1);
  area.source = scratch.Source();
  // The deviations yield the codes, then the means overwrite the deviations, and the codes are
  // replaced by means. Each pixel thus becomes the mean of the patch around its least varied
  // neighbour, or around itself. The picture is read again after codes are written, so it must not
  // overlap the destination.
  LocalDeviationKernel(into_scratch);
  MinNeighbourCodeKernel(area);
  Mean3x3Kernel(into_scratch);
  TakeNeighbourKernel(area);
}

void DiffuseKernel(KernelArea<uint8_t> area, const FilterContext& context) {
  Diffuse(area, context, TakeNeighbourKernel);
}

void DiffuseDarkenKernel(KernelArea<uint8_t> area, const FilterContext& context) {
  Diffuse(area, context, DarkerNeighbourKernel);
}

void DiffuseLightenKernel(KernelArea<uint8_t> area, const FilterContext& context) {
  Diffuse(area, context, LighterNeighbourKernel);
}

}  // namespace FilterSuite
