/*
 * Builds the loops that blend one plane into another, with or without a mask, an opacity or a
 * constant source. A formula takes the destination sample first, then the source, then a weight or
 * other extras, and returns the new destination. Small adapters bring formulas with other
 * arguments into that shape, and the templates of plane_forms.h run them over the rows. The
 * references pick the sample type, and the functions at the end check their scale or level count
 * before any loop starts.
 */
#include <algorithm>

#include "imaging/suites/blend/blend_formulas.h"
#include "imaging/suites/blend/blend_formulas16.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/blend/plane_forms.h"

namespace BlendSuite {
namespace {

using namespace BlendFormula;
using Modes16 = BlendFormula16::Modes<uint16_t>;

// Formulas for any integer depth. Samples narrower than int are widened before the arithmetic, so
// sums may pass full or fall below zero on the way and are clamped only where the result can leave
// the range.
template <class Sample>
struct Joins {
  using Depth = SampleDepth<Sample>;

  static Sample Max(Sample d, Sample s) { return std::max(d, s); }
  static Sample Min(Sample d, Sample s) { return std::min(d, s); }
  static Sample Multiply(Sample d, Sample s) { return Depth::Mul(d, s); }
  // Needs no clamp, since the product takes off whatever passes full: 255 and 255 give 510 - 255 =
  // 255.
  static Sample Screen(Sample d, Sample s) { return d + s - Depth::Mul(d, s); }
  static Sample Difference(Sample d, Sample s) { return std::max(d, s) - std::min(d, s); }
  static Sample Xor(Sample d, Sample s) { return d ^ s; }
  // With 8 bits, d = 100 and s = 155 give 400 - 300 = 100. A full source leaves 4 * d, which is
  // full from d = 64 on; a source of 0 leaves nothing until d passes 191.
  static Sample SteepSum(Sample d, Sample s) { return Depth::Clamp(4 * d + 3 * (s - Depth::kFull)); }

  // Mask and opacity are first joined into one weight at the depth of the samples, so the blend is
  // rounded once more and not twice; 128 and 128 make a weight of about 64.
  static Sample MixWithOpacity(Sample d, Sample s, Sample mask, uint8_t opacity) {
    return Depth::Mix(d, s, Depth::Mul(mask, Depth::From8(opacity)));
  }

