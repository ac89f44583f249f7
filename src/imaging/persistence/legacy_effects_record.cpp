/*
 * Turns a set of layer effects into a binary record of tagged parts and back. WriteLegacyEffects
 * writes a fixed sequence of parts, each a header and the body from the WriteBody overload for its
 * effect. Both readers go through ReadParts, which looks up each key in kParts, lets the function
 * found there fill the CLayerFX, and then jumps to the end that the part's header states. The
 * sizes are added up on the way, and a record with an unfamiliar sum is refused. The fields of a
 * body must keep the same order in WriteBody and ReadBody.
 */
#include "imaging/persistence/legacy_effects_record.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/rounding.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/text/four_char_code.h"
#include "imaging/colors/pattern_stream.h"
#include "imaging/core/layers/blending/blend_mode_keys.h"
#include "imaging/core/styles/effects.h"
#include "imaging/pixels/gradients/gradient_records.h"
#include "imaging/suites/editor_signature.h"

using Tamarind::Color;
using Tamarind::ColorSpace;
using Tamarind::Gradient;
using Tamarind::GradientStyle;

namespace {

enum class Key : uint32_t {
  kCommon = FourCC("cmnS"),
  kDropShadow = FourCC("dsdw"),
  kInnerShadow = FourCC("isdw"),
  kOuterGlow = FourCC("oglw"),
  kInnerGlow = FourCC("iglw"),
  kBevel = FourCC("bevl"),
  kColorFill = FourCC("sofi"),
  kGradientFill = FourCC("grad"),
  kPatternFill = FourCC("pfil"),
};

// Versions of a part.
constexpr uint32_t kWithGlowSource = 1;
// From this version on, a body ends with its colours once more in converted form, 10 bytes for
// each.
constexpr uint32_t kWithConvertedColors = 2;

constexpr uint64_t kHeaderLength = 4;
// Signature, key and size, 4 bytes each. The version that follows is already counted in the size.
constexpr uint64_t kPartHeaderLength = 12;
// The header and the known parts come to one of these.
constexpr uint64_t kOlderTotal = 288;
// 4 for the header, 7 * 12 for the part headers and 7 + 51 + 51 + 42 + 43 + 78 + 34 for the parts.
// Without the 46 bytes of the colour overlay and the six converted colours of the other parts, 288
// are left.
constexpr uint64_t kTotal = 394;

// In pixels, degrees or percent.
struct Limits {
  int32_t minimum;
  int32_t maximum;
};
// Larger sizes are cut when written: a blur of 80 pixels is saved as 50. Reading has a limit of
// its own.
constexpr Limits kWrittenBlur{0, 50};
constexpr Limits kReadBlur{0, kMaxEffectSize};
constexpr Limits kWrittenStrength{1, 20};
constexpr Limits kReadStrength{1, kMaxEffectSize};
constexpr Limits kIntensity{0, 600};
constexpr Limits kAngle{-180, 180};
constexpr Limits kDistance{0, kMaxEffectDistance};

// The limits are whole units while the number is Fixed, so they are converted before they are
// compared.
Fixed Limited(Fixed number, Limits limits) {
  return std::clamp(number, LongToFixed(limits.minimum), LongToFixed(limits.maximum));
}

// The record holds the size of such a relief on one side of the edge.
bool StraddlesEdge(BevelStyle style) { return style == BevelStyle::kEmboss || style == BevelStyle::kPillowEmboss; }

// Writing

void WriteFading(SWriteStream& stream, Fixed size) {
  stream.WriteLong(Limited(size, kWrittenBlur));
  stream.WriteLong(0);  // the intensity, whose place contours have taken
}

void WriteBody(SWriteStream& stream, const ShadowFX& shadow, const ColorSpace& space) {
  WriteFading(stream, shadow.size);
  stream.WriteLong(Limited(shadow.light.angle, kAngle));
  stream.WriteLong(Limited(shadow.distance, kDistance));
  shadow.color.Write(stream);
  WriteBlendModeKey(stream, shadow.mode);
  stream.WriteBoolean(shadow.IsOn());
  stream.WriteBoolean(shadow.light.use_global);
  stream.WriteByte(shadow.opacity);
  shadow.color.WriteInColorSpace(stream, space);
}

template <std::derived_from<GlowFX> Glow>
void WriteBody(SWriteStream& stream, const Glow& glow, const ColorSpace& space) {
  // The record has room for one colour only, so a glow with a real gradient is reduced to a single
  // one.
  const Color color = glow.gradient.GetRepresentativeColor();
  WriteFading(stream, glow.size);
  color.Write(stream);
  WriteBlendModeKey(stream, glow.mode);
  stream.WriteBoolean(glow.IsOn());
  stream.WriteByte(glow.opacity);
  // This byte is why the inner glow's part takes 43 bytes and the outer glow's 42.
  if constexpr (std::same_as<Glow, InnerGlowFX>) stream.WriteBoolean(glow.from_edge);
  color.WriteInColorSpace(stream, space);
}

void WriteBody(SWriteStream& stream, const BevelFX& bevel, const ColorSpace& space) {
  // ReadBody doubles the size again for these styles: 10 pixels of emboss are written as 5 and
  // come back as 10.
  const Fixed size = StraddlesEdge(bevel.style) ? bevel.size >> 1 : bevel.size;
  const bool is_known = bevel.style != BevelStyle::kStrokeEmboss;  // else it is switched off
  stream.WriteLong(Limited(bevel.light.angle, kAngle));
  // Depth is stored as a strength relative to the size just written. A depth of 50 percent at 10
  // pixels gives 5, from which ReadBody gets 5 / 10 * 100 = 50 percent. Because the strength is at
  // least 1 and at most 20, depths that fall outside come back changed.
  stream.WriteLong(Limited(DoubleToLong(double(bevel.depth) / kHundredPercent * size), kWrittenStrength));
  stream.WriteLong(Limited(size, kWrittenBlur));
  WriteBlendModeKey(stream, bevel.mode);
  WriteBlendModeKey(stream, bevel.shadow_mode);
  bevel.highlight_color.Write(stream);
  bevel.shadow_color.Write(stream);
  stream.WriteByte(uint8_t(is_known ? bevel.style : BevelStyle::kOuter));
  stream.WriteByte(bevel.opacity);
  stream.WriteByte(bevel.shadow_opacity);
  stream.WriteBoolean(bevel.IsOn() && is_known);
  stream.WriteBoolean(bevel.light.use_global);
  stream.WriteBoolean(bevel.down);
  bevel.highlight_color.WriteInColorSpace(stream, space);
  bevel.shadow_color.WriteInColorSpace(stream, space);
}

void WriteBody(SWriteStream& stream, const ColorFillFX& overlay, const ColorSpace& space) {
  WriteBlendModeKey(stream, overlay.mode);
  overlay.color.Write(stream);
  stream.WriteByte(overlay.opacity);
  stream.WriteBoolean(overlay.IsOn());
  overlay.color.WriteInColorSpace(stream, space);
}

void WritePartHeader(SWriteStream& stream, Key key, uint32_t size, uint32_t version) {
  stream.WriteOSType(kEditorSignature);
  stream.WriteOSType(uint32_t(key));
  stream.WriteCount(size);
  stream.WriteCount(version);
}

// Reading

[[noreturn]] void ThrowWrongFormat() {
  NanoTrellis::ThrowOperationFailedText("$$$/Err/CLayerFX/FileFormat=The file format is incorrect.");
}

// Unlike the writer, which clamps, this refuses a number that clamping would change.
Fixed ReadWithin(SReadStream& stream, Limits limits) {
  const Fixed number = stream.ReadLong();
  NanoTrellis::Require(number == Limited(number, limits));
  return number;
}

void ReadFading(SReadStream& stream, Fixed& size, EffectContour& contour) {
  size = ReadWithin(stream, kReadBlur);
  // An intensity of 0, which WriteFading always stores, leaves the contour that the effect already
  // has.
  if (const Fixed intensity = ReadWithin(stream, kIntensity); intensity > 0) contour = MakeIntensityContour(intensity);
}

void ReadBody(SReadStream& stream, uint32_t version, ShadowFX& shadow) {
  ReadFading(stream, shadow.size, shadow.contour);
  shadow.light.angle = ReadWithin(stream, kAngle);
  shadow.distance = ReadWithin(stream, kDistance);
  shadow.color.Read(stream);
  shadow.mode = ReadBlendModeKey(stream);
  shadow.SetEnabled(stream.ReadBoolean());
  shadow.light.use_global = stream.ReadBoolean();
  shadow.opacity = stream.ReadByte();
  // The result is dropped, since the colour read above is the one that counts.
  if (version >= kWithConvertedColors) Color::ReadConvertedForm(stream);
}

template <std::derived_from<GlowFX> Glow>
void ReadBody(SReadStream& stream, uint32_t version, Glow& glow) {
  ReadFading(stream, glow.size, glow.contour);
  Color color;
  color.Read(stream);
  glow.gradient = Gradient(color);
  glow.mode = ReadBlendModeKey(stream);
  glow.SetEnabled(stream.ReadBoolean());
  glow.opacity = stream.ReadByte();
  if constexpr (std::same_as<Glow, InnerGlowFX>) {
    // Older parts lack this byte. Reading it regardless would take the first byte of whatever
    // comes next, so from_edge keeps its default.
    if (version >= kWithGlowSource) glow.from_edge = stream.ReadBoolean();
  }
  if (version >= kWithConvertedColors) Color::ReadConvertedForm(stream);
  glow.range = 255;
}

void ReadBody(SReadStream& stream, uint32_t version, BevelFX& bevel) {
  bevel.light.angle = ReadWithin(stream, kAngle);
  const Fixed strength = ReadWithin(stream, kReadStrength);
  const Fixed blur = ReadWithin(stream, kReadBlur);
  bevel.mode = ReadBlendModeKey(stream);
  bevel.shadow_mode = ReadBlendModeKey(stream);
  bevel.highlight_color.Read(stream);
  bevel.shadow_color.Read(stream);
  bevel.style = BevelStyle(stream.ReadByte());
  // The style comes from a raw byte and may be no valid enumerator, so it is checked before
  // StraddlesEdge or anything else relies on it.
  NanoTrellis::Require(bevel.style >= BevelStyle::kOuter && bevel.style <= BevelStyle::kStrokeEmboss);
  bevel.opacity = stream.ReadByte();
  bevel.shadow_opacity = stream.ReadByte();
  bevel.SetEnabled(stream.ReadBoolean());
  bevel.light.use_global = stream.ReadBoolean();
  bevel.down = stream.ReadBoolean();
  if (version >= kWithConvertedColors) {
    Color::ReadConvertedForm(stream);
    Color::ReadConvertedForm(stream);
  }
  // A blur of 0 would mean a division by zero, so it stands for full depth. A tiny blur makes the
  // quotient huge, hence the product in 64 bits and the saturation.
  bevel.depth = blur == 0 ? kHundredPercent : Saturate<Fixed>(int64_t{FixedDivide(strength, blur)} * 100);
  bevel.size = StraddlesEdge(bevel.style) ? 2 * blur : blur;
  bevel.range = 255;
}

void ReadBody(SReadStream& stream, uint32_t /*version*/, ColorFillFX& overlay) {
  overlay.mode = ReadBlendModeKey(stream);
  overlay.color.Read(stream);
  overlay.opacity = stream.ReadByte();
  overlay.SetEnabled(stream.ReadBoolean());
  // Read whatever the version says, because the shorter total of 288 has no room for this part at
  // all.
  Color::ReadConvertedForm(stream);
}

// The record keeps a midpoint with the stop that begins its segment, a gradient with the one that ends it.
void MoveMidpointsAlong(Gradient& gradient) {
  Gradient::ColorStops stops = gradient.GetColorStops();
  double midpoint = 0.5;
  // Each stop takes the midpoint of the one before it, and the first gets 0.5. Midpoints of 0.3,
  // 0.6 and 0.5 become 0.5, 0.3 and 0.6; the last one has no segment and is dropped.
  for (Tamarind::GradientColorStop& stop : stops) std::swap(stop.midpoint, midpoint);
  gradient.SetColorStops(std::move(stops));
}

void ReadBody(SReadStream& stream, uint32_t /*version*/, GradientFillFX& overlay) {
  overlay.SetEnabled(stream.ReadBoolean());
  ReadLegacyRecord(stream, overlay.paint.gradient);
  MoveMidpointsAlong(overlay.paint.gradient);
  overlay.mode = ReadBlendModeKey(stream);
  overlay.opacity = stream.ReadByte();
  const auto style = GradientStyle(stream.ReadLong());
  // An unknown style, like an angle below that isn't finite, leaves the default in place instead
  // of failing the whole record.
  if (style >= GradientStyle::kLinear && style <= GradientStyle::kShapeBurst) overlay.paint.style = style;
  if (const double angle = stream.ReadDouble(); std::isfinite(angle)) overlay.paint.angle = angle;
  overlay.dither = stream.ReadBoolean();
  overlay.paint.reverse = stream.ReadBoolean();
}

void ReadBody(SReadStream& stream, uint32_t /*version*/, PatternFillFX& overlay) {
  constexpr int32_t kLinked = 2;
  overlay.SetEnabled(stream.ReadBoolean());
  // The pixels must be read even if they turn out to be empty, as the blend mode follows them. An
  // empty tile leaves the overlay's pattern alone.
  if (const Tamarind::ImageTileArray pixels = Tamarind::ReadPatternPixels(stream); !pixels.GetBounds().IsEmpty())
    overlay.paint.pattern.SetTile(pixels);
  overlay.mode = ReadBlendModeKey(stream);
  overlay.opacity = stream.ReadByte();
  overlay.paint.linked = stream.ReadLong() == kLinked;
  overlay.paint.phase.x = stream.ReadLong();
  overlay.paint.phase.y = stream.ReadLong();
}

// The type of the effect picks the ReadBody overload, so one template gives every entry of kParts
// a function with the same signature.
template <class Effect>
void ReadEffect(SReadStream& stream, CLayerFX& effects) {
  const uint32_t version = stream.ReadULong();
  ReadBody(stream, version, effects.Edit<Effect>());
}

void ReadCommonPart(SReadStream& stream, CLayerFX&) { stream.Skip(5); }  // a version, and a flag that nobody heeds

struct Part {
  Key key;
  void (*read)(SReadStream& stream, CLayerFX& effects);
  bool of_frames = false;  // only they have it, and it doesn't count for the total
};
// A part is read only if its key is listed here. A new one that isn't marked as of_frames also
// changes the total that ReadParts expects.
constexpr Part kParts[] = {
    {Key::kCommon, ReadCommonPart},
    {Key::kDropShadow, ReadEffect<DropShadowFX>},
    {Key::kInnerShadow, ReadEffect<InnerShadowFX>},
    {Key::kOuterGlow, ReadEffect<OuterGlowFX>},
    {Key::kInnerGlow, ReadEffect<InnerGlowFX>},
    {Key::kBevel, ReadEffect<BevelFX>},
    {Key::kColorFill, ReadEffect<ColorFillFX>},
    {Key::kGradientFill, ReadEffect<GradientFillFX>, true},
    {Key::kPatternFill, ReadEffect<PatternFillFX>, true},
};

CLayerFX ReadParts(SReadStream& stream, bool of_frame) {
  stream.ReadShort();  // the version
  const int16_t count = stream.ReadShort();
  if (count < 0) ThrowWrongFormat();

  CLayerFX effects;
  uint64_t total = kHeaderLength;
  for (int16_t i = 0; i < count; ++i) {
    const uint32_t signature = stream.ReadOSType();
    const Part* part = std::ranges::find(kParts, Key(stream.ReadOSType()), &Part::key);
    const uint32_t size = stream.ReadULong();
    // Taken before the body is read, and in 64 bits so that a large size can't wrap round.
    const uint64_t end = stream.GetPosition() + size;
    // Parts with another signature or key are passed over and not counted. So are the overlays of
    // frames when the record comes from a file's layer.
    if (signature == kEditorSignature && part != std::end(kParts) && (of_frame || !part->of_frames)) {
      part->read(stream, effects);
      // The stated size counts, not the bytes that were read, and a part that occurs twice counts
      // twice.
      if (!part->of_frames) total += kPartHeaderLength + size;
    }
    // Brings the stream to the next part even if the body has more fields than its reader takes,
    // as with the last 2 bytes of the common part.
    stream.SetPosition(end);
  }
  // This also refuses a record without parts, whose total is just 4.
  if (total != kTotal && total != kOlderTotal) ThrowWrongFormat();

  effects.ResolveGradientColors();
  // If no effect is on, the settings of those that are off are lost as well.
  return effects.HasActiveEffect() ? effects : CLayerFX::Empty();
}

}  // namespace

