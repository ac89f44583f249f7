
/*
 * Runs the filters that need no more than one kernel and perhaps a table of 256 levels, both taken
 * from the filter's description. Tracing contours is the one here with settings of its own: a
 * level and the side of it to look at.
 */
#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/filter_families.h"
#include "imaging/filters/filter_parameters.h"
#include "imaging/filters/planes/blur_filters.h"

namespace {

// The kernel that the filter's row names, with its mapping if it has one.
class TSimpleBuiltInFilterCommand final : public TCommandWith<NoParameters> {
 public:
  using TCommandWith::TCommandWith;

 private:
  void FilterArea(const PlaneWork& work) override {
    const std::array<uint8_t, 256> mapping = description_.FillMapping();
    FilterSuite::FilterContext context;
    // The context holds a bare pointer, so `mapping` has to live until the kernel has run.
    context.mapping = mapping.data();
    RunFilterKernel(work.source, work.destination, work.area, description_.GetRow().kernel, GetMargin(work.level),
                    context, work.mask);
  }
  VRect GetMargin(int) const override { return ReachOf(description_.GetRow().margin); }
};

class TTraceContourCommand final : public TCommandWith<ContourParameters> {
 public:
  using TCommandWith::TCommandWith;

 private:
  void FilterArea(const PlaneWork& work) override {
    const auto [level, is_upper_edge] = GetParameters();
    // The two numbers bound a range of levels. At level 128 the upper edge gives 0 to 128, the
    // lower one 128 to 255. The temporary mapping lasts until the call returns.
    ApplyTraceContour(work.source, work.destination, work.area, is_upper_edge ? 0 : level, is_upper_edge ? level : 255,
                      description_.FillMapping().data(), work.mask);
  }
  VRect GetMargin(int) const override { return ReachOf(1); }
};

}  // namespace

constinit const FilterFamily FilterFamilies::kSimple = FamilyOf<TSimpleBuiltInFilterCommand>();
constinit const FilterFamily FilterFamilies::kTraceContour = FamilyOf<TTraceContourCommand>();
