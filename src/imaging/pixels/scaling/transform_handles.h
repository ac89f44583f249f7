// Scales, mirrors, turns and distorts the channels and images of layers, in their own coordinates.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "imaging/geometry/corner_quad.h"
#include "imaging/pixels/planes/plane_array.h"
#include "imaging/pixels/scaling/line_bands.h"
#include "imaging/pixels/scaling/pixel_transforms.h"
#include "imaging/pixels/tiles/image_tile_array.h"

namespace Tamarind {

// A value that never changes. The classes below only make it, so it may be copied from any of them.
class PixelTransform {
 public:
  explicit PixelTransform(std::shared_ptr<const Transforms::PixelTransform> worker) : worker_(std::move(worker)) {}

  bool IsValid() const { return worker_->IsValid(); }
  std::optional<FloatMatrix> GetMatrix() const { return worker_->GetMatrix(); }
  Transforms::PixelTransform::AffineFlags GetAffineFlags() const { return worker_->GetAffineFlags(); }
  // Whether rectangles stay rectangles. Only then may edges be extended: else they are smeared into the new corners.
  bool KeepsRectangles() const;
  CornerQuad::Point MapPoint(CornerQuad::Point point) const;
  GRect MapBounds(const GRect& rect) const { return ToGRect(worker_->MapBounds(ToVRect(rect))); }

  // Both replace the pixels by their image, or leave them as they are when they fail. `interpolation` is the user's
  // choice: 0 nearest, 1 linear, 3 smoother, 4 sharper, anything else cubic. Where nothing is left to see, a single
  // grey pixel in the middle remains. `fill` stands beyond the edges of colours that don't go on as they end; without
  // one, an image's opacity goes on, too.
  void TransformPixels(Channel& channel, int32_t interpolation, bool extend_edges, uint8_t fill,
                       LProgressScope* progress = nullptr) const;
  void TransformPixels(ImageTileArray& image, int32_t interpolation, Background fill,
                       LProgressScope* progress = nullptr) const;

  // How opaque that becomes which is opaque all over `area`, and has nothing around it.
  Channel TransformCover(const GRect& area, int32_t interpolation) const;

 private:
  std::unique_ptr<Transforms::PixelTransform> MakeWorker(int32_t interpolation) const;

  std::shared_ptr<const Transforms::PixelTransform> worker_;
};

struct ScalingTransform : PixelTransform {
  ScalingTransform(const GRect& source, const GRect& target);
};

struct PixelFlip : PixelTransform {
  PixelFlip(const GRect& bounds, bool horizontal, bool vertical);
};

struct PixelRotation : PixelTransform {
  PixelRotation(const GRect& bounds, double degrees);  // clockwise, to a hundredth
};

struct DistortTransform : PixelTransform {
  DistortTransform(const GRect& bounds, const CornerQuad& quad, DistortMode mode);  // an unknown mode is `kFree`
  DistortTransform(const GRect& bounds, const SkewScaleParameters& parameters);     // around the centre
};

GRect CentredUnitRect(const GRect& rect);

// Copies of the colours, from slot 0 on, and of the transparency.
void FillChannelArrayFromImage(const ImageTileArray& image, PlaneArray& planes);

}  // namespace Tamarind
