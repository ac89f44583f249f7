#include "imaging/pixels/planes/combine_under_mask.h"

#include <vector>

#include "imaging/pixels/planes/tile_iterator.h"
#include "imaging/suites/blend/blend_suite.h"

namespace {

void CombineRun(uint8_t* samples, const uint8_t* mask, int32_t count, MaskCombination combination, uint8_t fill) {
  switch (combination) {
    case MaskCombination::kCut:
      for (int32_t i = 0; i < count; ++i) samples[i] = mask[i] != 0 ? samples[i] : fill;
      return;
    case MaskCombination::kTowardZero:
      return BlendSuite::ScaleTowardZero8(samples, samples, mask, 1, count, count, count, count);
    case MaskCombination::kTowardCentre:
      return BlendSuite::ScaleTowardCentre8(samples, samples, mask, 1, count, count, count, count);
    case MaskCombination::kTowardFull:
      return BlendSuite::ScaleTowardFull8(samples, samples, mask, 1, count, count, count, count);
  }
}

}  // namespace

void CombineUnderMask(const CountedBlockRef& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                      MaskCombination combination, uint8_t fill) {
  const std::optional<uint8_t> constant = mask ? FindPlaneConstant(*mask, GetPlaneBounds(*mask)) : 255;
  if (constant == 255) return CopyPlane(*destination, *source);
  if (constant == 0) {
    uint8_t value = 0;
    CombineRun(&value, &*constant, 1, combination, fill);
    return FillPlaneRect(*destination, GetPlaneBounds(*source), value);
  }

  std::vector<uint8_t> samples, weights;
  TileIterator tiles(GetPlaneBounds(*destination), destination, false);
  for (VRect tile; tiles.Next(tile);) {
    samples.resize(size_t(tile.Area()));
    weights.resize(samples.size());
    ReadPlanePixels(*source, tile, samples.data(), tile.Width());
    ReadPlanePixels(*mask, tile, weights.data(), tile.Width());
    CombineRun(samples.data(), weights.data(), int32_t(samples.size()), combination, fill);
    WritePlanePixels(*destination, tile, samples.data(), tile.Width());
  }
}
