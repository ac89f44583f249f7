#include <vector>

#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/filter_families.h"
#include "imaging/filters/filter_parameters.h"
#include "imaging/filters/planes/blur_filters.h"
#include "imaging/pixels/areas/area_transfer.h"
#include "imaging/pixels/planes/lookup_table.h"
#include "imaging/pixels/planes/tile_iterator.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"

namespace {

// The median, but only for pixels that stand out from it in one of the planes. A selection raises the threshold instead
// of blending.
class TDeDustCommand final : public TCommandWith<DustParameters> {
 public:
  using TCommandWith::TCommandWith;

  void Run(const PlaneArray& destination, const PlaneArray& source, const VRect& area, int level) override {
    StVDProgressStep median(0.8);
    TFilterCommand::Run(destination, source, area, level);
    median.Close();

    LookupTable is_inconspicuous;
    is_inconspicuous.MakeThreshold(GetParameters().threshold + 1);
    is_inconspicuous.Invert();
    TileIterator tiles(GetWorkingArea(area), destination);
    for (VRect tile; tiles.Next(tile);) RestoreTile(destination, GetUnfiltered(source, level), tile, is_inconspicuous);
  }

 private:
  void FilterArea(const PlaneWork& work) override {
    ApplyMedian(work.source, work.destination, work.area, ScaleRadiusToLevel(GetParameters().radius, work.level),
                nullptr);
  }
  VRect GetMargin(int level) const override { return ReachOf(ScaleRadiusToLevel(GetParameters().radius, level)); }

  void RestoreTile(const PlaneArray& destination, const PlaneArray& source, const VRect& tile,
                   const LookupTable& is_inconspicuous) const {
    std::vector<int> planes;
    for (int plane = 0; plane < PlaneArray::kTransparencySlot; ++plane) {
      if (destination[plane] && source[plane]) planes.push_back(plane);
    }

    const auto count = int32_t(tile.Area());
    std::vector<uint8_t> largest(size_t(count), 0);
    for (const int plane : planes) {
      CVMAccessor original(*source[plane], tile), difference(*destination[plane], tile);
      BlendSuite::Difference8(original.GetMemory(), difference.GetMemory(), 1, count, count, count);
      BlendSuite::Max8(difference.GetMemory(), largest.data(), 1, count, count, count);
    }
    if (request_.selection) {
      BlendSuite::Multiply8(CVMAccessor(*request_.selection, tile).GetMemory(), largest.data(), 1, count, count, count);
    }
    MemorySuite::Lookup(largest.data(), largest.data(), count, is_inconspicuous.GetTable().data());

    for (const int plane : planes) {
      CVMAccessor original(*source[plane], tile);
      CVMDirtyPtr median(*destination[plane], tile);
      BlendSuite::CopyThroughMask8(original.GetMemory(), median.GetMemory(), largest.data(), 1, count, count, count,
                                   count);
      median.WriteBack();
    }
  }
};

}  // namespace

constinit const FilterFamily FilterFamilies::kDustAndScratches = FamilyOf<TDeDustCommand>();
