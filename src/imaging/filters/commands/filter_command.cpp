#include "imaging/filters/commands/filter_command.h"

#include "foundation/exceptions.h"
#include "imaging/filters/planes/kernel_runner.h"
#include "imaging/filters/planes/mask_merge.h"
#include "imaging/pixels/colors/color_space.h"
#include "imaging/pixels/scaling/color_spread.h"
#include "imaging/suites/progress_steps.h"

using Tamarind::ImageMode;

namespace {

constexpr int kTransparency = PlaneArray::kTransparencySlot;

// The two colour channels of Lab are neutral in their middle.
MaskCombination GetMatte(Matting matting, bool is_lab_colour) {
  if (is_lab_colour || matting == Matting::kGray) return MaskCombination::kTowardCentre;
  return matting == Matting::kBlack ? MaskCombination::kTowardZero : MaskCombination::kTowardFull;
}

}  // namespace

TFilterCommand::TFilterCommand(const TBuiltInFilter& description, const FilterRequest& request)
    : description_(description),
      request_(request),
      planes_(request.planes_to_filter),
      run_kind_(description.GetRunKind(request)),
      mode_(description.GetMode(run_kind_)) {
  if (!mode_.IsSupported()) throw CancelException();
  if (request.space->GetImageMode() == ImageMode::kIndexed) planes_.Remove(2);
  if (run_kind_ <= RequestKind::kFlatSelected) return;

  compensation_plane_ = transparency_ = request.planes[kTransparency];
  if (run_kind_ == RequestKind::kLayer || run_kind_ == RequestKind::kLayerSelected) {
    planes_.Add(kTransparency);
  } else if (GetPlaneContentBounds(*transparency_).IsEmpty()) {
    NanoTrellis::ThrowOperationFailedText("$$$/VDSupport/ErrorStrings/EmptySelection=The selected area is empty.");
  }
}

void TFilterCommand::Prepare(PlaneArray& source) const {
  source = request_.planes;
  if (!transparency_ || mode_.prepare == Matting::kNone) return;
  PlaneArray prepared;
  for (int plane = 0; plane < kTransparency; ++plane) {
    const bool belongs = run_kind_ == RequestKind::kFloating || request_.planes_that_belong_together.Contains(plane);
    if (belongs && planes_.Contains(plane)) prepared.Set(plane, MakeZeroPlaneOf(source[plane]));
  }
  if (mode_.prepare == Matting::kSpread) {
    VDProgressScope::SetCurrentMessage("$$$/Filter/PreparingToFilter=Preparing to Filter");
    PrepareColourUnderTransparency(source, prepared, transparency_);
  } else {
    for (int plane = 0; plane < kTransparency; ++plane) {
      if (!prepared[plane]) continue;
      CombineUnderMask(source[plane], prepared[plane], transparency_, GetMatte(mode_.prepare, IsLabColour(plane)));
    }
  }
  source.AssignPresent(prepared);
}

void TFilterCommand::Setup(PlaneArray& destination) const {
  for (int plane = 0; plane < PlaneArray::kSlots; ++plane) {
    destination.Set(plane, planes_.Contains(plane) ? MakeZeroPlaneOf(request_.planes[plane]) : nullptr);
  }
}

void TFilterCommand::ChooseCompensationPlane(const PlaneArray& destination) {
  compensation_plane_ = destination[kTransparency] ? destination[kTransparency] : transparency_;
}

void TFilterCommand::Run(const PlaneArray& destination, const PlaneArray& source, const VRect& area, int level) {
  const PlaneArray& unfiltered = GetUnfiltered(source, level);
  const VRect working = GetWorkingArea(area);
  for (int plane = 0; plane < PlaneArray::kSlots && working != area; ++plane) {
    CopyPlaneArea(unfiltered[plane], destination[plane], area);
  }
  if (working.IsEmpty()) return;

  int steps_left = planes_.Count() + 1;
  const auto filter = [&](int plane, const VRect& rect) {
    if (!destination[plane] || !source[plane]) return;
    VDProgressScope::UpdateCurrent();
    StVDProgressStep step(1.0 / std::max(steps_left--, 1));
    FilterArea({source[plane], destination[plane], rect, level, request_.selection, plane});
    step.Close();
  };
  const int colours = request_.space->GetChannelCount();
  for (int plane = colours; plane <= kTransparency; ++plane) filter(plane, working);

  const CountedBlockRef& new_transparency = destination[kTransparency];
  const VRect visible = new_transparency ? GetPlaneContentBoundsIn(*new_transparency, working, 0) : working;
  if (visible.IsEmpty()) return;
  for (int plane = 0; plane < colours; ++plane) filter(plane, visible);
  Compensate(destination, level == 0 ? visible : area);

  if (level != 0 || mode_.prepare == Matting::kNone) return;
  for (int plane = 0; plane < colours; ++plane) {
    RestoreUnselected(unfiltered[plane], destination[plane], request_.selection, working);
  }
}

void TFilterCommand::Compensate(const PlaneArray& destination, const VRect& area) const {
  if (!compensation_plane_ || mode_.compensate == Matting::kNone) return;
  VDProgressScope::SetCurrentMessage("$$$/Filter/PostProcessing=Compensating for Transparency");
  const int colours = request_.space->GetChannelCount();
  for (int plane = 0; plane < colours; ++plane) {
    StVDProgressStep step(1.0 / (colours - plane));
    CompensateTransparency(GetMatte(mode_.compensate, IsLabColour(plane)), compensation_plane_, destination[plane],
                           area);
    step.Close();
  }
}

VRect TFilterCommand::SelectPlane(const VRect& area, int level) {
  if (margin_level_ != level) margin_ = GetMargin(level);
  margin_level_ = level;
  return area + margin_;
}

VRect TFilterCommand::GetWorkingArea(const VRect& area) const {
  return request_.selection ? area.Intersection(GetPlaneBounds(*request_.selection)) : area;
}

bool TFilterCommand::IsLabColour(int plane) const {
  return request_.space->GetImageMode() == ImageMode::kLab && (plane == 1 || plane == 2);
}