  // The sign is applied to the source: with -1, d = 50, s = 80 and offset 128 give 98.
  template <int kSign>
  static Sample Sum(Sample d, Sample s, int32_t offset) {
    return Depth::Clamp(d + kSign * s + offset);
  }
  // The scale is a divisor in thousandths: 200 + 100 at scale 2000 gives 150, before the offset is
  // added. Multiplying first keeps the fraction until the division, and even two full 16-bit
  // samples stay within 32 bits. The scale must not be 0, which SumScaled sees to.
  template <int kSign>
  static Sample ScaledSum(Sample d, Sample s, int32_t scale, int32_t offset) {
    return Depth::Clamp((d + kSign * s) * 1000 / scale + offset);
  }
};

using Joins8 = Joins<uint8_t>;
using Joins16 = Joins<uint16_t>;

// Fits a formula that expects a weight to the loops that have none.
template <class Formula>
uint8_t AtFullWeight(uint8_t d, uint8_t s) {
  return Formula::Blend(d, s, 255);
}

// The 16-bit formulas take a weight of their own depth, so the 8-bit opacity is widened first.
template <auto kBlend>
uint16_t AtOpacity(uint16_t d, uint16_t s, uint8_t opacity) {
  return kBlend(d, s, Sample8To16(opacity));
}

// Source and destination change places here, because the weight says how much of the destination
// to keep, the reverse of a mask that lets the source through.
uint8_t Select8(uint8_t d, uint8_t s, uint8_t keep) { return Lerp8(s, d, keep); }
uint16_t Select16(uint16_t d, uint16_t s, uint8_t keep) { return BlendFormula16::Move(s, d, keep); }

float SelectFloat(float d, float s, uint8_t keep) {
  // Both ends return the sample itself, so they are exact and an infinite value on the other side
  // can't turn them into NaN.
  if (keep == 0 || keep == 255) return keep == 0 ? s : d;
  return static_cast<float>(s + (double{d} - s) * keep * (1.0 / 255));
}

// Rounds levels * s down to a multiple of full, then spreads the steps over the range: with 4
// levels, half of full gives 2 * full / 3. Full itself must be caught first, as it would reach a
// step too many, 4 * full / 3. The bit mask works only while kFull16 is a power of two, and levels
// must be above 1 for the division.
uint16_t Posterized(uint16_t, uint16_t s, int32_t levels) {
  return s >= kFull16 ? kFull16 : static_cast<uint16_t>((int64_t{levels} * s & ~int64_t{kFull16 - 1}) / (levels - 1));
}

template <size_t kPlanes>
void FillColor(const std::array<uint8_t, kPlanes>& color, const std::array<uint8_t*, kPlanes>& planes,
               const uint8_t* mask, int32_t rows, int32_t columns, ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes) {
  // Each colour component goes to its own plane, all through the same mask and with the same row
  // bytes.
  for (size_t p = 0; p < kPlanes; ++p)
    MixConstMasked8(color[p], planes[p], mask, rows, columns, row_bytes, mask_row_bytes);
}

template <int kSign, class Sample>
void SumScaled(const Sample* source, Sample* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
               ptrdiff_t destination_row_bytes, int32_t scale, int32_t offset) {
  // A scale of 1000 changes nothing, so the multiplication and division are skipped with the same
  // result.
  if (scale == 1000) {
    Join<Joins<Sample>::template Sum<kSign>>(source, destination, rows, columns, source_row_bytes,
                                             destination_row_bytes, offset);
  } else if (scale > 0) {
    Join<Joins<Sample>::template ScaledSum<kSign>>(source, destination, rows, columns, source_row_bytes,
                                                   destination_row_bytes, scale, offset);
  }
}

}  // namespace

// The type of the reference selects the instance of the template, here and for the names below.
ScaleLoop<uint8_t>& ScaleByConstant8 = Scale;
ScaleLoop<uint16_t>& ScaleByConstant16 = Scale;
ScaleLoop<float>& ScaleF = Scale;

JoinLoop<uint8_t>& Max8 = Join<Joins8::Max>;
JoinLoop<uint8_t>& Min8 = Join<Joins8::Min>;
JoinLoop<uint8_t>& Multiply8 = Join<Joins8::Multiply>;
JoinLoop<uint8_t>& Screen8 = Join<Joins8::Screen>;
JoinLoop<uint8_t>& SteepSum8 = Join<Joins8::SteepSum>;
JoinLoop<uint8_t>& Difference8 = Join<Joins8::Difference>;
JoinLoop<uint8_t>& Xor8 = Join<Joins8::Xor>;
JoinLoop<uint16_t>& Max16 = Join<Joins16::Max>;
JoinLoop<uint16_t>& Min16 = Join<Joins16::Min>;
JoinLoop<uint16_t>& Multiply16 = Join<Joins16::Multiply>;
JoinLoop<uint16_t>& Screen16 = Join<Joins16::Screen>;
JoinLoop<uint16_t>& SteepSum16 = Join<Joins16::SteepSum>;
JoinLoop<uint8_t>& Overlay8 = Join<AtFullWeight<Overlay>>;
JoinLoop<uint8_t>& HardLight8 = Join<AtFullWeight<HardLight>>;
JoinLoop<uint8_t>& SoftLightPlain8 = Join<AtFullWeight<SoftLight>>;

// The formula's weight is the opacity here, one value for the whole plane, passed on by Join as
// its extra argument.
JoinLoop<uint8_t, uint8_t>& MultiplyOpacity8 = Join<Multiply::Blend>;
JoinLoop<uint8_t, uint8_t>& ScreenOpacity8 = Join<Screen::Blend>;
JoinLoop<uint8_t, uint8_t>& OverlayOpacity8 = Join<Overlay::Blend>;
JoinLoop<uint8_t, uint8_t>& HardLightOpacity8 = Join<HardLight::Blend>;
JoinLoop<uint8_t, uint8_t>& SoftLightOpacity8 = Join<SoftLight::Blend>;
// The weight is the destination's share, unlike the opacities above.
JoinLoop<uint8_t, uint8_t>& MixByWeight8 = Join<Select8>;
JoinLoop<uint16_t, uint8_t>& MultiplyOpacity16 = Join<AtOpacity<Modes16::Multiply>>;
JoinLoop<uint16_t, uint8_t>& ScreenOpacity16 = Join<AtOpacity<Modes16::Screen>>;

MaskedLoop<uint8_t>& MixMasked8 = Masked<Normal::Blend>;
MaskedLoop<uint8_t>& DarkenMasked8 = Masked<Darken::Blend>;
MaskedLoop<uint8_t>& LightenMasked8 = Masked<Lighten::Blend>;
MaskedLoop<uint8_t>& MultiplyMasked8 = Masked<Multiply::Blend>;
MaskedLoop<uint8_t>& ScreenMasked8 = Masked<Screen::Blend>;
MaskedLoop<uint8_t>& OverlayMasked8 = Masked<Overlay::Blend>;
MaskedLoop<uint8_t>& HardLightMasked8 = Masked<HardLight::Blend>;
MaskedLoop<uint8_t>& SoftLightMasked8 = Masked<SoftLight::Blend>;
MaskedLoop<uint8_t>& CopyThroughMask8 = Masked<Dissolve::Blend>;
MaskedLoop<uint16_t>& MixMasked16 = Masked<Modes16::Normal>;
MaskedLoop<uint16_t>& MultiplyMasked16 = Masked<Modes16::Multiply>;
MaskedLoop<uint16_t>& ScreenMasked16 = Masked<Modes16::Screen>;

ConstMaskedLoop<uint8_t>& MixConstMasked8 = ConstMasked<Normal::Blend>;
ConstMaskedLoop<uint8_t>& DarkenConstMasked8 = ConstMasked<Darken::Blend>;
ConstMaskedLoop<uint8_t>& LightenConstMasked8 = ConstMasked<Lighten::Blend>;
ConstMaskedLoop<uint8_t>& MultiplyConstMasked8 = ConstMasked<Multiply::Blend>;
ConstMaskedLoop<uint8_t>& ScreenConstMasked8 = ConstMasked<Screen::Blend>;
ConstMaskedLoop<uint8_t>& OverlayConstMasked8 = ConstMasked<Overlay::Blend>;
ConstMaskedLoop<uint8_t>& HardLightConstMasked8 = ConstMasked<HardLight::Blend>;
ConstMaskedLoop<uint8_t>& SoftLightConstMasked8 = ConstMasked<SoftLight::Blend>;
ConstMaskedLoop<uint8_t>& FillThroughMask8 = ConstMasked<Dissolve::Blend>;
ConstMaskedLoop<uint16_t>& MixConstMasked16 = ConstMasked<Modes16::Normal>;

// The mask varies by sample and the opacity is the one extra argument, in the order MixWithOpacity
// takes them.
MaskedLoop<uint8_t, uint8_t, uint8_t>& MixMaskedOpacity8 = Masked<Joins8::MixWithOpacity>;
MaskedLoop<uint16_t, uint16_t, uint8_t>& MixMaskedOpacity16 = Masked<Joins16::MixWithOpacity>;
MaskedLoop<uint8_t>& MaskedSelect8 = Masked<Select8>;
// The mask stays 8-bit while the samples are wider, so its row bytes are unrelated to those of the
// planes.
MaskedLoop<uint16_t, uint8_t>& MaskedSelect16 = Masked<Select16>;
MaskedLoop<float, uint8_t>& MaskedSelectF = Masked<SelectFloat>;
FillColorLoop<3>& FillConstMasked8x3 = FillColor;
FillColorLoop<4>& FillConstMasked8x4 = FillColor;

// These formulas work on the destination alone; Adjust fills their source argument with 0.
AdjustLoop<uint8_t>& BrightenByFactor8 = Adjust<DodgeHighlights::Blend>;
AdjustLoop<uint8_t>& DarkenByFactor8 = Adjust<BurnShadows::Blend>;
AdjustLoop<uint8_t>& BrightenByCurve8 = Adjust<DodgeMidtones::Blend>;
AdjustLoop<uint8_t>& DarkenByCurve8 = Adjust<BurnMidtones::Blend>;
AdjustLoop<uint8_t>& DesaturatePlane8 = Adjust<Desaturate::Blend>;
AdjustLoop<uint16_t>& DesaturatePlane16 = Adjust<BlendFormula16::Desaturate>;

void AddScaled8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, int32_t scale, int32_t offset) {
  SumScaled<1>(source, destination, rows, columns, source_row_bytes, destination_row_bytes, scale, offset);
}

// The source is taken from the destination, not the other way round.
void SubtractScaled8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t scale, int32_t offset) {
  SumScaled<-1>(source, destination, rows, columns, source_row_bytes, destination_row_bytes, scale, offset);
}

void SubtractScaled16(const uint16_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t scale, int32_t offset) {
  SumScaled<-1>(source, destination, rows, columns, source_row_bytes, destination_row_bytes, scale, offset);
}

void Posterize16(const uint16_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                 ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t levels) {
  // One level or fewer leaves the destination as it was, since Posterized divides by levels - 1.
  if (levels > 1) Join<Posterized>(source, destination, rows, columns, source_row_bytes, destination_row_bytes, levels);
}

}  // namespace BlendSuite
