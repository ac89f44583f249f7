
/*
 * Shifts a plane by a whole number of pixels and fills the part left bare with the background, the
 * repeated edge or the pixels pushed out at the other side. FilterArea scales the shift to the
 * level, lets one of three helpers write the destination, and merges with the source through the
 * mask last. The helpers ignore the mask, so that merge must follow them.
 */
#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/filter_families.h"
#include "imaging/filters/filter_parameters.h"
#include "imaging/filters/planes/kernel_runner.h"
#include "imaging/filters/planes/mask_merge.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/progress_steps.h"

namespace {

class TOffsetFilterCommand final : public TCommandWith<OffsetParameters> {
 public:
  using TCommandWith::TCommandWith;

  // A pixel may come from anywhere.
  VRect SelectPlane(const VRect&, int level) override { return GetInputBounds(level); }

 private:
  void FilterArea(const PlaneWork& work) override {
    const VPoint shift = GetShiftAtLevel(work.level);
    const VPoint size = GetPlaneBounds(*work.source).GetSize();
    if (GetParameters().fill == OffsetParameters::kBackground) {
      ShiftBackground(work, shift);
    } else if (size.v > 0 && size.h > 0) {
      (GetParameters().fill == OffsetParameters::kRepeat ? ShiftRepeat : ShiftWrap)(work, shift, size);
    }
    MergeSinglePlaneThroughMask(work.source, work.destination, work.mask, ToGRect(work.area));
  }
  // SelectPlane already asks for the whole input, so no margin is needed.
  VRect GetMargin(int) const override { return {}; }

  VPoint GetShiftAtLevel(int level) const {
    return {ScaleToLevel(GetParameters().vertical, level), ScaleToLevel(GetParameters().horizontal, level)};
  }

  // What isn't a colour becomes 0.
  void ShiftBackground(const PlaneWork& work, VPoint shift) const {
    const Tamarind::PixelImageTile background(request_.background, request_.space, false);
    // The fill comes first, because the translated copy then covers it wherever the shifted source
    // reaches.
    FillPlaneRect(*work.destination, work.area,
                  work.plane < background.GetChannelCount() ? *background.GetPlane(work.plane) : 0);
    VDProgressScope::UpdateCurrent();
    CopyTranslatedPlane(*work.destination, work.source, shift, work.area);
  }

  static void ShiftRepeat(const PlaneWork& work, VPoint shift, VPoint size) {
    // Beyond the size less one, only the edge is left to show. With a height of 100, a shift of
    // 250 becomes 99, and all rows already read row 0 or what lies above it.
    shift.Pin(VRect::FromCorners(VPoint{1, 1} - size, size - VPoint{1, 1}));
    RunKernel(MakeTranslatedPlane(work.source, shift), work.destination, work.area, {},
              [](FilterSuite::KernelArea<uint8_t> piece, VPoint) { CopyArea(piece); });
  }

  static void ShiftWrap(const PlaneWork& work, VPoint shift, VPoint size) {
    const auto both_ways = [](int32_t distance, int32_t extent) {
      // The remainder keeps the sign of the distance, so the second shift goes the other way. With
      // an extent of 100, a distance of 130 gives 30 and -70: one copy fills 30 to 99, the other 0
      // to 29. The two directions combined make four copies that tile the plane.
      const int32_t rest = distance % extent;
      return std::array{rest, rest > 0 ? rest - extent : rest + extent};
    };
    for (const int32_t v : both_ways(shift.v, size.v)) {
      for (const int32_t h : both_ways(shift.h, size.h)) {
        VDProgressScope::UpdateCurrent();
        CopyTranslatedPlane(*work.destination, work.source, {v, h}, work.area);
      }
    }
  }
};

}  // namespace

constinit const FilterFamily FilterFamilies::kOffset = FamilyOf<TOffsetFilterCommand>();
