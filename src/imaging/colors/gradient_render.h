// Turns gradients into pixels. Each pixel depends on its place alone, dither included, so tiles can be filled in any
// order and side by side.
#pragma once

#include <cstdint>

#include "foundation/regions/grect.h"
#include "imaging/geometry/float_rect.h"
#include "imaging/pixels/gradients/gradient.h"
#include "imaging/suites/blend_mode.h"

namespace Tamarind {

class ChannelBuffer;
class ImageTile;

// How a gradient is laid over a picture.
struct GradientLayout {
  FloatRect bounds{};                            // what it spans; it goes on outside
  GradientStyle style = GradientStyle::kLinear;  // one without a kernel is drawn as linear, but from the centre
  bool dither = false;
  bool reverse = false;
  double angle = 0;     // degrees; 0 points right, 90 up
  double scale = 1;     // a factor
  FloatPoint offset{};  // in percent of the bounds
};

struct GradientEndpoints {
  GPoint start;
  GPoint end;
};

GradientEndpoints ComputeEndpoints(const GradientLayout& layout);

void RenderStyle(ChannelBuffer& buffer, const GradientEndpoints& points, const GradientRamp& ramp, GradientStyle style,
                 bool dither);

// Every plane of the tile; its mask gets the gradient's opacity.
void FillImageTile(const Gradient& gradient, ImageTile& tile, const GradientLayout& layout);
// One colour channel of `space`, or the opacity (-1, for which `space` may be null). The buffer may be left constant.
void FillChannelBuffer(const Gradient& gradient, ChannelBuffer& buffer, int channel, const ColorSpace* space,
                       const GradientLayout& layout);
// Blends the gradient into the colours of the tile. The tile's mask stays, unless the gradient simply covers it.
void CompositeIntoTile(const Gradient& gradient, ImageTile& tile, const GradientLayout& layout, BlendMode mode,
                       uint8_t opacity);

}  // namespace Tamarind
