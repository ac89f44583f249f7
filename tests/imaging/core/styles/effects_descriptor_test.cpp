#include "imaging/core/styles/effects_descriptor.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/values/descriptor.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/core/styles/descriptor_values.h"
#include "tests/imaging/record_bytes.h"
#include "tests/imaging/sample_effects.h"

using enum EffectIndex;
using namespace Tamarind;

namespace {

ValueDictionary ThroughStream(const ValueDictionary& descriptor) {
  const auto bytes = WrittenBy([&](SWriteStream& stream) { WriteActionDescriptor(stream, descriptor); });
  SReadStream stream(bytes, std::endian::big);
  return ReadActionDescriptor(stream);
}

template <class Effect>
Effect Read(const ValueDictionary& descriptor) {
  Effect effect;
  effect.ReadDescriptor(descriptor);
  return effect;
}

// No setting that a descriptor holds has its default.
CLayerFX MakeUnusualEffects(StrokePaint stroke_paint, const VDPattern& pattern) {
  CLayerFX effects = EffectsWith({kAll});
  effects.SetMasterSwitch(false);
  for (int32_t i = 0; i < kEffectCount; ++i) {
    effects.EditEffect(EffectIndex(i)).mode = BlendMode::kDarken;
    effects.EditEffect(EffectIndex(i)).opacity = uint8_t(10 + i);
  }
  const Color red(255, 0, 0), blue(0, 0, 255);
  Gradient gradient(red, blue);
  const EffectLight light{false, LongToFixed(-45) / 2};

  const auto spread = [](auto& effect) {
    effect.size = 70001;
    effect.choke = 70002;
    effect.noise = 3;
    effect.anti_alias = true;
    effect.contour.SetPreset(3);
  };
  for (ShadowFX* shadow : std::array<ShadowFX*, 2>{&effects.Edit<DropShadowFX>(), &effects.Edit<InnerShadowFX>()}) {
    spread(*shadow);
    shadow->color = blue;
    shadow->light = light;
    shadow->distance = 70003;
  }
  for (GlowFX* glow : std::array<GlowFX*, 2>{&effects.Edit<OuterGlowFX>(), &effects.Edit<InnerGlowFX>()}) {
    spread(*glow);
    glow->jitter = 4;
    glow->range = 5;
    glow->technique = EffectTechnique::kPrecise;
  }
  effects.SetDropShadowLayerConceals(false);
  effects.SetOuterGlowColor(blue);
  effects.SetInnerGlowGradient(gradient);
  effects.SetInnerGlowSource(false);

  const PatternPaint pattern_paint{pattern, 70004, {1.5, -2}, false};
  BevelFX& bevel = effects.Edit<BevelFX>();
  bevel.highlight_color = red;
  bevel.shadow_color = blue;
  bevel.shadow_mode = BlendMode::kHue;
  bevel.shadow_opacity = 6;
  bevel.style = BevelStyle::kStrokeEmboss;
  bevel.technique = EffectTechnique::kSlopeLimit;
  bevel.size = 70005, bevel.soften = 70006, bevel.depth = 70007, bevel.altitude = 70008, bevel.texture_depth = -70009;
  bevel.down = bevel.gloss_anti_alias = bevel.use_contour = bevel.anti_alias = true;
  bevel.use_texture = bevel.invert_texture = true;
  bevel.light = light;
  bevel.gloss_contour.SetPreset(4);
  bevel.contour.SetPreset(5);
  bevel.range = 7;
  bevel.texture = pattern_paint;

  SatinFX& satin = effects.Edit<SatinFX>();
  satin.color = red;
  satin.angle = 70010, satin.distance = 70011, satin.size = 70012;
  satin.invert = false, satin.anti_alias = true;
  satin.contour.SetPreset(4);

  GradientPaint& gradient_paint = effects.Edit<GradientFillFX>().paint;
  gradient_paint.gradient = gradient;
  gradient_paint.style = GradientStyle::kDiamond;
  gradient_paint.angle = 12.25;
  gradient_paint.reverse = true, gradient_paint.align = false;
  gradient_paint.scale = 70013;
  gradient_paint.offset = {10, -20};
  effects.Edit<PatternFillFX>().paint = pattern_paint;
  effects.SetColorFillColor(blue);

  StrokeFX& stroke = effects.Edit<StrokeFX>();
  stroke.state = EffectState::kOff;
  stroke.size = 70014;
  stroke.position = StrokePosition::kCenter;
  stroke.color = red;
  stroke.paint = stroke_paint;
  if (stroke_paint == StrokePaint::kGradient) stroke.gradient = gradient_paint;
  if (stroke_paint == StrokePaint::kPattern) stroke.pattern = pattern_paint;
  return effects;
}

TEST(EffectsDescriptor, KeepsEverySetting) {
  const VDPattern pattern = MakeFlatPattern(9);
  for (StrokePaint paint : {StrokePaint::kGradient, StrokePaint::kColor, StrokePaint::kPattern}) {
    const CLayerFX effects = MakeUnusualEffects(paint, pattern);
    CLayerFX read = MakeEffectsFromDescriptor(ThroughStream(MakeEffectsDescriptor(effects)));
    read.ReplacePatterns({pattern});
    EXPECT_EQ(MakeEffectsDescriptor(read), MakeEffectsDescriptor(effects));
    EXPECT_TRUE(read == effects) << int(paint);
  }
}

TEST(EffectsDescriptor, HoldsOnlyWhatIsInUse) {
  EXPECT_EQ(MakeEffectsDescriptor(CLayerFX()), (ValueDictionary{{"masterFXSwitch", true}}));

  CLayerFX effects = EffectsWith({kAll});
  effects.SetSatinMode(BlendMode(12022));  // which has no name
  const ValueDictionary descriptor = ThroughStream(MakeEffectsDescriptor(effects));
  const auto has = [&](Atom effect, Atom key) { return descriptor.Get(effect).GetDictionary().Contains(key); };
  const std::tuple<const char*, const char*, bool> keys[] = {
      {"_OrGl", "_Clr_", true},  {"_OrGl", "_Grad", false},       {"_ebbl", "_hglM", true},
      {"_ebbl", "_Md__", false}, {"_ebbl", "_MpgS", false},       {"_ebbl", "_Scl_", false},
      {"_FrFX", "_Clr_", true},  {"_FrFX", "_Grad", false},       {"_FrFX", "phase", false},
      {"_ChFX", "_Md__", false}, {"patternFill", "_Ptrn", false}, {"_IrSh", "layerConceals", false},
  };
  for (const auto& [effect, key, expected] : keys) EXPECT_EQ(has(effect, key), expected) << effect << key;
  EXPECT_TRUE(DescriptorHasClass(descriptor.Get("patternFill").GetDictionary(), "patternFill"));
}

TEST(EffectsDescriptor, KeepsEffectsThatAreAllOff) {
  CLayerFX effects = EffectsWith({kSatin});
  effects.SetEffectEnabled(kSatin, false);
  effects.SetMasterSwitch(false);
  EXPECT_TRUE(MakeEffectsFromDescriptor(MakeEffectsDescriptor(effects)) == effects);
  EXPECT_TRUE(MakeEffectsFromDescriptor({{"masterFXSwitch", false}}).IsEqual(CLayerFX::Empty()));
}

TEST(EffectsDescriptor, FillsInAbsentKeys) {
  const Value contour = WriteContourDescriptor(EffectContour(3));
  EXPECT_EQ(Read<OuterGlowFX>({}).range, 154);
  EXPECT_EQ(Read<InnerGlowFX>({{"_TrnS", contour}}).range, 128);
  EXPECT_EQ(Read<BevelFX>({{"useShape", true}}).range, 255);
  EXPECT_EQ(Read<ColorFillFX>({}).opacity, 128);
  EXPECT_EQ(Read<GradientFillFX>({}).opacity, 128);
  EXPECT_EQ(Read<PatternFillFX>({}).opacity, 128);
  EXPECT_TRUE(Read<StrokeFX>({}) == StrokeFX());
}

TEST(EffectsDescriptor, ReadsOlderKeys) {
  const ValueDictionary both{{"_TrnS", WriteContourDescriptor(EffectContour(3))}, {"_Intn", 50}};
  EXPECT_TRUE(Read<DropShadowFX>(both).contour == MakeIntensityContour(LongToFixed(50)));
  EXPECT_EQ(Read<InnerShadowFX>(both).contour.FindPreset(), 3);
  EXPECT_EQ(Read<OuterGlowFX>(both).contour.FindPreset(), 3);
  EXPECT_EQ(Read<DropShadowFX>({{"_Intn", -5}}).contour.FindPreset(), 1);

  EXPECT_EQ(Read<BevelFX>({{"_srgh", 10}, {"_blur", 4}}).depth, LongToFixed(250));
  EXPECT_EQ(Read<BevelFX>({{"_srgh", 10}, {"_blur", 0}}).depth, LongToFixed(1000));
  EXPECT_EQ(Read<BevelFX>({{"_srgh", 10}, {"_srgR", 50.0}}).depth, LongToFixed(50));

  const auto stroke = Read<StrokeFX>({{"_PntT", MakeEnumValue(kStrokePaintCodes, 2)}, {"_Algn", false}});
  EXPECT_FALSE(stroke.pattern.linked);
  EXPECT_TRUE(stroke.gradient.align);
}

TEST(EffectsDescriptor, BearsOddValues) {
  const Value unknown = BuildEnumValue("_BlnM", "strange");
  const auto glow = Read<InnerGlowFX>({{"_Md__", unknown}, {"_GlwT", unknown}, {"_glwS", unknown}});
  EXPECT_EQ(glow.mode, BlendMode::kScreen);
  EXPECT_EQ(glow.technique, EffectTechnique::kSofter);
  EXPECT_FALSE(glow.from_edge);
  EXPECT_EQ(Read<StrokeFX>({{"_PntT", unknown}}).paint, StrokePaint::kGradient);
  EXPECT_EQ(Read<GradientFillFX>({{"_Angl", std::nan("")}}).paint.angle, 0);

  const std::pair<Atom, Value> mistyped[] = {{"_blur", true}, {"_lagl", 120}, {"_Clr_", 1}, {"_enab", 1}};
  for (const auto& [key, value] : mistyped)
    EXPECT_THROW(Read<DropShadowFX>({{key, value}}), NanoTrellis::AssertionFailedException) << key.GetText();
  EXPECT_THROW(MakeEffectsFromDescriptor({{"_DrSh", 1}}), NanoTrellis::AssertionFailedException);
}

}  // namespace
