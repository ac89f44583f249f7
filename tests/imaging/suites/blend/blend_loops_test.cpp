/*
 * Checks the blend loops of three depths against each other and against results worked out by
 * hand. The wide comparisons fill sets of planes from a generator with a fixed seed, so two sets
 * start out equal; one loop or entry then works on each set, and the worst difference is measured
 * in 8-bit levels. Overloads of one helper fit the different loop signatures to the same plane
 * numbers, so a loop and an entry read the same operands. The later tests use a few samples each,
 * chosen for rounding, zero divisors, NaN, strides and steps. One test also installs shared add
 * and subtract parameters and has to clear them before it ends.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <random>
#include <vector>

#include "imaging/suites/blend/blend_entries.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/blend/color_loops.h"
#include "imaging/suites/blend/lab_gamut.h"
#include "imaging/suites/blend/matte_loops.h"

namespace {

using namespace BlendSuite;
using testing::Each;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;
using Words = std::vector<uint16_t>;

constexpr int kRows = 2, kColumns = 300;  // more than one run of the deep loops

// Planes of random levels, at either depth the same.
template <class Sample>
struct Planes {
  // Strides are in bytes, so a row of 300 samples is 300 bytes at 8 bits, 600 at 16 and 1200 in
  // float.
  static constexpr ptrdiff_t kRowBytes = kColumns * sizeof(Sample);

  // Every set seeds its generator with 1 and draws once per sample, so sets with the same limits
  // hold the same levels whatever their depth. Tests rely on this when they blend one set and
  // compare it with another. Both limits are included: a low of 128 draws from 128 to 255.
  explicit Planes(int low = 0, int high = 255) : samples(7 * kRows * kColumns) {
    std::mt19937 random(1);
    for (Sample& sample : samples) sample = SampleDepth<Sample>::From8(low + random() % (high - low + 1));
  }
  Sample* operator[](int plane) { return &samples[plane * kRows * kColumns]; }

  // The destination is always plane 1. A null source leaves the constant, level 90, to be blended,
  // and a null mask leaves only the opacity. Mask is a type of its own so that 16-bit planes can
  // be blended through a mask of bytes, with a stride to match.
  template <class Mask = Sample>
  BasicBlendParams<Sample, Mask> Record(const Sample* source, const Mask* mask, uint8_t opacity) {
    return {.rows = kRows,
            .columns = kColumns,
            .source = source,
            .source_row_bytes = kRowBytes,
            .constant = SampleDepth<Sample>::From8(90),
            .destination = (*this)[1],
            .destination_row_bytes = kRowBytes,
            .mask = mask,
            .mask_row_bytes = kColumns * sizeof(Mask),
            .opacity = opacity};
  }

  // The seven planes lie one after the other, without gaps between rows or planes.
  std::vector<Sample> samples;
};

// In 8-bit levels.
template <class Sample>
double Distance(const Planes<uint8_t>& a, const Planes<Sample>& b) {
  // All seven planes are compared, not just the destination, so a loop that writes to its source
  // or mask also shows up. Samples of b are first brought to the 8-bit scale: where full is 32768,
  // a difference of 257 counts as 2 levels.
  double worst = 0;
  for (size_t i = 0; i < a.samples.size(); ++i) {
    worst = std::max(worst, std::abs(a.samples[i] - b.samples[i] * 255.0 / SampleDepth<Sample>::kFull));
  }
  return worst;
}

// Each form of arguments on the source in plane 0, the destination in 1 and the mask in 2.
template <class First, class Sample>
void Apply(void (*loop)(First*, Sample*, int32_t, int32_t, ptrdiff_t, ptrdiff_t), Planes<Sample>& p) {
  loop(p[0], p[1], kRows, kColumns, p.kRowBytes, p.kRowBytes);
}
template <class Sample>
void Apply(JoinLoop<Sample, uint8_t>* loop, Planes<Sample>& p) {
  // The weight of 100 has to match the opacity that the tests give to the corresponding entry.
  loop(p[0], p[1], kRows, kColumns, p.kRowBytes, p.kRowBytes, 100);
}
template <class Second, class Third, class Sample>
void Apply(void (*loop)(const Sample*, Second*, Third*, int32_t, int32_t, ptrdiff_t, ptrdiff_t, ptrdiff_t),
           Planes<Sample>& p) {
  // Second and Third are deduced separately, so this overload accepts loops that write their
  // second operand as well as loops that write their third.
  loop(p[0], p[1], p[2], kRows, kColumns, p.kRowBytes, p.kRowBytes, p.kRowBytes);
}
template <class Sample>
void Apply(ConstMaskedLoop<Sample>* loop, Planes<Sample>& p) {
  // Level 90 is also the constant in Record, which is what makes the two comparable.
  loop(SampleDepth<Sample>::From8(90), p[1], p[2], kRows, kColumns, p.kRowBytes, p.kRowBytes);
}
template <class Sample>
void Apply(AdjustLoop<Sample>* loop, Planes<Sample>& p) {
  // These loops have no source: they change plane 1 as far as the mask in plane 2 says.
  loop(p[1], p[2], kRows, kColumns, p.kRowBytes, p.kRowBytes);
}
template <class Sample, size_t kPlanes>
void Apply(void (*loop)(const std::array<const Sample*, kPlanes>&, const std::array<Sample*, kPlanes>&, const Sample*,
                        int32_t, int32_t, ptrdiff_t, ptrdiff_t, ptrdiff_t),
           Planes<Sample>& p) {
  std::array<const Sample*, kPlanes> source;
  std::array<Sample*, kPlanes> destination;
  // With three planes the sources are 0 to 2, the destinations 3 to 5 and the mask 6, which uses
  // up the set. A fourth plane would make the last destination coincide with the mask.
  for (size_t c = 0; c < kPlanes; ++c) source[c] = p[c], destination[c] = p[3 + c];
  loop(source, destination, p[6], kRows, kColumns, p.kRowBytes, p.kRowBytes, p.kRowBytes);
}

// Runs the loop on one set and the entry on an equal one, and returns how far they end up apart.
// The flags decide whether the entry gets planes 0 and 2 or null pointers, and must suit what the
// loop itself reads: a loop for a constant needs source to be false.
template <class Loop>
double DistanceFromEntry(Loop& loop, BlendEntry<BlendParams>& entry, bool source, bool mask, uint8_t opacity) {
  Planes<uint8_t> by_loop, by_entry;
  Apply(&loop, by_loop);
  entry(by_entry.Record<uint8_t>(source ? by_entry[0] : nullptr, mask ? by_entry[2] : nullptr, opacity));
  return Distance(by_loop, by_entry);
}

TEST(BlendLoops, PlaneFormsEqualTheirEntries) {
  // Each row ties an entry to the loops that must give the same samples. The last two members stay
  // null for modes listed without such a loop, and the comparison is then skipped.
  const struct {
    BlendEntry<BlendParams>& entry;
    MaskedLoop<uint8_t>& masked;
    ConstMaskedLoop<uint8_t>& constant;
    JoinLoop<uint8_t>* plain = nullptr;
    JoinLoop<uint8_t, uint8_t>* faded = nullptr;
  } modes[] = {
      {BlendNormal8, MixMasked8, MixConstMasked8},
      {BlendDissolve8, CopyThroughMask8, FillThroughMask8},
      {BlendDarken8, DarkenMasked8, DarkenConstMasked8, Min8},
      {BlendLighten8, LightenMasked8, LightenConstMasked8, Max8},
      {BlendMultiply8, MultiplyMasked8, MultiplyConstMasked8, Multiply8, MultiplyOpacity8},
      {BlendScreen8, ScreenMasked8, ScreenConstMasked8, Screen8, ScreenOpacity8},
      {BlendOverlay8, OverlayMasked8, OverlayConstMasked8, Overlay8, OverlayOpacity8},
      {BlendHardLight8, HardLightMasked8, HardLightConstMasked8, HardLight8, HardLightOpacity8},
      {BlendSoftLight8, SoftLightMasked8, SoftLightConstMasked8, SoftLightPlain8, SoftLightOpacity8},
  };
  for (const auto& mode : modes) {
    SCOPED_TRACE(&mode - modes);
    // The masked loops take no opacity, so the entry must run at 255 for an exact match. Only the
    // faded form is compared at 100, the weight that Apply passes.
    EXPECT_EQ(DistanceFromEntry(mode.masked, mode.entry, true, true, 255), 0);
    EXPECT_EQ(DistanceFromEntry(mode.constant, mode.entry, false, true, 255), 0);
    EXPECT_EQ(mode.plain ? DistanceFromEntry(*mode.plain, mode.entry, true, false, 255) : 0, 0);
    EXPECT_EQ(mode.faded ? DistanceFromEntry(*mode.faded, mode.entry, true, false, 100) : 0, 0);
  }
  // The weight of this loop is the share of the destination: 100 of 255 stay, so the entry needs
  // the opacity 255 - 100 = 155.
  EXPECT_EQ(DistanceFromEntry(MixByWeight8, BlendNormal8, true, false, 155), 0);
  EXPECT_EQ(DistanceFromEntry(BrightenByFactor8, DodgeHighlights8, false, true, 255), 0);
  EXPECT_EQ(DistanceFromEntry(DarkenByCurve8, BurnMidtones8, false, true, 255), 0);
}

TEST(BlendLoops, DeepModesAgreeWithTheirTwins) {
  const struct {
    BlendEntry<BlendParams>& twin;
    // Takes 16-bit planes with a mask of bytes, while by_word takes a mask of 16-bit samples. It
    // is null for modes compared only in the second form.
    BlendEntry<BlendParams16>* by_byte;
    BlendEntry<BlendParams16M>& by_word;
    double tolerance;  // the 8-bit formulas round at each step, and quotients magnify that
    BlendEntry<BlendParamsF>* floating = nullptr;
  } modes[] = {
      {BlendNormal8, BlendNormal16, BlendNormal16M, 1, BlendNormalF},
      {BlendLighten8, BlendLighten16, BlendLighten16M, 1, BlendLightenF},
      {BlendDarken8, BlendDarken16, BlendDarken16M, 1, BlendDarkenF},
      {BlendMultiply8, BlendMultiply16, BlendMultiply16M, 1.2, BlendMultiplyF},
      {BlendScreen8, BlendScreen16, BlendScreen16M, 1.2},
      {BlendOverlay8, BlendOverlay16, BlendOverlay16M, 1.2},
      {BlendHardLight8, BlendHardLight16, BlendHardLight16M, 1.5},
      {BlendSoftLight8, BlendSoftLight16, BlendSoftLight16M, 1.5},
      {BlendExclusion8, BlendExclusion16, BlendExclusion16M, 1.5},
      {BlendLinearDodge8, BlendLinearDodge16, BlendLinearDodge16M, 1},
      {BlendLinearBurn8, BlendLinearBurn16, BlendLinearBurn16M, 1},
      {BlendLinearLight8, BlendLinearLight16, BlendLinearLight16M, 2},
      {BlendAddCentred8, BlendAddCentred16, BlendAddCentred16M, 1.2},
      {BlendPinLight8, BlendPinLight16, BlendPinLight16M, 1.5},
      {BlendColorDodge8, BlendColorDodge16, BlendColorDodge16M, 3},
      {BlendColorBurn8, BlendColorBurn16, BlendColorBurn16M, 3},
      {BlendVividLight8, BlendVividLight16, BlendVividLight16M, 3},
      {BlendHardMix8, BlendHardMix16, BlendHardMix16M, 3},
      {BlendDissolve8, ThresholdCopy16, ThresholdCopy16M, 0.01},
      {BlendSaturate8, nullptr, BlendSaturate16M, 1.5},
      {BlendDesaturate8, nullptr, BlendDesaturate16M, 1.2},
      {DodgeHighlights8, nullptr, DodgeHighlights16M, 1.5},
      {DodgeMidtones8, nullptr, DodgeMidtones16M, 1},
      {DodgeShadows8, nullptr, DodgeShadows16M, 1.2},
      {BurnHighlights8, nullptr, BurnHighlights16M, 1.2},
      {BurnMidtones8, nullptr, BurnMidtones16M, 1},
      {BurnShadows8, nullptr, BurnShadows16M, 1.5},
  };
  for (const auto& mode : modes) {
    // The second pass blends the constant instead of the source plane.
    for (const bool source : {true, false}) {
      SCOPED_TRACE(testing::Message() << &mode - modes << " " << source);
      Planes<uint8_t> twin;
      Planes<uint16_t> by_byte, by_word;
      Planes<float> floating;
      // Opacity 170 together with a random mask makes nearly all pixels partly covered, so the
      // rounding of the mixing step is tested along with the mode itself.
      mode.twin(twin.Record(source ? twin[0] : nullptr, twin[2], 170));
      mode.by_word(by_word.Record(source ? by_word[0] : nullptr, by_word[2], 170));
      EXPECT_LE(Distance(twin, by_word), mode.tolerance);
      // This also skips the float comparison, so a row with a float entry needs a by_byte entry
      // too.
      if (mode.by_byte == nullptr) continue;
      // The mask comes from the 8-bit set. That set has been blended by now, but only its plane 1
      // was the destination, so plane 2 still holds the original levels.
      mode.by_byte(by_byte.Record(source ? by_byte[0] : nullptr, twin[2], 170));
      EXPECT_LE(Distance(twin, by_byte), mode.tolerance);
      if (mode.floating == nullptr) continue;
      mode.floating(floating.Record(source ? floating[0] : nullptr, floating[2], 170));
      EXPECT_LE(Distance(twin, floating), mode.tolerance);
    }
    Planes<uint16_t> beyond;  // harmless, as the sanitisers show
    // Counts up from 62000 and wraps to 0 after 65535. The wrap falls at sample 3536, behind
    // planes 0 to 2, so source, destination and mask all lie above the full value of 32768. No
    // result is expected; the call just has to stay within its memory and arithmetic.
    std::iota(beyond.samples.begin(), beyond.samples.end(), uint16_t{62'000});
    mode.by_word(beyond.Record(beyond[0], beyond[2], 255));
  }
}

// Quotients are compared where they are well conditioned: away from 0.
template <class Loop8, class Loop16>
double TwinDistance(Loop8& loop8, Loop16& loop16, int low = 0) {
  Planes<uint8_t> bytes(low);
  Planes<uint16_t> words(low);
  Apply(&loop8, bytes);
  Apply(&loop16, words);
  return Distance(bytes, words);
}

TEST(BlendLoops, DeepPlaneLoopsAgreeWithTheirTwins) {
  EXPECT_LE(TwinDistance(Max8, Max16), 1.5);
  EXPECT_LE(TwinDistance(Screen8, Screen16), 1.5);
  EXPECT_LE(TwinDistance(SteepSum8, SteepSum16), 1.5);
  EXPECT_LE(TwinDistance(MultiplyOpacity8, MultiplyOpacity16), 1.5);
  EXPECT_LE(TwinDistance(ScreenMasked8, ScreenMasked16), 1.5);
  EXPECT_LE(TwinDistance(MixConstMasked8, MixConstMasked16), 1.5);
  EXPECT_LE(TwinDistance(DesaturatePlane8, DesaturatePlane16), 1.5);
  EXPECT_LE(TwinDistance(SoftIntersect8, SoftIntersect16), 1.5);
  EXPECT_LE(TwinDistance(ScaleTowardFull8, ScaleTowardFull16), 1.5);
  EXPECT_LE(TwinDistance(ScaleTowardCentre8, ScaleTowardCentre16), 1.5);
  EXPECT_LE(TwinDistance(DivideComplement8, DivideInverted16, 128), 1.5);
  EXPECT_LE(TwinDistance(DivideSigned8, DivideCentred16, 128), 1.5);
  EXPECT_LE(TwinDistance(AlphaUnion8, AlphaUnion16, 128), 1.5);
  EXPECT_LE(TwinDistance(AlphaUnionUnder8, AlphaUnionUnder16, 128), 1.5);
  EXPECT_LE(TwinDistance(MixWithShare8, MixWithShare16, 128), 1.5);
  // Clipping magnifies the rounding of the 8-bit luminance.
  EXPECT_LE(TwinDistance(HueMasked8, HueMasked16), 5);
  EXPECT_LE(TwinDistance(SaturationMasked8, SaturationMasked16), 5);
  EXPECT_LE(TwinDistance(ColorMasked8, ColorMasked16), 5);
  EXPECT_LE(TwinDistance(LuminosityMasked8, LuminosityMasked16), 5);
}

// Blends a single pixel without a mask and returns the new destination. Sample and Mask follow
// from the entry, so the same call serves all depths.
template <class Sample, class Mask>
Sample BlendOne(BlendEntry<BasicBlendParams<Sample, Mask>>& entry, double destination, double source, uint8_t opacity) {
  auto d = static_cast<Sample>(destination), s = static_cast<Sample>(source);
  entry({.rows = 1, .columns = 1, .source = &s, .destination = &d, .opacity = opacity});
  return d;
}

TEST(BlendLoops, DeepModesKeepTheirEdges) {
  // A source of 1 at opacity 128 is worth 128 / 255 = 0.502. Normal rounds that up to 1, while
  // exclusion has to give 0.
  EXPECT_EQ(BlendOne(BlendNormal16, 0, 1, 128), 1);
  EXPECT_EQ(BlendOne(BlendExclusion16, 0, 1, 128), 0);
  // The difference is 1000, and 100 + (1000 - 100) * 128 / 255 = 551.8, which rounds to 552.
  EXPECT_EQ(BlendOne(BlendDifference16M, 100, 1100, 128), 552);
  // In this case and the next the quotient would be 0 / 0. The source decides: black gives 0 and
  // full gives 32768, whatever the destination holds.
  EXPECT_EQ(BlendOne(BlendVividLight16, 32768, 0, 255), 0);
  EXPECT_EQ(BlendOne(BlendVividLight16M, 0, 32768, 255), 32768);
  // 32639 is the 8-bit level 254 at this depth. With a black source it still falls to 0, and only
  // a full destination stays full.
  EXPECT_EQ(BlendOne(BlendHardMix16M, 32639, 0, 255), 0);
  EXPECT_EQ(BlendOne(BlendHardMix16M, 32768, 0, 255), 32768);
  EXPECT_EQ(BlendOne(BlendLinearBurnOffset8, 100, 200, 255), 145);
  // A NaN in the source must not replace the destination. The float sums that follow are not cut
  // off at 1 either: 0.75 + 0.5 stays 1.25.
  EXPECT_EQ(BlendOne(BlendLightenF, 0.5, NAN, 255), 0.5f);
  EXPECT_EQ(BlendOne(BlendLinearDodgeF, 0.75, 0.5, 255), 1.25f);
  EXPECT_EQ(BlendOne(BlendDifferenceF, 0.25, 1, 255), 0.75f);
  // At full opacity the source has to come through exactly. Computed as d + (s - d), the 0.1 would
  // be lost beside 1e20 and the result would be 0.
  EXPECT_EQ(BlendOne(BlendNormalF, 1e20, 0.1, 255), 0.1f);

  // This must run before any parameters are set: without them the entry leaves the destination
  // alone.
  EXPECT_EQ(BlendOne(BlendAddSubtract16, 5, 7, 255), 5);
  AddSubtractParams operation{.scale = 2000, .offset = 2};
  // The setter keeps the pointer rather than a copy, since the changes made to operation below
  // take effect without another call.
  SetAddSubtractParams(&operation);
  // The scale is in thousandths and the offset in 8-bit levels: (5 + 7) / 2 = 6, plus 2 * 32768 /
  // 255 = 257.
  EXPECT_EQ(BlendOne(BlendAddSubtract16, 5, 7, 255), 6 + 257);
  operation = {.operation = AddSubtractParams::kSubtract};
  // 5 - 7 is negative and is cut off at 0.
  EXPECT_EQ(BlendOne(BlendAddSubtract16M, 5, 7, 255), 0);
  // A scale of 0 cannot be divided by, so the destination has to stay as it is.
  operation.scale = 0;
  EXPECT_EQ(BlendOne(BlendAddSubtract16M, 5, 7, 255), 5);
  // The parameters are shared by all later calls, and operation is about to go out of scope, so
  // the pointer must be cleared here.
  SetAddSubtractParams(nullptr);
}

TEST(BlendLoops, DeepModesTakeAnySteps) {
  // Steps are in bytes. The source is read backwards from its last sample, and the other planes
  // skip every second one. The first mask value is half of 32768, so 100 becomes 100 + 2000 / 2 =
  // 1100; the second is full, so 200 becomes 1200. The ones in between must survive.
  Words pixels{100, 1, 200, 1}, source{1000, 2000}, mask{16384, 9, 32768};
  BlendLinearDodge16M({.rows = 1,
                       .columns = 2,
                       .source = &source[1],
                       .source_step = -2,
                       .destination = pixels.data(),
                       .destination_step = 4,
                       .mask = mask.data(),
                       .mask_step = 4});
  EXPECT_THAT(pixels, ElementsAre(1100, 1, 1200, 1));
  BlendNormal16M({.rows = 1, .columns = 2, .constant = 7, .destination = &pixels[1], .destination_step = 4});
  EXPECT_THAT(pixels, ElementsAre(1100, 7, 1200, 7));
}

TEST(BlendLoops, BlendByTablesAndInLinearLight) {
  // The curve is a plain square, and its inverse has 4097 entries so that index 4096 stands for
  // full light.
  Words to_linear(256), from_linear(4097);
  for (int i = 0; i < 256; ++i) to_linear[i] = std::lround(std::pow(i / 255.0, 2) * 32768);
  for (int i = 0; i < 4097; ++i) from_linear[i] = std::lround(std::sqrt(i / 4096.0) * 32768);
  uint8_t sample = 0;
  BlendParams params{.rows = 1, .columns = 1, .constant = 255, .destination = &sample, .opacity = 64};
  // While the tables are null, these two calls together blend just once, and without any curve:
  // 255 * 64 / 255 = 64.
  BlendByTable8(params);
  BlendNormalGamma8(params);
  EXPECT_EQ(sample, 64);
  params.to_linear = to_linear.data();
  params.from_linear = from_linear.data();
  // Level 64 is 0.063 in linear light. Mixing in full light at 64 / 255 gives 0.063 + 0.937 *
  // 0.251 = 0.298, whose root is 0.546, or level 139.
  BlendNormalGamma8(params);
  EXPECT_EQ(sample, 139);
  Bytes results(256 * 256);
  // The table is indexed by source * 256 + destination. Here 255 over 139 gives 239, and the
  // opacity then takes 139 + 100 * 64 / 255 = 164.
  results[255 * 256 + 139] = 239;
  params.result_table = results.data();
  BlendByTable8(params);
  EXPECT_EQ(sample, 164);

  uint16_t deep = 0;
  BlendNormalGamma16M({.rows = 1,
                       .columns = 1,
                       .constant = 32768,
                       .destination = &deep,
                       .opacity = 64,
                       .to_linear = to_linear.data(),
                       .from_linear = from_linear.data()});
  EXPECT_NEAR(deep, std::sqrt(64 / 255.0) * 32768, 1);
  // A mask of 64 at the default opacity has to do the same as an opacity of 64 without a mask.
  const uint8_t mask = 64;
  deep = 0;
  BlendNormalGamma16({.rows = 1,
                      .columns = 1,
                      .constant = 32768,
                      .destination = &deep,
                      .mask = &mask,
                      .to_linear = to_linear.data(),
                      .from_linear = from_linear.data()});
  EXPECT_NEAR(deep, std::sqrt(64 / 255.0) * 32768, 1);
}

TEST(BlendLoops, DivideScaleAndPosterize) {
  Bytes plane{127, 9, 128, 9, 129};
  // A step of 0 lets one byte serve the whole row as divisor or mask.
  const uint8_t none = 0, most = 254;
  // Division by 0 goes to the end of the scale on the sample's own side of 128: 127 becomes 0, 129
  // becomes 255, and 128 itself stays.
  DivideCentred8(&none, plane.data(), 1, 3, 0, 0, 0, 2);
  // The flag inverts the mask, so 254 acts as 1 and 9 * 1 / 255 comes to 0.
  MultiplyByMask8(&most, &plane[1], 1, 1, 0, 0, 0, 0, true);
  EXPECT_THAT(plane, ElementsAre(0, 0, 128, 9, 255));

  Words levels{8191, 8192, 20000, 32767, 32768};
  // One level and a scale of 0 leave the samples alone, otherwise the four levels below would come
  // out differently. With four, 8191 is still in the lowest quarter and 8192 in the second, which
  // becomes 32768 / 3 = 10922. Full would fall into a fifth quarter and is held in the last.
  Posterize16(levels.data(), levels.data(), 1, 5, 0, 0, 1);
  SubtractScaled16(levels.data(), levels.data(), 1, 5, 0, 0, 0);
  Posterize16(levels.data(), levels.data(), 1, 5, 0, 0, 4);
  EXPECT_THAT(levels, ElementsAre(0, 10922, 21845, 32768, 32768));
  // The row stride of 3 counts samples here, not bytes: the two rows are levels[1] and levels[4],
  // each multiplied by 254 / 255.
  ScaleByMask16(&most, &levels[1], 2, 1, 0, 3, 0, 1);
  EXPECT_THAT(levels, ElementsAre(0, 10879, 21845, 32768, 32639));

  std::array<float, 3> values{0.2f, 0.5f, NAN};
  // A sample equal to the threshold counts as above it, and so does NaN, for which a comparison
  // with "less than" is false.
  ThresholdF(values.data(), values.data(), 1, 3, 0, 0, 0.5f, false);
  EXPECT_THAT(values, ElementsAre(0, 1, 1));
  MultiplyInvertedF(&values[0], &values[1], &values[2], 1, 1, 0, 0, 0, true, false, true);
  EXPECT_EQ(values[2], 0);
}

TEST(BlendLoops, WeighByTheLimitsOfARange) {
  // Limit 128 is 16448.2 at this depth, so the two middle values lie just on either side of it.
  const Words values{0, 16448, 16449, 32768};
  // Crossed limits, as in the third case, keep both ends and drop the middle. The last case has
  // its first pair in descending order and ramps over the whole scale, so each weight equals the
  // value.
  const std::pair<BlendRangeLimits, Words> cases[] = {
      {{}, {32768, 32768, 32768, 32768}},
      {{{0, 0}, {128, 128}}, {32768, 32768, 0, 0}},
      {{{200, 200}, {50, 50}}, {32768, 0, 0, 32768}},
      {{{255, 0}, {255, 255}}, {0, 16448, 16449, 32768}},
  };
  for (const auto& [limits, expected] : cases) {
    // Coverage starts out full, so what is left of it is the weight itself.
    Words coverage(4, 32768);
    BlendRangeWeightGray16({values.data(), values.data(), values.data()}, coverage.data(), 1, 4, 0, 0, limits);
    EXPECT_EQ(coverage, expected);
  }
}

TEST(BlendLoops, KeepLabInsideItsGamut) {
  using Ab = std::array<int16_t, 2>;
  // Both offsets from the centre 128 shrink by the same factor, which keeps the hue. For {-40,
  // 300} they are -168 and 172; multiplied by 127 / 172 they become -124 and 127, hence {4, 255}.
  // An offset of -128 is still inside.
  for (auto [color, expected] :
       {std::pair<Ab, Ab>{{300, 128}, {255, 128}}, {{-40, 300}, {4, 255}}, {{0, 255}, {0, 255}}}) {
    ClipLabGamut8(color[0], color[1]);
    EXPECT_EQ(color, expected);
  }
  Words deep{30000, 16000};
  // The offsets from 16384 are 13616 and -384. Their growth stops where the first reaches 16383, a
  // factor of 1.2, and the second then becomes -462.
  SaturateLabPlanes16({&deep[0], &deep[1]}, nullptr, 1, 1, 0, 0);
  EXPECT_THAT(deep, ElementsAre(32767, 15922));

  Bytes color{138, 123};
  // As offsets from 128, the colour (10, -5) turns towards (-30, 20) at about its old strength and
  // becomes (-10, 6). The next call shrinks it to the strength of (0, 3), which gives (-2, 2).
  LabHueConstMasked8({98, 148}, {&color[0], &color[1]}, nullptr, 1, 1, 0, 0);
  EXPECT_THAT(color, ElementsAre(118, 134));
  LabSaturationConstMasked8({128, 131}, {&color[0], &color[1]}, nullptr, 1, 1, 0, 0);
  EXPECT_THAT(color, ElementsAre(126, 130));
  // A neutral constant has no hue, so the colour turns grey. Even a strong saturation cannot
  // colour it afterwards, as there is no direction left to stretch.
  LabHueConstMasked8({128, 128}, {&color[0], &color[1]}, nullptr, 1, 1, 0, 0);
  LabSaturationConstMasked8({0, 0}, {&color[0], &color[1]}, nullptr, 1, 1, 0, 0);
  EXPECT_THAT(color, Each(128));
}

TEST(BlendLoops, MattePixelsAndJoinBits) {
  // Alpha comes first in each pixel. At 51, a fifth, 5 becomes 1 + 204 = 205 over white and the
  // alpha itself ends at 0. An opaque pixel is not changed.
  Bytes packed{255, 1, 2, 3, 0, 1, 2, 3, 51, 0, 255, 5};
  MatteWhitePacked8(packed.data(), 3);
  EXPECT_THAT(packed, ElementsAre(255, 1, 2, 3, 0, 255, 255, 255, 0, 204, 255, 205));
  Words lab{16384, 0, 0, 32768};
  // White has neutral a and b of 16384, so at half coverage b goes from 32768 to 24576. The
  // scaling afterwards halves only the lightness, from 16384 to 8192, and passes over the alpha.
  MatteLabPacked16(lab.data(), 1);
  ScaleChannels16(lab.data(), 1, 1, 0, {16384, 32768, 32768});
  EXPECT_THAT(lab, ElementsAre(0, 8192, 8192, 24576));
  Bytes gray(6);
  MatteGreyInterleaved8(packed.data(), gray.data(), Bytes{255, 0}.data(), 3, 2);
  EXPECT_THAT(gray, ElementsAre(255, 1, 2, 128, 128, 128));

  std::array<float, 3> color{1, 2, 3};
  const float rotate[] = {0, 1, 0, 0, 0, 1, 2, 0, 0};
  // Input and output are the same samples, so all three must be read before one is written. The
  // last result is 2 * 1 = 2; with the new first sample it would be 4.
  Matrix3F({&color[0], &color[1], &color[2]}, {&color[0], &color[1], &color[2]}, 1, 1, 0, 0, rotate);
  EXPECT_THAT(color, ElementsAre(2, 3, 2));

  // Bits count from the highest. Reading starts at bit 1 of the source, 1011, and writing at bit 4
  // of the destination, 0100. Mask values from 128 up let a bit through, so the third keeps its
  // old value: copying gives 1, 0, 0, 1.
  const uint8_t source = 0b0101'1000, mask[] = {128, 255, 127, 200};
  for (const auto& [loop, expected] :
       {std::pair{&CopyBitsThroughMask, 0b1001}, {&OrBitsThroughMask, 0b1101}, {&AndBitsThroughMask, 0b0000}}) {
    uint8_t bits = 0b0100;
    loop(&source, &bits, mask, 1, 4, 1, 4, 0, 0, 0);
    EXPECT_EQ(bits, expected);
  }
}

// Where the 8-bit twins are too coarse to be a measure, real numbers are.
TEST(BlendLoops, DeepQuotientModesFollowTheirFormulas) {
  // The coverage k weakens the source inside the quotient instead of mixing the result afterwards.
  // Both lambdas are static, so the ones in the table can call them without a capture and still
  // convert to function pointers.
  static constexpr auto dodge = [](double d, double s, double k) { return d / (1 - s * k); };
  static constexpr auto burn = [](double d, double s, double k) { return 1 - dodge(1 - d, 1 - s, k); };
  const std::pair<BlendEntry<BlendParams16M>*, double (*)(double, double, double)> modes[] = {
      {BlendColorDodge16M, dodge},
      {BlendColorBurn16M, burn},
      {BlendVividLight16M,
       [](double d, double s, double k) { return s < 0.5 ? burn(d, 2 * s, k) : dodge(d, 2 * s - 1, k); }},
      {BlendHardMix16M, [](double d, double s, double k) { return dodge(d - (1 - s) * k * 254 / 255, 254. / 255, k); }},
  };
  for (const auto& [entry, formula] : modes) {
    Planes<uint16_t> before, after;
    entry(after.Record(after[0], after[2], 170));
    for (int i = 0; i < kRows * kColumns; ++i) {
      // With opacity 170 the coverage is at most 2/3, so the divisor in these formulas never gets
      // near 0.
      const double exact = formula(before[1][i] / 32768., before[0][i] / 32768., before[2][i] / 32768. * 170 / 255);
      ASSERT_NEAR(after[1][i], std::clamp(exact, 0., 1.) * 32768, 5);  // a 25th of an 8-bit level
    }
  }
}

TEST(BlendLoops, DeepColorModesKeepTheRightLuminance) {
  // The number is the first plane of the colour whose luminance must remain: the destination's for
  // hue and colour, the source's for luminosity.
  for (const auto& [loop, kept] : {std::pair{&Hue16, 3}, {&Color16, 3}, {&Luminosity16, 0}}) {
    Planes<uint16_t> before, after;
    loop({after[0], after[1], after[2]}, {after[3], after[4], after[5]}, kRows, kColumns, after.kRowBytes,
         after.kRowBytes);
    for (int i = 0; i < kRows * kColumns; ++i) {
      ASSERT_NEAR(Luminance(after[3][i], after[4][i], after[5][i]),
                  Luminance(before[kept][i], before[kept + 1][i], before[kept + 2][i]), 2);
    }
  }
  Words color{20000, 10000, 10000};
  // The luminance is 0.3 * 20000 + 0.7 * 10000 = 13000. The distances from it are doubled: 13000 +
  // 2 * 7000 = 27000 and 13000 - 2 * 3000 = 7000.
  SaturateMasked16({&color[0], &color[1], &color[2]}, nullptr, 1, 1, 0, 0);
  EXPECT_THAT(color, ElementsAre(27000, 7000, 7000));
}

TEST(BlendLoops, AddSubtractAndSelect) {
  const Bytes source{101, 200, 0}, keep{0, 51, 255};
  Bytes plane{100, 100, 7};
  // A scale of 2000 halves the sum, and fractions are dropped: 201 gives 100 and 7 gives 3.
  AddScaled8(source.data(), plane.data(), 1, 3, 0, 0, 2000);
  EXPECT_THAT(plane, ElementsAre(100, 150, 3));
  // The source is taken from the destination, then halved and raised by 10: 150 - 200 gives -25 +
  // 10, which is cut off at 0.
  SubtractScaled8(source.data(), plane.data(), 1, 3, 0, 0, 2000, 10);
  EXPECT_THAT(plane, ElementsAre(10, 0, 11));
  SubtractScaled8(source.data(), plane.data(), 1, 3, 0, 0);
  SetWhereZero8(keep.data(), plane.data(), 1, 3, 0, 0, 9);
  EXPECT_THAT(plane, ElementsAre(9, 0, 11));

  Words deep(3, 1000);
  // The mask says how much of the destination is kept. At 51, a fifth, 500 + 500 / 5 = 600.
  MaskedSelect16(Words(3, 500).data(), deep.data(), keep.data(), 1, 3, 0, 0, 0);
  EXPECT_THAT(deep, ElementsAre(500, 600, 1000));
  // Half of 600 plus half of full white is 300 + 16384 = 16684.
  MatteWhiteMasked16(deep.data(), Words{0, 16384, 32768}.data(), 3);
  EXPECT_THAT(deep, ElementsAre(32768, 16684, 1000));
  std::vector<float> floating(3, 10);
  MaskedSelectF(std::vector<float>(3, 5).data(), floating.data(), keep.data(), 1, 3, 0, 0, 0);
  EXPECT_THAT(floating, ElementsAre(5, 6, 10));
  MatteWhiteMaskedF(floating.data(), std::vector<float>{0, 0.5, 1}.data(), 3);
  EXPECT_THAT(floating, ElementsAre(1, 3.5, 10));
}

TEST(BlendLoops, JoinTwoPlanes) {
  const Bytes source{0, 200, 15};
  const std::pair<JoinLoop<uint8_t>*, Bytes> cases[] = {
      {Difference8, {60, 140, 45}}, {Xor8, {60, 244, 51}}, {FillWhereZero8, {255, 60, 60}}};
  // Each loop starts from a fresh plane of 60, since it writes its result there.
  for (const auto& [join, expected] : cases) {
    Bytes plane(3, 60);
    join(source.data(), plane.data(), 1, 3, 0, 0);
    EXPECT_EQ(plane, expected);
  }
}

TEST(BlendLoops, FillAndScaleUnderAMask) {
  const uint8_t mask[] = {0, 51};
  Bytes planes(6, 0);
  FillConstMasked8x3({50, 100, 255}, {&planes[0], &planes[2], &planes[4]}, mask, 1, 2, 0, 0);
  EXPECT_THAT(planes, ElementsAre(0, 10, 0, 20, 0, 51));
  float floats[] = {1, 1, 1};
  // The strides are 1 for the mask and 2 for the floats, counted in samples, so the float in the
  // middle belongs to neither row.
  ScaleByMaskF(mask, floats, 2, 1, 1, 2, 0, 0);
  EXPECT_THAT(floats, ElementsAre(0, 1, 0.2f));
}

TEST(BlendLoops, WeighByATableAsFarAsTheMaskSays) {
  // The values index the table, so the weights are 0, a fifth and full. The mask then says how far
  // a weight counts: with mask 51 a weight of 0 removes only a fifth of 200 and leaves 160, and
  // with mask 0 it removes nothing.
  const uint8_t weights[256] = {0, 51, 255}, values[] = {0, 1, 2}, mask[] = {51, 0, 255};
  Bytes plain(3, 200), masked = plain, gray = plain;
  BlendRangeWeight8(values, plain.data(), 1, 3, 0, 0, weights);
  BlendRangeWeightMasked8(values, masked.data(), mask, 1, 3, 0, 0, 0, weights);
  BlendRangeWeightGrayMasked8({values, values, values}, gray.data(), mask, 1, 3, 0, 0, 0, weights);
  EXPECT_THAT(plain, ElementsAre(0, 40, 200));
  EXPECT_THAT(masked, ElementsAre(160, 200, 200));
  EXPECT_EQ(gray, masked);
}

}  // namespace
