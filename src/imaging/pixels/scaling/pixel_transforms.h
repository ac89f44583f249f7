// The ways in which pixels can be moved as a whole. They speak (v, h), and a pixel's centre lies half a unit from its
// corner. The layered image uses them through the handles of `transform_handles.h`.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>

#include "imaging/geometry/distort_setup.h"
#include "imaging/geometry/rect_mapping.h"
#include "imaging/geometry/resample_kernel.h"
#include "imaging/pixels/scaling/line_bands.h"

namespace Transforms {

class PixelTransform {
 public:
  enum class Kind { kDistortion = 2, kFlip, kRotation, kScaling };

  // How the channels of an image are to be handed in.
  struct Traits {
    bool uses_content_bounds = true;  // only where the image isn't transparent
    bool interpolates = true;         // neighbours are mixed, so those that can't be seen need a colour
    bool colour_edges_extend = false;
  };

  struct AffineFlags {
    bool is_affine = false;
    bool is_untwisted = false;
  };

  virtual ~PixelTransform() = default;

  virtual Kind GetKind() const = 0;
  virtual std::unique_ptr<PixelTransform> Clone() const = 0;  // only a distortion's keeps the interpolation
  const Traits& GetTraits() const { return traits_; }
  Interpolation GetInterpolation() const { return interpolation_; }
  bool SetInterpolation(Interpolation value) { return std::exchange(interpolation_, value) != value; }

  virtual bool IsValid() const { return true; }
  virtual std::optional<FloatMatrix> GetMatrix() const = 0;  // when it is affine
  virtual AffineFlags GetAffineFlags() const { return {GetMatrix().has_value(), GetMatrix().has_value()}; }
  virtual FloatPoint MapPoint(FloatPoint point) const { return GetMatrix().value_or(FloatMatrix{}).Map(point); }
  virtual VRect MapBounds(const VRect& rect) const = 0;

  // What comes to `bounds`, which may be any. Beyond its edges the source is `fill`, or goes on as it ends; beyond its
  // mapped bounds there is always `fill`. Progress goes to the current scope.
  virtual MixedChannels Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill,
                              bool extend_edges) const = 0;

 protected:
  explicit PixelTransform(Traits traits) : traits_(traits) {}

  Traits traits_;

 private:
  Interpolation interpolation_ = Interpolation::kLinear;
};

class ScalingTransform final : public PixelTransform {
 public:
  ScalingTransform(const VRect& source, const VRect& target)
      : PixelTransform({.colour_edges_extend = true}), mapping_(RectMapping::FromRects(source, target)) {}

  Kind GetKind() const override { return Kind::kScaling; }
  std::unique_ptr<PixelTransform> Clone() const override;
  std::optional<FloatMatrix> GetMatrix() const override { return mapping_.GetMatrix(); }
  VRect MapBounds(const VRect& rect) const override { return mapping_.MapRect(rect, RectRounding::kOuter); }
  FloatRect MapBoundsExact(const VRect& rect) const { return mapping_.MapRectFloat(FloatRect::From(rect)); }
  MixedChannels Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill, bool extend_edges) const override;

 private:
  RectMapping mapping_;
};

// Mirrors within its bounds.
class PixelFlip final : public PixelTransform {
 public:
  PixelFlip(const VRect& bounds, bool horizontal, bool vertical)
      : PixelTransform({.uses_content_bounds = false, .interpolates = false}),
        bounds_(bounds),
        mirrors_{horizontal, vertical} {}

  Kind GetKind() const override { return Kind::kFlip; }
  std::unique_ptr<PixelTransform> Clone() const override;
  std::optional<FloatMatrix> GetMatrix() const override;
  VRect MapBounds(const VRect& rect) const override { return OrientRect(rect, bounds_, bounds_.TopLeft(), mirrors_); }
  MixedChannels Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill, bool extend_edges) const override;

 private:
  VRect bounds_;
  Orientation mirrors_;
};

// Turns around the centre of its bounds, by hundredths of a degree, clockwise on the screen.
class PixelRotation final : public PixelTransform {
 public:
  // The pixels' `aspect` counts for the matrix alone.
  PixelRotation(const FloatRect& bounds, int32_t angle, double aspect = 1)
      : PixelTransform({.interpolates = NormalizeQuarterTurns(angle).rest != 0}),
        bounds_(bounds),
        angle_(angle),
        aspect_(aspect) {}

  Kind GetKind() const override { return Kind::kRotation; }
  std::unique_ptr<PixelTransform> Clone() const override;
  std::optional<FloatMatrix> GetMatrix() const override;
  VRect MapBounds(const VRect& rect) const override { return RotatedBounds(rect, bounds_, angle_); }
  MixedChannels Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill, bool extend_edges) const override;

 private:
  FloatRect bounds_;
  int32_t angle_;
  double aspect_;
};

// Maps a rectangle onto a quadrilateral. One that is less than a pixel high or wide leaves nothing to see. One that the
// mode doesn't allow isn't valid: its bounds are empty, too, and `Apply` fails.
class DistortTransform final : public PixelTransform {
 public:
  DistortTransform(const FloatRect& source, const Quad& quad, DistortMode mode);

  Kind GetKind() const override { return Kind::kDistortion; }
  std::unique_ptr<PixelTransform> Clone() const override;
  bool IsValid() const override { return is_degenerate_ || setup_; }
  std::optional<FloatMatrix> GetMatrix() const override { return matrix_; }
  AffineFlags GetAffineFlags() const override {
    return {matrix_.has_value(), setup_ ? !setup_->is_twisted : is_degenerate_};
  }
  FloatPoint MapPoint(FloatPoint point) const override;
  VRect MapBounds(const VRect& rect) const override { return setup_ ? setup_->program.MapRect(rect) : VRect{}; }
  MixedChannels Apply(const VRect& bounds, const MixedChannels& source, uint8_t fill, bool extend_edges) const override;

 private:
  bool is_degenerate_;
  std::optional<DistortSetup> setup_;
  std::optional<FloatMatrix> matrix_;
};

}  // namespace Transforms
