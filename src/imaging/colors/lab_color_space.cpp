/*
 * Blends and fills pixels that hold lightness in one plane and colour in two axes around a middle
 * value. PrepareBlend() names the planes that the plane-by-plane blend leaves alone, and
 * BlendNonSeparable() changes a and b for modes that need both axes at once or a formula of their
 * own. The two switches have to agree: where a and b are held back and BlendNonSeparable() has no
 * case for the mode, they stay as they are.
 */
#include "imaging/colors/lab_color_space.h"

#include "imaging/pixels/adjustments/color_blend_params.h"
#include "imaging/pixels/adjustments/tile_mapping.h"
#include "imaging/suites/blend/blend_entries.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/blend/color_loops.h"

namespace Tamarind {
namespace {

constexpr int kL = 0, kA = 1, kB = 2;

using AxesParams = BasicColorBlendParams<uint8_t, 2>;
using AxesLoops = BlendSuite::ColorLoops<uint8_t, 2>;

// Both ends are included: Channels(kA, kB) adds 1 and 2, Channels(kL, kL) adds just 0.
ChannelBitSet Channels(uint32_t first, uint32_t last) {
  ChannelBitSet channels;
  for (uint32_t i = first; i <= last; ++i) channels.Add(i);
  return channels;
}

// Runs a one-plane procedure on a, then on b, with the same mask and strides. It suits only
// formulas that need not see the other axis.
void BlendEachAxis(BlendProcedure procedure, const AxesParams& axes) {
  for (size_t i = 0; i < axes.destination.size(); ++i) {
    procedure({.rows = axes.rows,
               .columns = axes.columns,
               .source = axes.source[i],
               .source_row_bytes = axes.source_row_bytes,
               .constant = axes.constant[i],
               .destination = axes.destination[i],
               .destination_row_bytes = axes.destination_row_bytes,
               .mask = axes.mask,
               .mask_row_bytes = axes.mask_row_bytes});
  }
}

// A null first source plane means that the source is one plain colour, so the loop gets
// axes.constant and no source stride. Both axes go into one call because hue and saturation depend
// on a and b together.
void BlendBothAxes(AxesLoops::Masked& from_planes, AxesLoops::ConstMasked& from_color, const AxesParams& axes) {
  if (axes.source[0]) {
    from_planes(axes.source, axes.destination, axes.mask, axes.rows, axes.columns, axes.source_row_bytes,
                axes.destination_row_bytes, axes.mask_row_bytes);
  } else {
    from_color(axes.constant, axes.destination, axes.mask, axes.rows, axes.columns, axes.destination_row_bytes,
               axes.mask_row_bytes);
  }
}

}  // namespace

const LabColorSpace* LabColorSpace::Instance() {
  static const LabColorSpace space;
  return &space;
}

// Both a and b get the middle matte whatever is wanted, since their neutral level is 128 and not
// an end of the range.
MatteKind LabColorSpace::GetChannelMatte(int channel, MatteKind wanted) const {
  return channel > kL ? MatteKind::kMiddle : ColorSpace::GetChannelMatte(channel, wanted);
}

void LabColorSpace::SetPixelColor(const Color& color, ImageTile& pixel) const { FillOpaque(pixel, color.GetLab8()); }

void LabColorSpace::GetBlackAndWhite(ImageTile& black, ImageTile& white) const {
  FillOpaque(black, PixelOf<3>{0, kNeutral, kNeutral});
  FillOpaque(white, PixelOf<3>{255, kNeutral, kNeutral});
}

void LabColorSpace::ExtractGray(const ImageTile& source, ChannelBuffer& gray) const {
  source.CopyChannelToBuffer(gray, kL);
}

ChannelBitSet LabColorSpace::PrepareBlend(BlendMode mode) const {
  using enum BlendMode;
  switch (mode) {
    case kHue:
    case kSaturation:
    case kSaturate:
      // L is held back and stays; a and b are held back too, because BlendNonSeparable() writes
      // them.
      return Channels(kL, kB);
    case kColor:
    case kDesaturate:
      // With only L held back, a and b take the plane-by-plane blend and BlendNonSeparable() has
      // no work.
      return Channels(kL, kL);
    // These leave a and b as they are,
    case kDarken:
    case kLighten:
    case kLuminosity:
    case kDodgeShadows:
    case kDodgeMidtones:
    case kDodgeHighlights:
    case kBurnShadows:
    case kBurnMidtones:
    case kBurnHighlights:
    case kDifference:
    case kExclusion:
    case kColorDodge:
    case kColorBurn:
    // and these blend them around the middle.
    case kMultiply:
    case kScreen:
    case kLinearBurn:
    case kLinearDodge:
      return Channels(kA, kB);
    default:
      return {};
  }
}

void LabColorSpace::BlendNonSeparable(const ImageTile& source, ChannelBuffer& mask, ImageTile& destination,
                                      BlendMode mode) const {
  using namespace BlendSuite;
  // The arrays start at kA, so index 0 is a and index 1 is b.
  const AxesParams axes = MakeColorBlendParams<2>(source, mask, destination, kA);
  switch (mode) {
    case BlendMode::kHue:
      return BlendBothAxes(LabHueMasked8, LabHueConstMasked8, axes);
    case BlendMode::kSaturation:
      return BlendBothAxes(LabSaturationMasked8, LabSaturationConstMasked8, axes);
    case BlendMode::kSaturate:
      return SaturateLabPlanes8(axes.destination, axes.mask, axes.rows, axes.columns, axes.destination_row_bytes,
                                axes.mask_row_bytes);
    case BlendMode::kMultiply:
    case BlendMode::kScreen:
      // A plain multiply would pull neutral axes off the middle: 128 * 128 / 255 is about 64.
      // Overlay keeps them at about 128.
      return BlendEachAxis(ProcedureFor(BlendMode::kOverlay), axes);
    case BlendMode::kLinearBurn:
    case BlendMode::kLinearDodge:
      return BlendEachAxis(BlendAddCentred8, axes);
    default:
      return;
  }
}

}  // namespace Tamarind
