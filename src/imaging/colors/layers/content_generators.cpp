/*
 * Fills generated layers with a plain colour, a gradient or a pattern, either as a whole tile or
 * as one channel. Each generator keeps its settings twice: as fields that the fill methods use,
 * and as a descriptor. ReadDescriptor() keeps the two in step: given a void value it writes a new
 * descriptor from the fields, otherwise it reads the fields from the descriptor and keeps that.
 * Code that sets the fields directly has to call it with a void value afterwards, as the
 * constructors and SetColor() do.
 */
#include "imaging/colors/layers/content_generators.h"

#include <algorithm>

#include "foundation/values/descriptor.h"
#include "imaging/colors/gradient_render.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/core/image/image.h"
#include "imaging/core/styles/effect_fields.h"
#include "imaging/core/styles/pattern_reference.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/patterns/pattern_paint.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/pixels/tiles/scratch_tile.h"

namespace Tamarind {
namespace {

// Reading and writing share these keys, and the gradient and the pattern share the ones for scale
// and alignment, so a changed key affects both and no longer matches existing descriptors.
constexpr char kColorKey[] = "_Clr_";
constexpr char kGradientKey[] = "_Grad";
constexpr char kStyleKey[] = "_Type";
constexpr char kAngleKey[] = "_Angl";
constexpr char kReverseKey[] = "_Rvrs";
constexpr char kDitherKey[] = "_Dthr";
constexpr char kOffsetKey[] = "_Ofst";
constexpr char kAlignKey[] = "_Algn";
constexpr char kScaleKey[] = "_Scl_";
constexpr char kPatternKey[] = "_Ptrn";
constexpr char kPhaseKey[] = "phase";

// What a descriptor without keys stands for.
GradientPaint MakeBarePaint() {
  GradientPaint paint;
  paint.gradient = Gradient();
  paint.angle = 0;
  return paint;
}

GradientLayout GetLayout(const GradientPaint& paint, bool dither, const GeneratedLayer& layer) {
  // An aligned gradient spans the layer's shape, any other one the bounds of the layer.
  const GRect bounds = paint.align ? layer.GetShapeBounds() : layer.GetBounds();
  return {.bounds = FloatRect::From(ToVRect(bounds)),
          .style = paint.style,
          .dither = dither,
          .reverse = paint.reverse,
          .angle = paint.angle,
          .scale = double(paint.scale) / kHundredPercent,
          .offset = {.v = paint.offset.y, .h = paint.offset.x}};
}

// A record must name a pattern.
VDPattern MakePlaceholderPattern() {
  VDPattern pattern;
  pattern.SetTile(ImageTileArray(GRect::FromSize(1, 1), RGBColorSpace::Instance(), 255, 255, false));
  return pattern;
}

}  // namespace

void LayerContentGenerator::ReadDescriptor(const Value& value) {
  if (value.IsVoid()) {
    descriptor_ = NewDescriptor();
    WriteSettings(descriptor_);
  } else {
    // Settings are read before the descriptor is replaced, so an exception from ReadSettings()
    // leaves the old descriptor. The given dictionary is kept whole, with entries that
    // ReadSettings() does not look at.
    ReadSettings(value.GetDictionary());
    descriptor_ = value.GetDictionary();
  }
}

// --- Solid colour

void SolidColorGenerator::SetColor(const Color& color) {
  color_ = color;
  // Without this the descriptor would still hold the old colour.
  ReadDescriptor({});
}

void SolidColorGenerator::FillTile(const GeneratedLayer&, ImageTile& tile) const { tile.FillFromColor(color_); }

void SolidColorGenerator::FillChannel(const GeneratedLayer& layer, ChannelBuffer& buffer, int channel) const {
  // One pixel of the colour is made in the layer's colour space, and the byte in the wanted plane
  // then fills the buffer. A channel without a plane fails the check below.
  const PixelImageTile pixel(color_, layer.GetColorSpace(), true);
  NanoTrellis::Require(pixel.GetPlane(channel));
  buffer.SetConstant(*pixel.GetPlane(channel));
}

void SolidColorGenerator::ReadSettings(const ValueDictionary& descriptor) {
  EffectFieldReader(descriptor).Color(kColorKey, color_);
}

void SolidColorGenerator::WriteSettings(ValueDictionary& descriptor) const {
  EffectFieldWriter(descriptor).Color(kColorKey, color_);
}

// --- Gradient

GradientGenerator::GradientGenerator() : GradientGenerator(MakeBarePaint(), false) {}

GradientGenerator::GradientGenerator(const GradientPaint& paint, bool dither) : paint_(paint), dither_(dither) {
  // Colour types are resolved before the descriptor is written, so it describes the gradient that
  // is really drawn.
  paint_.gradient.ResolveColorTypes();
  ReadDescriptor({});
}

void GradientGenerator::FillTile(const GeneratedLayer& layer, ImageTile& tile) const {
  FillImageTile(paint_.gradient, tile, GetLayout(paint_, dither_, layer));
}

void GradientGenerator::FillChannel(const GeneratedLayer& layer, ChannelBuffer& buffer, int channel) const {
  FillChannelBuffer(paint_.gradient, buffer, channel, layer.GetColorSpace(), GetLayout(paint_, dither_, layer));
}

void GradientGenerator::ReadSettings(const ValueDictionary& descriptor) {
  const EffectFieldReader fields(descriptor);
  // Reading starts from the bare paint and not from paint_, so a key that is absent resets its
  // setting instead of keeping the earlier one.
  GradientPaint paint = MakeBarePaint();
  bool dither = false;
  fields.Flag(kDitherKey, dither);
  fields.Flag(kReverseKey, paint.reverse);
  fields.Angle(kAngleKey, paint.angle);
  if (const Value* style = fields.Find(kStyleKey)) paint.style = GradientStyle(LookupGradientType(*style));
  fields.Flag(kAlignKey, paint.align);
  fields.Percent(kScaleKey, paint.scale);
  // With an earlier offset of (10, 20), a point that has only x = 5 gives (5, 20). Without the key
  // the bare paint's offset stays.
  if (fields.Find(kOffsetKey)) paint.offset = paint_.offset;  // for a coordinate that it lacks
  fields.Point(kOffsetKey, paint.offset);
  fields.Gradient(kGradientKey, paint.gradient);
  paint.gradient.ResolveColorTypes();
  // The members change only after all fields have been read, so an exception on the way leaves the
  // old gradient in use.
  paint_ = paint;
  dither_ = dither;
}

// Settings at their usual value are left out, and ReadSettings() fills them in from
// MakeBarePaint(). The two must agree: an angle of 0 is not written because the bare angle is 0.
// Style and gradient are written in any case.
void GradientGenerator::WriteSettings(ValueDictionary& descriptor) const {
  const EffectFieldWriter fields(descriptor);
  if (dither_) fields.Flag(kDitherKey, true);
  if (paint_.reverse) fields.Flag(kReverseKey, true);
  if (paint_.angle != 0) fields.Angle(kAngleKey, paint_.angle);
  fields.Choice(kStyleKey, kGradientTypeCodes, paint_.style);
  if (!paint_.align) fields.Flag(kAlignKey, false);
  if (paint_.scale != kHundredPercent) fields.Percent(kScaleKey, paint_.scale);
  if (paint_.offset != EffectsPoint{}) fields.Point(kOffsetKey, paint_.offset, "percentUnit");
  fields.Gradient(kGradientKey, paint_.gradient);
}

// --- Pattern

PatternGenerator::PatternGenerator(const PatternPaint& paint) : paint_(paint) { ReadDescriptor({}); }

// A pattern may hold just an ID and no pixels; the image's list then supplies them. If the layer
// has no image or the list lacks the ID, the result is the empty pattern. The reference points
// into this generator or into the image's list, so it must not outlive either.
const VDPattern& PatternGenerator::GetPattern(const GeneratedLayer& layer) const {
  if (!paint_.pattern.IsEmpty() || !layer.GetImage()) return paint_.pattern;
  const VDPattern* listed = FindPattern(layer.GetImage()->GetPatterns(), paint_.pattern.GetID());
  return listed ? *listed : paint_.pattern;
}

// Null means that there is nothing to fill in: the pattern has its pixels already, or the list
// doesn't know its ID. Otherwise the pixels go into a copy and this generator stays unchanged.
std::shared_ptr<const LayerContentGenerator> PatternGenerator::WithPatternOf(const VDPatternList& patterns) const {
  const VDPattern* listed = paint_.pattern.IsEmpty() ? FindPattern(patterns, paint_.pattern.GetID()) : nullptr;
  if (!listed) return nullptr;
  auto linked = std::make_shared<PatternGenerator>(*this);
  linked->paint_.pattern = *listed;
  return linked;
}

// A linked pattern moves with the layer's reference point: (100, 50) with a phase of (3, 4) gives
// (103, 54). An unlinked one starts at the phase alone, (3, 4).
EffectsPoint PatternGenerator::GetOrigin(const GeneratedLayer& layer) const {
  const EffectsPoint anchor = paint_.linked ? layer.GetSettings().FXReferencePoint() : EffectsPoint{};
  return {anchor.x + paint_.phase.x, anchor.y + paint_.phase.y};
}

// A scale of zero or less is raised to the smallest step, so the result is always above zero;
// kHundredPercent gives 1.0.
double PatternGenerator::GetScale() const { return double(std::max<Fixed>(paint_.scale, 1)) / kHundredPercent; }

bool PatternGenerator::IsOpaque(const GeneratedLayer& layer) const {
  const VDPattern& pattern = GetPattern(layer);
  // An empty pattern paints nothing to rely on, so it doesn't count as opaque.
  return !pattern.IsEmpty() && !pattern.GetTile().HasAlpha();
}

void PatternGenerator::FillTile(const GeneratedLayer& layer, ImageTile& tile) const {
  FillTileWithPattern(GetPattern(layer), tile, GetOrigin(layer), GetScale());
}

void PatternGenerator::FillChannel(const GeneratedLayer& layer, ChannelBuffer& buffer, int channel) const {
  const VDPattern& pattern = GetPattern(layer);
  // Alpha means the same in each colour space, so it can come straight from the pattern, as can
  // channels of a pattern in the layer's own space.
  if (channel == kAlphaChannel || pattern.GetTile().GetColorSpace() == layer.GetColorSpace())
    return FillChannelFromPattern(pattern, buffer, channel, GetOrigin(layer), GetScale());
  // The channels of another colour space mean nothing here.
  StScratchImageTile tile(buffer.GetBounds(), layer.GetColorSpace(), false);
  // The whole tile is drawn in the layer's colour space first, since one of its channels can
  // depend on several of the pattern's.
  FillTile(layer, tile);
  tile.CopyChannelToBuffer(buffer, channel);
}

void PatternGenerator::ReadSettings(const ValueDictionary& descriptor) {
  DescribePattern(EffectFieldReader(descriptor), paint_);
}

void PatternGenerator::WriteSettings(ValueDictionary& descriptor) const {
  const EffectFieldWriter fields(descriptor);
  const bool is_named = !paint_.pattern.GetID().IsNil();
  // A pattern with a nil ID is replaced by the placeholder in the descriptor only; paint_ keeps
  // its own. A pattern with an ID but no pixels is still written under that ID, so GetPattern()
  // can look it up later.
  descriptor.Set(kPatternKey, WritePatternReference(is_named ? paint_.pattern : MakePlaceholderPattern()));
  if (paint_.scale != kHundredPercent) fields.Percent(kScaleKey, paint_.scale);
  if (!paint_.linked) fields.Flag(kAlignKey, false);
  if (paint_.phase != EffectsPoint{}) fields.Point(kPhaseKey, paint_.phase);
}

}  // namespace Tamarind
