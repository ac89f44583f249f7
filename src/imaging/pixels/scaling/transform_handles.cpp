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
  const MixedChannels result = MakeWorker(interpolation)->Apply(ToVRect(target), {channel}, fill, extend_edges);
  if (progress) progress->SetProgress(1);
  channel = result.front();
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

  ImageTileArray pixels = image;
  pixels.SetBounds(content);
  if (traits.interpolates && worker->GetInterpolation() != Interpolation::kNearest && !pixels.IsOpaque()) {
    const VDProgressScope scope(progress);
    StVDProgressStep step(0.4);
    SpreadColors(pixels);
    step.Close();
    pixels.SetChannels(worker->Apply(ToVRect(target), pixels.GetChannels(), 0, !fill));
    if (progress) progress->SetProgress(1);
  } else {
    const auto transform = [&](Channel& channel, uint8_t edge_value, LProgressScope& step) {
      const bool is_colour = edge_value != 0, extends = image.HasAlpha() || traits.colour_edges_extend;
      TransformPixels(channel, interpolation, !fill || (is_colour && extends), is_colour ? fill.value_or(0) : 0, &step);
    };
    pixels.ProcessChannels(transform, progress);
  }
  image = std::move(pixels);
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
    planes.Set(PlaneArray::SlotOf(i, image.GetColorChannelCount()), MakePlaneSharingChannel(image.GetChannel(i)));
}

}  // namespace Tamarind
