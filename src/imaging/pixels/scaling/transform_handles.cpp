#include "imaging/pixels/scaling/transform_handles.h"

#include "imaging/pixels/scaling/color_spread.h"
#include "imaging/suites/progress_steps.h"

namespace Tamarind {
namespace {

constexpr uint8_t kMiddleGray = 128;

Interpolation ToInterpolation(int32_t code) {
  return code >= 0 && code <= int32_t(Interpolation::kSharpCubic) ? Interpolation(code) : Interpolation::kCubic;
}

FloatRect ToFloatRect(const GRect& rect) { return FloatRect::From(ToVRect(rect)); }

// Channel i of an image, where the colours are followed by the transparency.
int SlotOf(const ImageTileArray& image, int i) { return PlaneArray::SlotOf(i, image.GetColorChannelCount()); }
int ChannelOf(const ImageTileArray& image, int i) { return i < image.GetColorChannelCount() ? i : kAlphaChannel; }

// The image's planes inside `rect`, fit to be mixed if `mixes` is set.
PlaneArray MakeSources(const ImageTileArray& image, const VRect& rect, bool mixes) {
  PlaneArray sources;
  FillChannelArrayFromImage(image, sources);
  for (int i = 0; i < image.GetChannelCount(); ++i)
    sources.Set(SlotOf(image, i), MakeViewPlane(sources[SlotOf(image, i)], rect));
  if (!mixes || image.IsOpaque()) return sources;
  StVDProgressStep step(0.4);
  PlaneArray prepared;
  for (int i = 0; i < image.GetColorChannelCount(); ++i) prepared.Set(i, MakeZeroPlane(rect));
  PrepareColourUnderTransparency(sources, prepared, sources[PlaneArray::kTransparencySlot]);
  sources.AssignPresent(prepared);
  for (int i = 0; i < image.GetColorChannelCount(); ++i) sources[i]->alpha = sources[PlaneArray::kTransparencySlot];
  step.Close();
  return sources;
}

}  // namespace

bool PixelTransform::KeepsRectangles() const {
  const std::optional<FloatMatrix> matrix = GetMatrix();
  return matrix && ((matrix->b == 0 && matrix->c == 0) || (matrix->a == 0 && matrix->d == 0));
}

CornerQuad::Point PixelTransform::MapPoint(CornerQuad::Point point) const {
  const FloatPoint mapped = worker_->MapPoint({.v = point.y, .h = point.x});
  return {.x = mapped.h, .y = mapped.v};
}

std::unique_ptr<Transforms::PixelTransform> PixelTransform::MakeWorker(int32_t interpolation) const {
  auto worker = worker_->Clone();
  worker->SetInterpolation(ToInterpolation(interpolation));
  return worker;
}

void PixelTransform::TransformPixels(Channel& channel, int32_t interpolation, bool extend_edges, uint8_t fill,
                                     LProgressScope* progress) const {
  const GRect target = channel.IsEmpty() ? GRect{} : MapBounds(channel.GetBounds());
  if (target.IsEmpty()) {
    channel = Channel(CentredUnitRect(channel.GetBounds()), kMiddleGray);
    return;
  }
  const VDProgressScope scope(progress);
  const CountedBlockRef result = MakeZeroPlane(ToVRect(target));
  MakeWorker(interpolation)->Apply(result, MakePlaneSharingChannel(channel), fill, extend_edges);
  if (progress) progress->SetProgress(1);
  channel = PlaneToChannel(*result);
}

void PixelTransform::TransformPixels(ImageTileArray& image, int32_t interpolation, Background fill,
                                     LProgressScope* progress) const {
  const auto worker = MakeWorker(interpolation);
  const Transforms::PixelTransform::Traits traits = worker->GetTraits();
  const GRect content = traits.uses_content_bounds && fill ? image.GetContentBounds() : image.GetBounds();
  const GRect target = content.IsEmpty() ? GRect{} : MapBounds(content);
  if (target.IsEmpty())
    return image.Reset(CentredUnitRect(content.IsEmpty() ? image.GetBounds() : content), kMiddleGray, 0,
                       image.HasAlpha());

  const VDProgressScope scope(progress);
  const PlaneArray sources = MakeSources(image, ToVRect(content),
                                         traits.interpolates && worker->GetInterpolation() != Interpolation::kNearest);
  ImageTileArray result = image;
  for (int i = 0, done = 0; i < image.GetChannelCount(); ++i) {
    VDProgressScope::StepCurrentByCount(1, done, image.GetChannelCount());
    const bool is_colour = i < image.GetColorChannelCount();
    const CountedBlockRef plane = MakeZeroPlane(ToVRect(target));
    worker->Apply(plane, sources[SlotOf(image, i)], is_colour ? fill.value_or(0) : 0,
                  !fill || (is_colour && (image.HasAlpha() || traits.colour_edges_extend)));
    result.SetChannel(PlaneToChannel(*plane), ChannelOf(image, i));
    VDProgressScope::PopSubRange();
  }
  if (progress) progress->SetProgress(1);
  image = std::move(result);
}

Channel PixelTransform::TransformCover(const GRect& area, int32_t interpolation) const {
  Channel cover(area, 255);
  TransformPixels(cover, interpolation, false, 0);
  return cover;
}

ScalingTransform::ScalingTransform(const GRect& source, const GRect& target)
    : PixelTransform(std::make_shared<Transforms::ScalingTransform>(ToVRect(source), ToVRect(target))) {}

PixelFlip::PixelFlip(const GRect& bounds, bool horizontal, bool vertical)
    : PixelTransform(std::make_shared<Transforms::PixelFlip>(ToVRect(bounds), horizontal, vertical)) {}

PixelRotation::PixelRotation(const GRect& bounds, double degrees)
    : PixelTransform(std::make_shared<Transforms::PixelRotation>(ToFloatRect(bounds), RoundToLong(degrees * 100))) {}

DistortTransform::DistortTransform(const GRect& bounds, const CornerQuad& quad, DistortMode mode)
    : PixelTransform(std::make_shared<Transforms::DistortTransform>(
          ToFloatRect(bounds), quad.GetQuad(),
          mode == DistortMode::kPerspective || mode == DistortMode::kAffine ? mode : DistortMode::kFree)) {}

DistortTransform::DistortTransform(const GRect& bounds, const SkewScaleParameters& parameters)
    : DistortTransform(bounds, CornerQuad(QuadFromParameters(ToFloatRect(bounds), parameters)), DistortMode::kAffine) {}

GRect CentredUnitRect(const GRect& rect) {
  const auto left = int32_t((int64_t{rect.left} + rect.right) / 2),
             top = int32_t((int64_t{rect.top} + rect.bottom) / 2);
  return {left, top, left + 1, top + 1};
}

void FillChannelArrayFromImage(const ImageTileArray& image, PlaneArray& planes) {
  for (int i = 0; i < image.GetChannelCount(); ++i)
    planes.Set(SlotOf(image, i), MakePlaneSharingChannel(image.GetChannel(ChannelOf(image, i))));
}

}  // namespace Tamarind
