#include "imaging/pixels/shapes/vector_mask_transform.h"

namespace {

class PixelTransformMapper final : public FloatPointMapper {
 public:
  explicit PixelTransformMapper(const Tamarind::PixelTransform& transform) : transform_(transform) {}

  void Map(FloatPoint& point, double /*t*/) const override {
    const CornerQuad::Point mapped = transform_.MapPoint({.x = point.h, .y = point.v});
    point = {.v = mapped.y, .h = mapped.x};
  }

 private:
  const Tamarind::PixelTransform& transform_;
};

}  // namespace

void TransformVectorMask(VDPathRef& mask, const Tamarind::PixelTransform& transform) {
  if (!mask) return;
  const auto moved = std::make_shared<VDPath>(*mask);
  if (const std::optional<FloatMatrix> matrix = transform.GetMatrix()) {
    moved->TransformFrom(*mask, PathSelection::kEverything, *matrix);
  } else {
    moved->MapFrom(*mask, true, PixelTransformMapper(transform));
  }
  mask = moved;
}
