#include "imaging/editing/blend_rect.h"

#include <vector>

#include "foundation/exceptions.h"
#include "imaging/editing/pixel_blend_kernels.h"
#include "imaging/suites/blend/blend_suite.h"
#include "platform/lookup.h"

namespace {

using RowBlend = void (*)(const NativeQuad* source, NativeQuad* pixels, int32_t count, bool preserve_alpha);

template <class Kernel>
void BlendRow(const NativeQuad* source, NativeQuad* pixels, int32_t count, bool preserve_alpha) {
  if (!preserve_alpha) {
    for (int32_t i = 0; i < count; ++i) pixels[i] = Kernel::Blend(pixels[i], source[i]);
    return;
  }
  for (int32_t i = 0; i < count; ++i) {
    NativeQuad& pixel = pixels[i];
    const uint8_t alpha = pixel.alpha;
    if (alpha == 0) continue;
    pixel.alpha = 255;
    pixel = Kernel::Blend(pixel, source[i]);
    pixel.alpha = alpha;
  }
}

RowBlend FindRowBlend(BlendMode mode, bool preserve_alpha) {
  using namespace PixelBlend;
  using enum BlendMode;
  namespace Channel = BlendFormula;
  constexpr auto kRounding = ColorFormula::Rounding::kTruncate;
  constexpr std::pair<BlendMode, RowBlend> kRowBlends[] = {
      {kNormal, BlendRow<Normal>},
      {kDissolve, BlendRow<Normal>},
      {kDarken, BlendRow<Separable<Channel::Darken>>},
      {kLighten, BlendRow<Separable<Channel::Lighten>>},
      {kHue, BlendRow<WholeColor<ColorFormula::Hue<kRounding>>>},
      {kSaturation, BlendRow<WholeColor<ColorFormula::Saturation<kRounding>>>},
      {kColor, BlendRow<WholeColor<ColorFormula::Color<kRounding>>>},
      {kLuminosity, BlendRow<WholeColor<ColorFormula::Luminosity<kRounding>>>},
      {kMultiply, BlendRow<Separable<Channel::Multiply>>},
      {kScreen, BlendRow<Separable<Channel::Screen>>},
      {kDodgeShadows, BlendRow<WithGray<Channel::Screen, 128>>},
      {kDodgeMidtones, BlendRow<Dodge<Channel::DodgeMidtones>>},
      {kDodgeHighlights, BlendRow<Dodge<Channel::DodgeHighlights>>},
      {kBurnShadows, BlendRow<Burn<Channel::BurnShadows>>},
      {kBurnMidtones, BlendRow<Burn<Channel::BurnMidtones>>},
      {kBurnHighlights, BlendRow<WithGray<Channel::Multiply, 127>>},
      {kClear, BlendRow<Clear>},
      {kOverlay, BlendRow<Separable<Channel::Overlay>>},
      {kHardLight, BlendRow<Separable<Channel::HardLight>>},
      {kSoftLight, BlendRow<Separable<Channel::SoftLight>>},
      {kDesaturate, BlendRow<Adjustment<ColorFormula::Desaturate>>},
      {kSaturate, BlendRow<Adjustment<ColorFormula::Saturate<kRounding>>>},
      {kDifference, BlendRow<Separable<Channel::Difference>>},
      {kExclusion, BlendRow<Separable<Channel::Exclusion>>},
      {kColorDodge, BlendRow<Separable<Channel::ColorDodge>>},
      {kColorBurn, BlendRow<Separable<Channel::ColorBurn>>},
      {kBehind, BlendRow<Behind>},
      {kLinearBurn, BlendRow<Separable<Channel::LinearBurn>>},
      {kLinearDodge, BlendRow<Separable<Channel::LinearDodge>>},
      {kLinearLight, BlendRow<Separable<Channel::LinearLight>>},
      {kVividLight, BlendRow<Separable<Channel::VividLight>>},
      {kPinLight, BlendRow<Separable<Channel::PinLight>>},
  };
  return mode == kClear && preserve_alpha ? nullptr : platform::LookUp(kRowBlends, mode);
}

// Dissolve paints a pixel wholly or not at all, by noise at its place in the picture.
uint8_t Dissolve(uint8_t coverage, int32_t x, int32_t y) {
  const uint8_t noise = NoiseAt(static_cast<uint32_t>(x), static_cast<uint32_t>(y));
  return coverage != 0 && noise <= coverage ? 255 : 0;
}

void DissolveRow(std::vector<NativeQuad>& source, int32_t x, int32_t y) {
  for (NativeQuad& pixel : source) pixel.alpha = Dissolve(pixel.alpha, x++, y);
}

template <class Pixel>
Pixel* RowOf(Pixel* pixels, ptrdiff_t row, ptrdiff_t row_bytes) {
  return pixels + row * row_bytes / static_cast<ptrdiff_t>(sizeof(NativeQuad));
}

}  // namespace

