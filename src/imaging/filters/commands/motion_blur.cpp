#include <cmath>

#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/commands/motion_blur.h"
#include "imaging/filters/filter_families.h"
#include "imaging/filters/filter_parameters.h"
#include "imaging/filters/planes/kernel_runner.h"
#include "imaging/filters/planes/mask_merge.h"
#include "imaging/pixels/scaling/segment_pass.h"
#include "imaging/suites/progress_steps.h"

namespace {

// The passes are written for a line that runs along the rows; for a steep one, rows and columns change places.
VRect Turned(const VRect& rect, bool is_steep) { return is_steep ? TransposeRect(rect) : rect; }

VRect GetRunReach(int32_t length) { return {0, -(length / 2), 0, length - length / 2}; }

void RunStraightPass(bool is_steep, int32_t length, const CountedBlockRef& source, const CountedBlockRef& destination,
                     const VRect& area, const CountedBlockRef& mask) {
  FilterSuite::FilterContext context;
  context.motion = {length, length};
  RunFilterKernel(source, destination, area,
                  is_steep ? FilterSuite::KernelKind::kVerticalRun : FilterSuite::KernelKind::kHorizontalRun,
                  Turned(GetRunReach(length), is_steep), context, mask);
}

// The rectangle with the rows that a shear reads when it moves the two sides by so much.
VRect GrownForShear(VRect rect, double left_shift, double right_shift) {
  rect.top += std::min(RoundToLong(std::floor(std::min(left_shift, right_shift) - 1)), 0);
  rect.bottom += std::max(RoundToLong(std::ceil(std::max(left_shift, right_shift) + 1)), 0);
  return rect;
}

// The plane with room for the whole area, in which its edges go on.
CountedBlockRef Extended(const CountedBlockRef& plane, const VRect& area) {
  const VRect bounds = GetPlaneBounds(*plane);
  if (bounds.Contains(area)) return plane;
  const PlanePiece pixels(plane, bounds.Union(area));
  CountedBlockRef extended = MakeZeroPlane(pixels.GetRect());
  pixels.WriteTo(*extended);
  return extended;
}

void RunSlantedPass(bool is_steep, VPoint vector, const CountedBlockRef& source, const CountedBlockRef& destination,
                    const VRect& turned_area, Interpolation interpolation) {
  // Column x of the result is that of `from`, from slope * (x - area.left) rows further down.
  const auto shear = [&](const PixelPlane& from, const VRect& read, const VRect& written, double slope) {
    const auto start = [&](int32_t x) { return slope * (turned_area.left - x) - (written.top - read.top); };
    const auto pass = is_steep ? ShearRows : ShearColumns;
    return MakePlaneSharingChannel(pass({PlaneToChannel(from)}, Turned(read, is_steep), Turned(written, is_steep),
                                        {start(written.left), start(written.right)}, {1, 1}, interpolation, {})[0]);
  };
  const double slope = double(vector.v) / vector.h;
  const int32_t length = std::abs(vector.h);
  const VRect bounds = Turned(GetPlaneBounds(*source), is_steep);
  const VRect blurred = GrownForShear(turned_area, 0, -slope * turned_area.Width());
  VRect sheared = blurred + GetRunReach(length) + VRect{-10, 0, 10, 0};
  sheared.left = std::max(sheared.left, bounds.left);
  sheared.right = std::min(sheared.right, bounds.right);
  const VRect read =
      GrownForShear(sheared, slope * (sheared.left - turned_area.left), slope * (sheared.right - turned_area.left));

  StVDProgressStep there(0.3);
  const CountedBlockRef temporary = shear(*source, read, sheared, slope);
  there.Close();
  StVDProgressStep along(0.5);
  RunStraightPass(is_steep, length, temporary, temporary, Turned(blurred, is_steep), nullptr);
  along.Close();
  CopyPlane(*destination, *shear(*temporary, blurred, turned_area, -slope));
}

class TMotionBlurCommand final : public TCommandWith<MotionParameters> {
 public:
  using TCommandWith::TCommandWith;

  VRect SelectPlane(const VRect&, int level) override { return GetInputBounds(level); }

 private:
  void FilterArea(const PlaneWork& work) override {
    RunMotionBlurPass(work.source, work.destination, work.area, GetVectorAtLevel(work.level), work.mask,
                      Interpolation(request_.interpolation));
  }

  VRect GetMargin(int level) const override {
    const auto margin = [](int32_t shift) { return shift != 0 ? std::abs(shift) / 2 + 6 : 0; };
    const VPoint vector = GetVectorAtLevel(level);
    return {-margin(vector.v), -margin(vector.h), margin(vector.v), margin(vector.h)};
  }

  // Rows count downwards. A line that goes down comes out a pixel shorter than one that goes up.
  VPoint GetVectorAtLevel(int level) const {
    const auto [degrees, distance] = GetParameters();
    const double angle = degrees / 57.29577791868205;
    return {ScaleToLevel(-FilterSuite::TruncateTo<int16_t>(std::sin(angle) * distance + 0.5), level),
            ScaleToLevel(FilterSuite::TruncateTo<int16_t>(std::cos(angle) * distance + 0.5), level)};
  }
};

}  // namespace

void RunMotionBlurPass(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area,
                       VPoint vector, const CountedBlockRef& mask, Interpolation interpolation) {
  if (vector == VPoint{} || area.IsEmpty() || GetPlaneBounds(*source).IsEmpty())
    return CopyPlaneArea(source, destination, area);
  const bool is_steep = std::abs(vector.h) < std::abs(vector.v);
  if (is_steep) vector = SwapPoint(vector);
  if (vector.v == 0) return RunStraightPass(is_steep, std::abs(vector.h), source, destination, area, mask);
  const CountedBlockRef extended = Extended(source, area);
  RunSlantedPass(is_steep, vector, extended, destination, Turned(area, is_steep), interpolation);
  MergeSinglePlaneThroughMask(extended, destination, mask, ToGRect(area));
}

constinit const FilterFamily FilterFamilies::kMotionBlur = FamilyOf<TMotionBlurCommand>();
