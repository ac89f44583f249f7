#include "imaging/pixels/scaling/pixel_transforms.h"

#include "imaging/pixels/scaling/distort_passes.h"
#include "imaging/pixels/scaling/plane_rotation.h"
#include "imaging/pixels/scaling/plane_scaler.h"
#include "imaging/suites/support_error.h"

namespace Transforms {
namespace {

Background ToBackground(uint8_t fill, bool extend_edges) { return extend_edges ? kExtendEdges : fill; }

FloatMatrix AroundCenter(const FloatRect& bounds, const FloatMatrix& matrix, FloatPoint new_center) {
  const FloatPoint center = QuadCenter(RectToQuad(bounds));
  return FloatMatrix::MakeTranslation(center * -1).Concat(matrix).Concat(FloatMatrix::MakeTranslation(new_center));
}

}  // namespace

std::unique_ptr<PixelTransform> ScalingTransform::Clone() const {
  return std::make_unique<ScalingTransform>(mapping_.GetSourceRect(), mapping_.GetTargetRect());
}

MixedChannels ScalingTransform::Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill,
                                      bool extend_edges) const {
  const VRect from = BoundsOf(source), to = MapBounds(from);
  const ScaleRects rects{from, to, MapBoundsExact(from), to.Intersection(bounds)};
  return FitTo(bounds, ScalePlaneRect(source, rects, GetInterpolation(), ToBackground(fill, extend_edges)), fill);
}

std::unique_ptr<PixelTransform> PixelFlip::Clone() const {
  return std::make_unique<PixelFlip>(bounds_, mirrors_.mirror_h, mirrors_.mirror_v);
}

std::optional<FloatMatrix> PixelFlip::GetMatrix() const {
  const FloatRect bounds = FloatRect::From(bounds_);
  return AroundCenter(bounds, FloatMatrix::Scale(mirrors_.mirror_h ? -1 : 1, mirrors_.mirror_v ? -1 : 1),
                      QuadCenter(RectToQuad(bounds)));
}

MixedChannels PixelFlip::Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill, bool) const {
  return FitTo(bounds, CopyQuarterTurned(source, MapBounds(BoundsOf(source)), mirrors_), fill);
}

std::unique_ptr<PixelTransform> PixelRotation::Clone() const {
  return std::make_unique<PixelRotation>(bounds_, angle_, aspect_);
}

std::optional<FloatMatrix> PixelRotation::GetMatrix() const {
  const FloatMatrix turn = angle_ % kQuarterTurn == 0 ? FloatMatrix::Rotate(angle_ / 100.0)
                                                      : FloatMatrix::MakeRotation(HundredthsToRadians(angle_));
  return AroundCenter(bounds_, FloatMatrix::Scale(aspect_, 1).Concat(turn).Concat(FloatMatrix::Scale(1 / aspect_, 1)),
                      RotatedCenter(bounds_, angle_));
}

MixedChannels PixelRotation::Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill,
                                   bool extend_edges) const {
  const VRect from = BoundsOf(source), to = MapBounds(from);
  // The bounds are rounded, but the pixels go where the matrix says, and with it a layer's vector mask.
  const FloatPoint inset = RotatedTopLeft(from, bounds_, angle_) - FloatPoint::From(to.TopLeft());
  const Background background = ToBackground(fill, extend_edges);
  return FitTo(bounds, RotatePlane(source, to, angle_, GetInterpolation(), background, inset), fill);
}

DistortTransform::DistortTransform(const FloatRect& source, const Quad& quad, DistortMode mode)
    : PixelTransform({}), is_degenerate_(IsQuadDegenerate(quad)) {
  if (!is_degenerate_) setup_ = ChooseDistortPasses(source, quad, mode);
  if (is_degenerate_ || (setup_ && setup_->is_affine)) matrix_ = QuadToAffine(source, quad);
  if (is_degenerate_ || (setup_ && setup_->program.passes.empty())) traits_.interpolates = false;
}

std::unique_ptr<PixelTransform> DistortTransform::Clone() const { return std::make_unique<DistortTransform>(*this); }

FloatPoint DistortTransform::MapPoint(FloatPoint point) const {
  return setup_ && !matrix_ ? setup_->program.MapPoint(point) : PixelTransform::MapPoint(point);
}

MixedChannels DistortTransform::Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill,
                                      bool extend_edges) const {
  if (!IsValid()) ThrowVDSupportError(SupportError::kTransformationNotSupported);
  if (is_degenerate_) return FitTo(bounds, MixedChannels(source.size()), fill);
  const GRect from = source.back().GetBounds();
  const VRect content = ToVRect(extend_edges ? from : source.back().FindBoundsNotEqual(from, fill));
  return FitTo(bounds,
               RunDistortPasses(setup_->program, FitTo(content, source), bounds, GetInterpolation(),
                                ToBackground(fill, extend_edges), fill),
               fill);
}

}  // namespace Transforms