void BlendRectDispatch(const GRect& rect, NativeQuad color, const ConstBytePlane& mask, NativeQuad* pixels,
                       ptrdiff_t row_bytes, BlendMode mode, bool preserve_alpha) {
  const RowBlend blend = FindRowBlend(mode, preserve_alpha);
  if (blend == nullptr || rect.IsEmpty()) return;
  if (pixels == nullptr) NanoTrellis::ThrowNullPointerException();
  std::vector<NativeQuad> source(static_cast<size_t>(rect.Width()), color);
  for (int32_t row = 0; row < rect.Height(); ++row) {
    const uint8_t* weights = mask.samples != nullptr ? mask.samples + row * mask.row_bytes : nullptr;
    for (size_t i = 0; i < source.size(); ++i) {
      source[i].alpha = weights != nullptr ? weights[static_cast<ptrdiff_t>(i) * mask.step] : color.alpha;
    }
    if (mode == BlendMode::kDissolve) DissolveRow(source, rect.left, rect.top + row);
    blend(source.data(), RowOf(pixels, row, row_bytes), rect.Width(), preserve_alpha);
  }
}

void BlendImageRectDispatch(const GRect& rect, const NativeQuad* source, ptrdiff_t source_row_bytes, NativeQuad* pixels,
                            ptrdiff_t row_bytes, BlendMode mode, bool preserve_alpha) {
  const RowBlend blend = FindRowBlend(mode, preserve_alpha);
  if (blend == nullptr || rect.IsEmpty()) return;
  std::vector<NativeQuad> dissolved;
  for (int32_t row = 0; row < rect.Height(); ++row) {
    const NativeQuad* from = RowOf(source, row, source_row_bytes);
    if (mode == BlendMode::kDissolve) {
      dissolved.assign(from, from + rect.Width());
      DissolveRow(dissolved, rect.left, rect.top + row);
      from = dissolved.data();
    }
    blend(from, RowOf(pixels, row, row_bytes), rect.Width(), preserve_alpha);
  }
}

namespace {

// Whether a mode makes sense for a plane that isn't one of several colours.
bool BlendsSinglePlanes(BlendMode mode) {
  switch (mode) {
    case BlendMode::kClear:
    case BlendMode::kDesaturate:
    case BlendMode::kSaturate:
    case BlendMode::kReplace:
    case BlendMode::kBehind:
    case BlendMode::kPassThrough:
    case BlendMode::kHardMix:
      return false;
    default:
      return !BlendsWholeColors(mode);
  }
}

void BlendPlaneRows(const GRect& rect, BlendParams params, BlendMode mode) {
  const BlendProcedure blend = BlendsSinglePlanes(mode) ? BlendSuite::ProcedureFor(mode) : nullptr;
  if (blend == nullptr || rect.IsEmpty()) return;
  params.columns = rect.Width();
  params.rows = rect.Height();
  if (mode != BlendMode::kDissolve) return blend(params);

  params.rows = 1;
  std::vector<uint8_t> dissolved(static_cast<size_t>(rect.Width()));
  for (int32_t y = rect.top; y < rect.bottom; ++y) {
    BlendParams row = params;
    for (int32_t i = 0; i < rect.Width(); ++i)
      dissolved[i] = Dissolve(params.mask[i * params.mask_step], rect.left + i, y);
    row.mask = dissolved.data();
    row.mask_step = 1;
    blend(row);
    if (params.source != nullptr) params.source += params.source_row_bytes;
    params.destination += params.destination_row_bytes;
    params.mask += params.mask_row_bytes;
  }
}

BlendParams MakeParams(const BytePlane& destination, const ConstBytePlane& mask) {
  BlendParams params;
  params.destination = destination.samples;
  params.destination_row_bytes = destination.row_bytes;
  params.destination_step = destination.step;
  params.mask = mask.samples;
  params.mask_row_bytes = mask.row_bytes;
  params.mask_step = mask.step;
  return params;
}

}  // namespace

void BlendPlaneDispatch(const GRect& rect, const ConstBytePlane& source, const BytePlane& destination,
                        const ConstBytePlane& mask, BlendMode mode) {
  BlendParams params = MakeParams(destination, mask);
  params.source = source.samples;
  params.source_row_bytes = source.row_bytes;
  params.source_step = source.step;
  BlendPlaneRows(rect, params, mode);
}

void BlendPlaneValueDispatch(const GRect& rect, uint8_t value, const ConstBytePlane& mask, const BytePlane& destination,
                             BlendMode mode) {
  BlendParams params = MakeParams(destination, mask);
  params.constant = value;
  BlendPlaneRows(rect, params, mode);
}
