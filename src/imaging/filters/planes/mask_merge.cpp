/*
 * Joins planes pixel by pixel as a mask says. JoinUnderMask carries all the functions here: it
 * walks over the destination's tiles, settles those with a constant mask of 0 or 255 itself and
 * gives the others to a loop that the caller picks. That loop decides what the levels in between
 * mean. If one of the planes or the mask is null, it does nothing.
 */
#include "imaging/filters/planes/mask_merge.h"

#include "imaging/filters/planes/kernel_runner.h"
#include "imaging/pixels/areas/area_transfer.h"
#include "imaging/pixels/planes/tile_iterator.h"
#include "imaging/suites/blend/blend_suite.h"

namespace {

// For a loop that leaves the destination as it is under a full mask, and takes the source under an empty one.
void JoinUnderMask(const CountedBlockRef& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                   const VRect& area, BlendSuite::MaskedLoop<uint8_t>& join) {
  if (!source || !destination || !mask) return;
  TileIterator tiles(area, destination);
  for (VRect tile; tiles.Next(tile);) {
    const std::optional<uint8_t> constant = FindPlaneConstant(*mask, tile);
    // Outside its bounds a mask counts as 0, so that a tile that sticks out can't be skipped as
    // full.
    if (constant == 255 && GetPlaneBounds(*mask).Contains(tile)) continue;
    if (constant == 0) {
      // Source and destination are one plane when CompensateTransparency calls; there is nothing
      // to copy then.
      if (source != destination) CopyPlaneRect(*destination, *source, tile);
      continue;
    }
    CVMAccessor from(*source, tile), weights(*mask, tile);
    CVMDirtyPtr to(*destination, tile);
    join(from.GetMemory(), to.GetMemory(), weights.GetMemory(), tile.Height(), tile.Width(), from.GetRowBytes(),
         to.GetRowBytes(), weights.GetRowBytes());
    to.WriteBack();
  }
}

void CopyWhereMaskIsZero(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows,
                         int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes,
                         ptrdiff_t mask_row_bytes) {
  // Nothing is mixed: with 10 in the source and 200 in the destination, weight 0 gives 10, and
  // weight 1 already keeps 200.
  ForSamples(
      rows, columns, [](uint8_t from, uint8_t& to, uint8_t weight) { to = weight == 0 ? from : to; },
      PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes},
      PlaneRows{mask, mask_row_bytes});
}

}  // namespace

void MergeThroughMask(const PlaneArray& source, const PlaneArray& destination, const CountedBlockRef& mask,
                      const GRect& area) {
  // Counts the planes that both sides have, for the progress: with three of them the steps take
  // 1/3, 1/2 and then all of what is left.
  int remaining = std::popcount(source.GetChannelSet().GetBits() & destination.GetChannelSet().GetBits());
  for (int slot = 0; slot < PlaneArray::kSlots; ++slot) {
    if (!source[slot] || !destination[slot]) continue;
    StVDProgressStep step(1.0 / remaining--);
    MergeSinglePlaneThroughMask(source[slot], destination[slot], mask, area);
    step.Close();
  }
}

void MergeSinglePlaneThroughMask(const CountedBlockRef& source, const CountedBlockRef& destination,
                                 const CountedBlockRef& mask, const GRect& area) {
  JoinUnderMask(source, destination, mask, ToVRect(area), BlendSuite::MaskedSelect8);
}

void RestoreUnselected(const CountedBlockRef& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                       const VRect& area) {
  JoinUnderMask(source, destination, mask, area, CopyWhereMaskIsZero);
}

void FillThroughMask(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area,
                     const CountedBlockRef& mask, uint8_t value) {
  if (!source || !destination) return;
  // Source and destination may be one plane, and the fill would destroy the pixels that the merge
  // has to bring back.
  const CountedBlockRef unchanged = PlaneReference(source).GetSnapshot().plane;
  // The value goes over the whole area first; the merge then restores the source where the mask
  // isn't full. With a null mask the merge does nothing and the fill stays everywhere.
  FillPlaneRect(*destination, area, value);
  MergeSinglePlaneThroughMask(unchanged, destination, mask, ToGRect(area));
}

void CompensateTransparency(MaskCombination matte, const CountedBlockRef& transparency, const CountedBlockRef& target,
                            const VRect& area) {
  // The target is both source and destination, so that it is divided in place. Tiles whose
  // transparency is 0 throughout, or 255 throughout, stay as they are and never reach a division.
  JoinUnderMask(target, target, transparency, area,
                matte == MaskCombination::kTowardZero   ? BlendSuite::DividePlanes8
                : matte == MaskCombination::kTowardFull ? BlendSuite::DivideComplement8
                                                        : BlendSuite::DivideSigned8);
}
