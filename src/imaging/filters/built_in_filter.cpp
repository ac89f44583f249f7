#include "imaging/filters/built_in_filter.h"

#include "foundation/values/descriptor.h"
#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/filter_registry.h"
#include "imaging/filters/planes/scale_for_filter.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "imaging/suites/progress_steps.h"

using Tamarind::FilterTarget;
using Tamarind::ImageTileArray;

namespace {

FilterRequest MakeRequest(const FilterTarget& target, const ImageTileArray& tiles) {
  FilterRequest request;
  request.area = ToVRect(target.area);
  request.reference = ToVRect(target.reference);
  request.may_change_transparency = target.may_change_transparency;
  request.space = tiles.GetColorSpace();
  request.background = target.background;
  request.foreground = target.foreground;
  if (target.selection) request.selection = MakePlaneSharingChannel(*target.selection);
  for (int channel = 0; channel < tiles.GetColorChannelCount(); ++channel) request.planes_to_filter.Add(channel);
  FillChannelArrayFromImage(tiles, request.planes);
  request.planes_that_belong_together = request.planes_to_filter;
  return request;
}

// Only the area of the result counts.
ImageTileArray RunCommand(TFilterCommand& command, const ImageTileArray& tiles, const VRect& area) {
  PlaneArray source, destination;
  StVDProgressStep preparing(0.05);
  command.Begin();
  command.Prepare(source);
  command.Setup(destination);
  command.ChooseCompensationPlane(destination);
  preparing.Close();

  StVDProgressStep running;
  command.Run(destination, source, area, 0);
  running.Close();

  ImageTileArray result = tiles;
  for (int channel = 0; channel < tiles.GetChannelCount(); ++channel) {
    if (const CountedBlockRef& plane = destination[PlaneArray::SlotOf(channel, tiles.GetColorChannelCount())])
      result.SetChannel(PlaneToChannel(*plane), channel);
  }
  return result;
}

void ScaleChannels(ImageTileArray& tiles, const VRect& from, const VRect& to) {
  for (int channel = 0; channel < tiles.GetChannelCount(); ++channel) {
    StVDProgressStep step(1.0 / (tiles.GetChannelCount() - channel));
    const CountedBlockRef scaled = MakeZeroPlane(to);
    // The view keeps out what lies beside the area.
    ScalePlaneForFilter(*MakeViewPlane(MakePlaneSharingChannel(tiles.GetChannel(channel)), from), scaled, {from, to},
                        Interpolation::kLinear, false, std::nullopt);
    tiles.SetChannel(PlaneToChannel(*scaled), channel);
    step.Close();
  }
}

}  // namespace

GRect BuiltInFilter::Execute(const ValueDictionary& parameters, const FilterTarget& target,
                             const ImageTileArray& source, const GRect& full_bounds, ImageTileArray& destination,
                             LProgressScope* progress) const {
  if (target.area.IsEmpty()) return {};
  const VRect area = ToVRect(target.area), full = ToVRect(full_bounds);
  const bool scales = area.GetSize() != full.GetSize();
  const std::unique_ptr<TFilterCommand> command = filter_.MakeCommand(MakeRequest(target, source), parameters);

  VDProgressScope scope(progress);
  StVDProgressStep filtering(scales ? 0.8 : 0.9);
  ImageTileArray result = RunCommand(*command, source, area);
  filtering.Close();
  if (scales) ScaleChannels(result, area, full);
  scope.Report(1);  // the last chance to cancel

  if (scales) {
    destination = std::move(result);
  } else {
    const GRect made = target.area.Intersection(result.GetBounds());
    destination.CopyFrom(result, made, {made.left, made.top});
  }
  const GRect bounds = ToGRect(area.Union(command->SelectPlane(area, 0)));
  return target.selection ? bounds.Intersection(target.selection->GetBounds()) : bounds;
}

bool BuiltInFilter::Applies(const FilterTarget& target, const ImageTileArray& tiles) const {
  return !target.area.IsEmpty() && !tiles.IsTransparent(tiles.GetBounds()) &&
         filter_.CanApply(MakeRequest(target, tiles));
}

ValueDictionary BuiltInFilter::GetParameters() const {
  ValueDictionary parameters = NewDescriptor(GetID());
  filter_.GetDefaultParameters(parameters);
  return parameters;
}

void InitBuiltinFilters() {
  RegisterBuiltInFilters([](const TBuiltInFilter& filter) { RegisterFilter(std::make_unique<BuiltInFilter>(filter)); });
}
