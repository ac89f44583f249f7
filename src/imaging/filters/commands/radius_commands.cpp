
/*
 * Runs the filters whose main setting is a radius or a cell size. The commands scale that setting
 * to the level in one helper, which serves both FilterArea and GetMargin, so the pixels asked for
 * match the reach of the kernel. Blurs keep a fractional radius in fixed point; median, minimum,
 * maximum and mosaic use whole pixels. The plane functions do the actual work and take the mask
 * along.
 */
#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/filter_families.h"
#include "imaging/filters/filter_parameters.h"
#include "imaging/filters/planes/blur_filters.h"

namespace {

// The radius is turned into 65536ths of a pixel before it is scaled, so its fraction survives at
// smaller levels. A radius of 2.5 becomes 163840, and the largest, 250, becomes 16384000, well
// inside 32 bits.
BlurRadius GetBlurRadius(const BlurParameters& parameters, int level) {
  return {ScaleToLevel(int32_t(parameters.radius * 65536.0), level)};
}

// The plane function is a template argument, so Gaussian blur and high pass differ only in that
// function and in their parameter record with its default radius.
template <class Parameters, auto kFilterPlane>
class TFixedRadiusFilterCommand final : public TCommandWith<Parameters> {
 public:
  using TCommandWith<Parameters>::TCommandWith;

 private:
  void FilterArea(const TFilterCommand::PlaneWork& work) override {
    kFilterPlane(work.source, work.destination, work.area, GetBlurRadius(this->GetParameters(), work.level), work.mask);
  }
  VRect GetMargin(int level) const override {
    return ReachOf(GetBlurReach(GetBlurRadius(this->GetParameters(), level)));
  }
};

using TGaussianBlurCommand = TFixedRadiusFilterCommand<BlurParameters, GaussianBlurPlane>;
using THighPassCommand = TFixedRadiusFilterCommand<HighPassParameters, HighPassPlane>;

class TUnsharpMaskCommand final : public TCommandWith<UnsharpParameters> {
 public:
  using TCommandWith::TCommandWith;

 private:
  void FilterArea(const PlaneWork& work) override {
    // The names bind by position, so they must follow the order of the fields in
    // UnsharpParameters.
    const auto& [blur, amount, threshold] = GetParameters();
    UnsharpMaskPlane(work.source, work.destination, work.area, GetBlurRadius(blur, work.level), work.mask, amount,
                     threshold);
  }
  VRect GetMargin(int level) const override {
    return ReachOf(GetBlurReach(GetBlurRadius(GetParameters().blur, level)));
  }
};

template <class Parameters>
class TIntegerRadiusFilterCommand : public TCommandWith<Parameters> {
 public:
  using TCommandWith<Parameters>::TCommandWith;

 protected:
  // Both the filtering and the margin must go through this, or a kernel could reach past the
  // pixels that were fetched.
  int16_t GetRadius(int level) const { return ScaleRadiusToLevel(this->GetParameters().radius, level); }
  VRect GetMargin(int level) const override { return ReachOf(GetRadius(level)); }
};

class TMedianFilterCommand final : public TIntegerRadiusFilterCommand<RadiusParameters> {
 public:
  using TIntegerRadiusFilterCommand::TIntegerRadiusFilterCommand;

 private:
  void FilterArea(const PlaneWork& work) override {
    ApplyMedian(work.source, work.destination, work.area, GetRadius(work.level), work.mask);
  }
};

template <bool kTakesMaximum>
class TMinOrMaxFilterCommand final : public TIntegerRadiusFilterCommand<RadiusParameters> {
 public:
  using TIntegerRadiusFilterCommand::TIntegerRadiusFilterCommand;

 private:
  // What is transparent counts as light: the maximum eats into a layer.
  void FilterArea(const PlaneWork& work) override {
    // The comparison flips the choice for the transparency plane. The maximum command takes the
    // maximum of colours but the minimum of transparency; the minimum command does the reverse, so
    // a layer grows.
    ApplyMinOrMax(work.source, work.destination, work.area, GetRadius(work.level),
                  kTakesMaximum != (work.plane == PlaneArray::kTransparencySlot), false, work.mask);
  }
};

class TMosaicFilterCommand final : public TIntegerRadiusFilterCommand<MosaicParameters> {
 public:
  using TIntegerRadiusFilterCommand::TIntegerRadiusFilterCommand;

 private:
  void FilterArea(const PlaneWork& work) override {
    const int32_t size = GetRadius(work.level);
    // A cell of one pixel is its own mean, and size 0 would give no grid at all. A plain copy
    // needs no mask, as source and result are equal.
    if (size < 2) return CopyPlaneArea(work.source, work.destination, work.area);
    FilterSuite::FilterContext context;
    context.cell = {size, size};
    // The grid hangs on the whole filtered area and not on `work.area`, so pieces filtered
    // separately agree on where the cells lie.
    context.area = ScaleRectByLevel(work.level, request_.area, 0);
    // No cell is larger than the grid.
    const int32_t down = std::clamp(context.area.Height(), 0, size), across = std::clamp(context.area.Width(), 0, size);
    // For a size of 8 on an area 300 wide and 5 high, the reach is 8 across but only 5 down.
    RunFilterKernel(work.source, work.destination, work.area, FilterSuite::KernelKind::kMosaic,
                    {-down, -across, down, across}, context, work.mask);
  }
};

}  // namespace

constinit const FilterFamily FilterFamilies::kGaussianBlur = FamilyOf<TGaussianBlurCommand>();
constinit const FilterFamily FilterFamilies::kHighPass = FamilyOf<THighPassCommand>();
constinit const FilterFamily FilterFamilies::kUnsharpMask = FamilyOf<TUnsharpMaskCommand>();
constinit const FilterFamily FilterFamilies::kMedian = FamilyOf<TMedianFilterCommand>();
constinit const FilterFamily FilterFamilies::kMaximum = FamilyOf<TMinOrMaxFilterCommand<true>>();
constinit const FilterFamily FilterFamilies::kMinimum = FamilyOf<TMinOrMaxFilterCommand<false>>();
constinit const FilterFamily FilterFamilies::kMosaic = FamilyOf<TMosaicFilterCommand>();
