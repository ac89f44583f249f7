/*
 * Sends layer effects through the legacy record and back, and compares what returns with what the
 * record can hold. Most tests let Write make a record, overlay a few bytes with Patched at one of
 * the fixed offsets and pass the result to Read. Those offsets hold for a record as Write lays it
 * out, so they have to move with any change in the length or order of its parts. The older form of
 * the record is built by hand, since Write doesn't produce it.
 */
#include "imaging/persistence/legacy_effects_record.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "imaging/pixels/gradients/gradient_records.h"
#include "tests/imaging/record_bytes.h"
#include "tests/imaging/sample_effects.h"

using enum EffectIndex;
using namespace Tamarind;

namespace {

using Bytes = std::vector<uint8_t>;

// Where things lie in a written record.
constexpr size_t kCount = 2, kShadowBody = 39, kInnerGlowVersion = 215, kBevelBody = 274, kColorFillPart = 348;
// The seven parts that Write makes end here: the colour fill part starts at 348 and takes 46
// bytes. Further parts are patched in from this place, together with a higher count.
constexpr size_t kPadding = 394;

Bytes Write(const CLayerFX& effects) {
  return WrittenBy([&](SWriteStream& stream) { WriteLegacyEffects(effects, stream, *RGBColorSpace::Instance()); });
}

CLayerFX Read(const Bytes& bytes) {
  SReadStream stream(bytes, std::endian::big);
  return ReadLegacyEffectsFromFile(stream);
}

// Works on its own copy, so one written record can serve many patches. A patch that reaches past
// the end lengthens the record, and a gap before it would be filled with zeros.
Bytes Patched(Bytes bytes, size_t at, const RecordBytes& patch) {
  bytes.resize(std::max(bytes.size(), at + patch.bytes.size()));
  std::ranges::copy(patch.bytes, bytes.begin() + ptrdiff_t(at));
  return bytes;
}

TEST(LegacyEffects, ComeBackAsFarAsTheRecordKnowsThem) {
  CLayerFX effects = EffectsWith({kDropShadow, kInnerShadow, kOuterGlow, kInnerGlow, kBevel, kColorFill});
  effects.SetDropShadowColor(Color(1, 2, 3));
  effects.SetDropShadowAngle(-30);
  effects.SetInnerShadowDistance(7);
  effects.SetInnerShadowUseGlobalAngle(false);
  effects.SetOuterGlowColor(Color(4, 5, 6));
  effects.SetInnerGlowSource(false);
  effects.SetBevelStyle(BevelStyle::kEmboss);
  effects.SetBevelSize(10);
  effects.SetBevelDepth(150);
  effects.SetBevelDirection(true);
  effects.SetBevelShadowOpacity(9);
  effects.SetColorFillMode(BlendMode::kHue);

  // Copied before the next changes, so that `expected` and `effects` can differ in what the record
  // doesn't keep: the satin effect is lost and a shadow size of 100 comes back as 50.
  CLayerFX expected = effects;
  effects.SetEffectEnabled(kSatin, true);
  effects.SetDropShadowSize(100);
  expected.SetDropShadowSize(50);
  expected.SetOuterGlowRange(255);
  expected.SetInnerGlowRange(255);
  expected.SetBevelRange(255);

  const Bytes bytes = Write(effects);
  EXPECT_EQ(bytes.size(), LegacyEffectsLength());
  // Patching in what should be there already must change nothing, which checks these 28 bytes in
  // place. The bevel's depth is stored as a height beside half its size, both in 16.16 fixed
  // point: size 10 gives 5, and 150 percent of that is 7.5, or 15 << 15.
  EXPECT_EQ(
      Patched(bytes, kBevelBody - 16, RecordBytes().Text("7QIMbevl").Longs({78, 2, 120 << 16, 15 << 15, 5 << 16})),
      bytes);
  EXPECT_TRUE(Read(bytes) == expected);
}

// The record has no stroke, and a bevel that depends on one is dropped with it, so nothing is
// left.
TEST(LegacyEffects, KnowNoStrokeEmboss) {
  CLayerFX effects = EffectsWith({kBevel, kStroke});
  effects.SetBevelStyle(BevelStyle::kStrokeEmboss);
  EXPECT_TRUE(Read(Write(effects)).IsEqual(CLayerFX::Empty()));
}

TEST(LegacyEffects, ReadOddRecords) {
  CLayerFX effects = EffectsWith({kDropShadow, kInnerGlow, kBevel});
  effects.SetInnerGlowSource(false);
  const Bytes bytes = Write(effects);
  const auto read_with = [&](size_t at, const RecordBytes& patch) { return Read(Patched(bytes, at, patch)); };
  // The depth is worked out by dividing by this field. Zero gives a depth of 100 instead, and a
  // quotient too large for the type ends at INT32_MAX.
  EXPECT_EQ(read_with(kBevelBody + 8, RecordBytes().Longs({0})).GetBevelDepth(), 100);
  EXPECT_EQ(read_with(kBevelBody + 8, RecordBytes().Longs({1})).Get<BevelFX>().depth, INT32_MAX);
  // The record was written with the source set to false, but at version 0 it reads as true.
  EXPECT_TRUE(read_with(kInnerGlowVersion, RecordBytes().Longs({0})).GetInnerGlowSource());
  EXPECT_TRUE(read_with(kShadowBody + 4, RecordBytes().Longs({50 << 16})).GetDropShadowContour() ==
              MakeIntensityContour(50 << 16));

  // A part with an unknown key is passed over by its length, here 4 for the one long behind it.
  const Bytes with_eighth = Patched(bytes, kPadding, RecordBytes().Text("7QIMwhat").Longs({4, 0}));
  EXPECT_TRUE(Read(Patched(with_eighth, kCount, RecordBytes().Shorts({8}))) == Read(bytes));

  using NanoTrellis::OperationFailedException, NanoTrellis::AssertionFailedException;
  EXPECT_THROW(read_with(kCount, RecordBytes().Shorts({-1})), OperationFailedException);
  // Overwrites the first four bytes of the part, where "7QIM" belongs.
  EXPECT_THROW(read_with(kColorFillPart, RecordBytes().Text("else")), OperationFailedException);
  EXPECT_THROW(read_with(kShadowBody, RecordBytes().Longs({251 << 16})), AssertionFailedException);
  EXPECT_THROW(read_with(kBevelBody + 48, RecordBytes().Text("\6")), AssertionFailedException);
  // The record has to be complete: three bytes short, it can't be read.
  EXPECT_THROW(Read({bytes.begin(), bytes.end() - 3}), NanoTrellis::BaseException);
}

// Parts of version 0 are shorter, 58 bytes instead of 78 for the bevel. The count of 6 leaves out
// the colour fill, and the record stops right behind its last part.
TEST(LegacyEffects, ReadTheOlderRecord) {
  RecordBytes record;
  record.Shorts({0, 6}).Text("7QIMcmnS").Longs({7}).Zeros(7);
  record.Text("7QIMdsdw").Longs({41, 0, 3 << 16, 0, 0, 0}).Zeros(18).Text("\1\1\x80");
  record.Text("7QIMisdw").Longs({41}).Zeros(41).Text("7QIMoglw").Longs({32}).Zeros(32);
  record.Text("7QIMiglw")
      .Longs({33})
      .Zeros(33)
      .Text("7QIMbevl")
      .Longs({58, 0, 0, 1 << 16})
      .Zeros(40)
      .Text("\1")
      .Zeros(5);
  const CLayerFX effects = Read(record.bytes);
  EXPECT_EQ(effects.GetDropShadowSize(), 3);
  // The last byte of the shadow part, \x80, is taken as it is.
  EXPECT_EQ(effects.GetDropShadowOpacity(), 128);
  EXPECT_FALSE(effects.IsEffectPresent(kBevel));
}

TEST(LegacyEffects, OfFramesHoldTwoMoreOverlays) {
  Gradient gradient;
  gradient.SetColorStops({{0, 0.25, Color(1, 2, 3)}, {1, 0.75, Color(4, 5, 6)}});
  const Bytes overlays = WrittenBy([&](SWriteStream& stream) {
    // Writes one part. The length marker is opened behind the key and closed after the last byte,
    // so it can measure a paint whose size isn't known beforehand.
    const auto part = [&](const char* name, auto write_paint, const RecordBytes& rest) {
      stream.WriteCString(name);
      StWriteLengthMarker size(stream);
      stream.WriteBytes(RecordBytes().Longs({0}).Text("\1").bytes);
      write_paint();
      WriteBlendModeKey(stream, BlendMode::kHue);
      stream.WriteBytes(rest.bytes);
      size.Close();
    };
    // The longs 0x40240000 and 0 are the two halves of the double 10.0, which is the angle.
    part(
        "7QIMgrad", [&] { WriteLegacyRecord(stream, gradient); },
        RecordBytes().Text("\x09").Longs({2, 0x40240000, 0}).Shorts({1}));
    part(
        "7QIMpfil",
        [&] {
          stream.WriteBytes(RecordBytes().Longs({1, 0, 0, 0, 0}).bytes);
        },
        RecordBytes().Text("\x09").Longs({2, 3, -4}));
  });
  // Nine parts: the seven of an empty record and the two overlays.
  const Bytes bytes = Patched(Patched(Write({}), kPadding, {overlays}), kCount, RecordBytes().Shorts({9}));
  // ReadLegacyEffectsFromFile doesn't keep the overlays; ReadLegacyEffects below returns them from
  // the same bytes.
  EXPECT_FALSE(Read(bytes).HasAnyEffect());

  SReadStream stream(bytes, std::endian::big);
  EffectsPoint phase;
  const CLayerFX effects = ReadLegacyEffects(stream, phase);
  // Stop 1 went in with 0.75 and comes out with 0.25, the value that stop 0 had.
  EXPECT_EQ(effects.GetGradientFillGradient().GetColorStop(1), (GradientColorStop{1, 0.25, Color(4, 5, 6)}));
  EXPECT_EQ(effects.GetGradientFillType(), GradientStyle::kRadial);
  EXPECT_EQ(effects.GetGradientFillAngle(), 10);
  EXPECT_TRUE(effects.GetGradientFillReverse());
  EXPECT_EQ(effects.GetPatternFillMode(), BlendMode::kHue);
  // The pattern's phase is handed out through the parameter, and the effects keep a zero one.
  EXPECT_EQ(phase, (EffectsPoint{3, -4}));
  EXPECT_EQ(effects.GetPatternFillPhase(), EffectsPoint{});
}

}  // namespace
