#include "imaging/pixels/scaling/pixel_transforms.h"

#include "imaging/pixels/scaling/distort_passes.h"
#include "imaging/pixels/scaling/mixed_pixels.h"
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

bool PixelTransform::ApplyThroughMappedBounds(const CountedBlockRef& destination, const CountedBlockRef& source,
                                              uint8_t fill, bool extend_edges) const {
  const VRect mapped = MapBounds(GetPlaneBounds(*source)), bounds = GetPlaneBounds(*destination);
  if (bounds == mapped) return false;
  FillPlane(*destination, fill);
  if (bounds.Intersection(mapped).IsEmpty()) return true;
  const CountedBlockRef fitting =
      bounds.Contains(mapped) ? MakeViewPlane(destination, mapped) : MakePlaneBetween(*source, mapped);
  Apply(fitting, source, fill, extend_edges);
  if (!bounds.Contains(mapped)) CopyPlane(*destination, *fitting);
  return true;
}

std::unique_ptr<PixelTransform> ScalingTransform::Clone() const {
  return std::make_unique<ScalingTransform>(mapping_.GetSourceRect(), mapping_.GetTargetRect());
}

void ScalingTransform::Apply(const CountedBlockRef& destination, const CountedBlockRef& source, uint8_t fill,
                             bool extend_edges) const {
  const VRect from = GetPlaneBounds(*source), to = MapBounds(from),
              covered = to.Intersection(GetPlaneBounds(*destination));
  if (covered != GetPlaneBounds(*destination)) FillPlane(*destination, fill);
  if (covered.IsEmpty()) return;
  ScalePlaneRect(*source, *destination, {from, to, mapping_.MapRectFloat(FloatRect::From(from)), covered},
                 GetInterpolation(), ToBackground(fill, extend_edges));
}

std::unique_ptr<PixelTransform> PixelFlip::Clone() const {
  return std::make_unique<PixelFlip>(bounds_, mirrors_.mirror_h, mirrors_.mirror_v);
}

std::optional<FloatMatrix> PixelFlip::GetMatrix() const {
  const FloatRect bounds = FloatRect::From(bounds_);
  return AroundCenter(bounds, FloatMatrix::Scale(mirrors_.mirror_h ? -1 : 1, mirrors_.mirror_v ? -1 : 1),
                      QuadCenter(RectToQuad(bounds)));
}

void PixelFlip::Apply(const CountedBlockRef& destination, const CountedBlockRef& source, uint8_t fill,
                      bool extend_edges) const {
  if (ApplyThroughMappedBounds(destination, source, fill, extend_edges)) return;
  CopyQuarterTurned(*source, *destination, GetPlaneBounds(*source), GetPlaneBounds(*destination), mirrors_);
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

void PixelRotation::Apply(const CountedBlockRef& destination, const CountedBlockRef& source, uint8_t fill,
                          bool extend_edges) const {
  if (ApplyThroughMappedBounds(destination, source, fill, extend_edges)) return;
  FillPlane(*destination, fill);
  // The bounds are rounded, but the pixels go where the matrix says, and with it a layer's vector mask.
  const FloatPoint inset =
      RotatedTopLeft(GetPlaneBounds(*source), bounds_, angle_) - FloatPoint::From(GetPlaneOrigin(*destination));
  RotatePlane(*source, *destination, angle_, GetInterpolation(), ToBackground(fill, extend_edges), inset);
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

void DistortTransform::Apply(const CountedBlockRef& destination, const CountedBlockRef& source, uint8_t fill,
                             bool extend_edges) const {
  FillPlane(*destination, fill);
  if (is_degenerate_) return;
  if (!setup_) ThrowVDSupportError(SupportError::kTransformationNotSupported);
  const VRect bounds = GetPlaneBounds(*source),
              content = extend_edges ? bounds : GetPlaneContentBoundsIn(*source, bounds, fill);
  if (content.IsEmpty()) return;
  RunDistortPasses(setup_->program, source, content, *destination, GetInterpolation(), ToBackground(fill, extend_edges),
                   fill);
}

}  // namespace Transforms
