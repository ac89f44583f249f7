/*
 * Runs two filters, one that adds noise to a plane and one that diffuses it by random codes, or
 * without them in the anisotropic mode. Each command owns a NoiseTables, which draws one long row
 * of values and a list of row starting points on first need. GetContext then lends both to the
 * kernel through a FilterContext, so areas filtered one after another read the same noise. When
 * its parameters change, the noise command drops the values but keeps the starting points.
 */
#include <map>
#include <vector>

#include "foundation/exceptions.h"
#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/filter_families.h"
#include "imaging/filters/filter_parameters.h"
#include "imaging/filters/kernels/neighbours/neighbour_codes.h"
#include "imaging/filters/kernels/noise_pattern.h"
#include "imaging/filters/planes/region_operation.h"
#include "imaging/suites/progress_steps.h"

using namespace FilterSuite;

namespace {

// What a command draws once, when it first needs it, and uses for every area and level.
template <class Value>
class NoiseTables {
 public:
  // `range` is a power of two: so many places a row can start from.
  NoiseTables(const VRect& area, ChannelBitSet planes, int32_t range) : area_(area), range_(range) {
    // Without a plane there is nothing to draw for, and FirstSlotOf would have no slot to name.
    if (planes.IsEmpty()) throw CancelException();
  }

  // The row offsets stay, because they depend only on the height of the area and on the range.
  void DropPattern() { pattern_.clear(); }

  // Planes that ask for the same `table` get the same noise.
  template <class Draw>
  FilterContext GetContext(const VRect& rect, int level, int table, const Draw& draw) {
    constexpr int32_t kLeastDistance = 32;  // neighbouring rows with nearly the same noise would show as streaks
    FilterContext context;
    context.area = ScaleRectByLevel(level, area_, 0);
    if (!context.area.Contains(rect)) NanoTrellis::ThrowAssertionFailed();
    if (pattern_.empty()) {
      // The extra `range_` values let a row start at any offset and still find a full width. With
      // a width of 100 and a range of 4096 there are 4196 values, and the furthest start, 4095,
      // ends at 4194.
      pattern_.resize(size_t(area_.Width()) + size_t(range_));
      draw(pattern_.data(), int32_t(pattern_.size()));
      VDProgressScope::UpdateCurrent();
    }
    std::vector<uint16_t>& offsets = row_offsets_[table];
    if (offsets.empty()) {
      offsets.resize(size_t(area_.Height()));
      RandomRowOffsetsKernel(offsets.data(), area_.Height(), uint32_t(range_ - 1), kLeastDistance);
      VDProgressScope::UpdateCurrent();
    }
    // The context only borrows these. The pattern holds until DropPattern; the offsets stay put
    // when another table is added, since a map doesn't move its elements.
    context.pattern = pattern_.data();
    context.row_offsets = offsets.data();
    return context;
  }

 private:
  VRect area_;
  int32_t range_;
  std::vector<Value> pattern_;
  std::map<int, std::vector<uint16_t>> row_offsets_;
};

class TAddNoiseCommand final : public TCommandWith<NoiseParameters> {
 public:
  using TCommandWith::TCommandWith;

 private:
  void FilterArea(const PlaneWork& work) override {
    const NoiseParameters& noise = GetParameters();
    // The same noise in the two colour planes of Lab would shift the hue, so they pass through
    // unchanged.
    if (noise.is_monochromatic && IsLabColour(work.plane))
      return CopyPlaneArea(work.source, work.destination, work.area);
    const FilterContext context = tables_.GetContext(
        work.area, work.level, noise.is_monochromatic ? FirstSlotOf(planes_) : work.plane,
        [&](int16_t* values, int32_t count) {
          // The pattern was zeroed when it was resized, so leaving it alone means no noise.
          if (noise.amount == 0) return;
          // From hundredths of a percent to levels: 1250 gives 31.875, which becomes 32.
          NoiseValuesKernel(values, count, RoundToLong(noise.amount * 255.0 / 10000),
                            noise.is_uniform ? NoiseDistribution::kUniform : NoiseDistribution::kGaussian);
        });
    ApplyFilterKernel(work.source, work.destination, work.area, KernelKind::kAddNoise, 0, context, work.mask);
  }
  VRect GetMargin(int) const override { return {}; }
  void ParametersChanged() override { tables_.DropPattern(); }

  NoiseTables<int16_t> tables_{request_.area, planes_, 4096};
};

class TDiffuseCommand final : public TCommandWith<DiffuseParameters> {
 public:
  using TCommandWith::TCommandWith;

 private:
  void FilterArea(const PlaneWork& work) override {
    const DiffuseParameters::Mode mode = GetParameters().mode;
    if (mode == DiffuseParameters::kAnisotropic) {
      return ApplyAnisotropicDiffuse(work.source, work.destination, work.area, KernelKind::kAnisotropicDiffuse,
                                     work.mask);
    }
    const KernelKind kind = mode == DiffuseParameters::kDarkenOnly    ? KernelKind::kDiffuseDarken
                            : mode == DiffuseParameters::kLightenOnly ? KernelKind::kDiffuseLighten
                                                                      : KernelKind::kDiffuse;
    // Table 0 serves all planes, so they read the same random code at the same pixel.
    ApplyFilterKernel(work.source, work.destination, work.area, kind, 1,
                      tables_.GetContext(work.area, work.level, 0, RandomCodeKernel), work.mask);
  }
  VRect GetMargin(int) const override { return ReachOf(1); }

  NoiseTables<uint8_t> tables_{request_.area, planes_, 2048};
};

}  // namespace

// Constant initialisation makes the families ready before any dynamic initialiser runs, whatever
// the order of the source files.
constinit const FilterFamily FilterFamilies::kAddNoise = FamilyOf<TAddNoiseCommand>();
constinit const FilterFamily FilterFamilies::kDiffuse = FamilyOf<TDiffuseCommand>();