void WriteLegacyEffects(const CLayerFX& effects, SWriteStream& stream, const ColorSpace& space) {
  stream.WriteShort(0);  // the version
  stream.WriteShort(7);  // parts

  // The size covers the version, the flag and the short: 4 + 1 + 2.
  WritePartHeader(stream, Key::kCommon, 7, 0);
  stream.WriteBoolean(true);  // visible
  stream.WriteShort(0);

  // The size must match what WriteBody puts out plus 4 for the version, because readers skip by
  // it. For a shadow that is 4 + 16 for the numbers, 10 for the colour, 8 for the mode, 3 single
  // bytes and 10 for the converted colour, which makes 51.
  const auto write = [&](Key key, uint32_t size, const auto& effect) {
    WritePartHeader(stream, key, size, kWithConvertedColors);
    WriteBody(stream, effect, space);
  };
  write(Key::kDropShadow, 51, effects.Get<DropShadowFX>());
  write(Key::kInnerShadow, 51, effects.Get<InnerShadowFX>());
  write(Key::kOuterGlow, 42, effects.Get<OuterGlowFX>());
  write(Key::kInnerGlow, 43, effects.Get<InnerGlowFX>());
  write(Key::kBevel, 78, effects.Get<BevelFX>());
  write(Key::kColorFill, 34, effects.Get<ColorFillFX>());
  // Two zeros fill the 394 bytes up to the promised length of 396.
  stream.WriteZeros(LegacyEffectsLength() - kTotal);
}

CLayerFX ReadLegacyEffectsFromFile(SReadStream& stream) { return ReadParts(stream, false); }

CLayerFX ReadLegacyEffects(SReadStream& stream, EffectsPoint& phase) {
  CLayerFX effects = ReadParts(stream, true);
  // The empty set has no pattern overlay that is on, so it ends with a phase of 0 and is never
  // edited here.
  const bool follows_layer = effects.IsEffectOn(EffectIndex::kPatternFill) && effects.GetPatternFillLink();
  phase = follows_layer ? std::exchange(effects.Edit<PatternFillFX>().paint.phase, {}) : EffectsPoint{};
  return effects;
}

void WriteBlendModeKey(SWriteStream& stream, BlendMode mode) {
  const BlendModeKey key = BlendModeToKey(mode);
  stream.WriteLong(int32_t(key.signature));
  stream.WriteLong(int32_t(key.key));
}

// The braces matter: they guarantee that the signature is read before the key, which the arguments
// of an ordinary call would not.
BlendMode ReadBlendModeKey(SReadStream& stream) { return KeyToBlendMode({stream.ReadULong(), stream.ReadULong()}); }
