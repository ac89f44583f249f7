/*
 * Checks the 8-bit blend procedures, looked up by mode, against the public compositing formulas,
 * and pins down the exact rounding where it matters. Small helpers blend a single pixel or colour,
 * so the tests can run through all pairs of samples or a coarse grid of colours and keep the worst
 * error. Other tests blend the same samples in two memory layouts, or in one piece and in tiles,
 * and demand equal results. The rest cover the calls that must do nothing and the loops that join,
 * merge or weigh coverage.
 */
#include "imaging/suites/blend/blend_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "imaging/suites/sample_math.h"

namespace {

using testing::Each;
using testing::ElementsAre;

// The samples are taken by value, so the procedure writes to the local copy, which is then
// returned. A mask is always passed; its default of 255 means full coverage. The mode must have a
// procedure, as the pointer is called unchecked.
uint8_t BlendOne(BlendMode mode, uint8_t destination, uint8_t source, uint8_t mask = 255) {
  BlendParams params{.rows = 1, .columns = 1, .source = &source, .destination = &destination, .mask = &mask};
  BlendSuite::ProcedureFor(mode)(params);
  return destination;
}

// The public formulas for compositing, backdrop b and source s from 0 to 1.
using PublicFormula = double (*)(double b, double s);

// Up to one half the backdrop is multiplied by 2s, above it screened with 2s - 1. Both halves give
// b at s = 0.5.
double HardLight(double b, double s) { return s <= 0.5 ? b * 2 * s : b + (2 * s - 1) - b * (2 * s - 1); }

double SoftLight(double b, double s) {
  if (s <= 0.5) return b - (1 - 2 * s) * b * (1 - b);
  // The polynomial replaces the root for dark backdrops, where the root is too steep. The two meet
  // at b = 0.25, where both give 0.5.
  const double d = b <= 0.25 ? ((16 * b - 12) * b + 4) * b : std::sqrt(b);
  return b + (2 * s - 1) * (d - b);
}

TEST(BlendSuite, AgreesWithThePublicFormulasForAllSamples) {
  // Tolerances are in 8-bit levels: 0 demands the exact sample, and 0.51 allows for rounding to
  // the nearest. Overlay is hard light with the operands exchanged. Dodge looks at the backdrop
  // first, so black under white stays black, and burn likewise keeps a white backdrop under black.
  const struct {
    BlendMode mode;
    PublicFormula formula;
    double tolerance;
  } cases[] = {
      {BlendMode::kNormal, [](double, double s) { return s; }, 0},
      {BlendMode::kMultiply, [](double b, double s) { return b * s; }, 0.51},
      {BlendMode::kScreen, [](double b, double s) { return b + s - b * s; }, 0.51},
      {BlendMode::kOverlay, [](double b, double s) { return HardLight(s, b); }, 0.51},
      {BlendMode::kDarken, [](double b, double s) { return std::min(b, s); }, 0},
      {BlendMode::kLighten, [](double b, double s) { return std::max(b, s); }, 0},
      {BlendMode::kColorDodge, [](double b, double s) { return b == 0   ? 0
                                                               : s == 1 ? 1
                                                                        : std::min(1.0, b / (1 - s)); },
       0.51},
      {BlendMode::kColorBurn,
       [](double b, double s) { return b == 1   ? 1
                                       : s == 0 ? 0
                                                : 1 - std::min(1.0, (1 - b) / s); }, 0.51},
      {BlendMode::kHardLight, HardLight, 1.5},
      {BlendMode::kSoftLight, SoftLight, 1.5},
      {BlendMode::kDifference, [](double b, double s) { return std::abs(b - s); }, 0},
      {BlendMode::kExclusion, [](double b, double s) { return b + s - 2 * b * s; }, 1},
      {BlendMode::kLinearDodge, [](double b, double s) { return std::min(1.0, b + s); }, 0},
      {BlendMode::kLinearBurn, [](double b, double s) { return std::max(0.0, b + s - 1); }, 0},
  };
  for (const auto& [mode, formula, tolerance] : cases) {
    double worst = 0;
    // All 65,536 pairs are tried, so no single sample can hide an error.
    for (int b = 0; b < 256; ++b) {
      for (int s = 0; s < 256; ++s) {
        worst = std::max(worst, std::abs(BlendOne(mode, b, s) - 255 * formula(b / 255.0, s / 255.0)));
      }
    }
    // The small extra absorbs the error of the double arithmetic, which would otherwise fail the
    // modes with a tolerance of 0.
    EXPECT_LE(worst, tolerance + 1e-9) << static_cast<int>(mode);
  }
}

TEST(BlendSuite, KeepsTheEditorsRounding) {
  // Exact results where plain rounding would allow another. In difference the mask weakens the
  // source before the subtraction: 200 * 128 / 255 is 100, and 100 - 50 = 50, whereas mixing
  // afterwards would give 100. Linear light loses a level at mask 10 but not at 0 or 255. Dissolve
  // switches between mask 127 and 128. Hue on a single plane just gives the source.
  const struct {
    BlendMode mode;
    int destination, source, mask, expected;
  } cases[] = {
      {BlendMode::kNormal, 255, 0, 128, 127},     {BlendMode::kHardLight, 0, 255, 255, 254},
      {BlendMode::kDifference, 50, 200, 128, 50}, {BlendMode::kLinearLight, 77, 128, 255, 77},
      {BlendMode::kLinearLight, 77, 128, 10, 76}, {BlendMode::kLinearLight, 77, 128, 0, 77},
      {BlendMode::kVividLight, 200, 0, 255, 0},   {BlendMode::kVividLight, 200, 128, 99, 200},
      {BlendMode::kPinLight, 100, 255, 255, 255}, {BlendMode::kHardMix, 200, 100, 255, 255},
      {BlendMode::kHardMix, 100, 100, 255, 0},    {BlendMode::kDodgeHighlights, 100, 0, 255, 199},
      {BlendMode::kDodgeShadows, 0, 0, 255, 128}, {BlendMode::kBurnHighlights, 255, 0, 255, 127},
      {BlendMode::kDesaturate, 0, 0, 255, 64},    {BlendMode::kDesaturate, 255, 0, 255, 192},
      {BlendMode::kDissolve, 1, 2, 127, 1},       {BlendMode::kDissolve, 1, 2, 128, 2},
      {BlendMode::kHue, 10, 20, 255, 20},
  };
  for (const auto& [mode, destination, source, mask, expected] : cases) {
    EXPECT_EQ(BlendOne(mode, destination, source, mask), expected)
        << static_cast<int>(mode) << ": " << destination << " " << source << " " << mask;
  }
}

// Every mode gives the same samples whichever way its planes lie in memory.
TEST(BlendSuite, BlendsAnyLayoutAlike) {
  // 41 samples at a step of 3 span 121 bytes, so rows of 150 end in padding that a procedure has
  // to skip.
  constexpr int kRows = 3;
  constexpr int kColumns = 41;
  constexpr int kStep = 3;
  constexpr int kRowBytes = 150;
  std::vector<uint8_t> source(kRows * kRowBytes), mask(source.size()), backdrop(source.size());
  // The products wrap at 256 and spread the samples over the scale. Every fifth mask sample is
  // exactly 255, so full and partial coverage alternate within a row.
  for (size_t i = 0; i < source.size(); ++i) {
    source[i] = i * 37;
    mask[i] = i % 5 == 0 ? 255 : i * 91;
    backdrop[i] = i * 53;
  }
  // Walks through the numeric codes, as not every one in the range has a procedure.
  for (int code = 12000; code <= 12038; ++code) {
    const auto blend = BlendSuite::ProcedureFor(BlendMode{code});
    if (blend == nullptr) continue;
    // Bit 0 leaves out the source, so the constant 200 is blended, and bit 1 leaves out the mask.
    for (const int without : {0, 1, 2, 3}) {
      // Blending overwrites the destination, so each case needs a new copy of the backdrop.
      auto stepped = backdrop;
      BlendParams params{.rows = kRows, .columns = kColumns, .constant = 200, .opacity = 100};
      if ((without & 1) == 0) {
        params.source = source.data();
        params.source_row_bytes = kRowBytes;
        params.source_step = kStep;
      }
      if ((without & 2) == 0) {
        params.mask = mask.data();
        params.mask_row_bytes = kRowBytes;
        params.mask_step = kStep;
      }
      params.destination = stepped.data();
      params.destination_row_bytes = kRowBytes;
      params.destination_step = kStep;
      blend(params);

      // Collects every third sample of each row into a plane without gaps, which serves both to
      // build the second layout and to compare the results.
      const auto gather = [](const std::vector<uint8_t>& plane) {
        std::vector<uint8_t> samples;
        for (int row = 0; row < kRows; ++row) {
          for (int i = 0; i < kColumns; ++i) samples.push_back(plane[row * kRowBytes + i * kStep]);
        }
        return samples;
      };
      // Taken from the untouched backdrop, not from the plane just blended.
      auto adjacent = gather(backdrop);
      const auto adjacent_source = gather(source);
      const auto adjacent_mask = gather(mask);
      params.destination = adjacent.data();
      if (params.source != nullptr) params.source = adjacent_source.data();
      if (params.mask != nullptr) params.mask = adjacent_mask.data();
      // The same record is used again, so every stride and step has to change along with the
      // pointers.
      params.source_row_bytes = params.mask_row_bytes = params.destination_row_bytes = kColumns;
      params.source_step = params.mask_step = params.destination_step = 1;
      blend(params);
      EXPECT_EQ(gather(stepped), adjacent) << code << " " << without;
    }
  }
}

TEST(BlendSuite, LeavesTheDestinationWhenThereIsNothingToDo) {
  uint8_t destination = 100;
  // Sound as it stands, this record would turn 100 into 0 in each of the three modes. Each copy
  // below spoils one field, so an unchanged 100 shows that this field alone stops the work.
  const BlendParams work{.rows = 1, .columns = 1, .constant = 0, .destination = &destination};
  auto other_version = work;
  other_version.version = 1;
  auto transparent = work;
  transparent.opacity = 0;
  auto empty = work;
  empty.rows = 0;
  auto nowhere = work;
  nowhere.destination = nullptr;
  for (const BlendMode mode : {BlendMode::kNormal, BlendMode::kMultiply, BlendMode::kHardMix}) {
    for (const auto& params : {other_version, transparent, empty, nowhere}) BlendSuite::ProcedureFor(mode)(params);
  }
  EXPECT_EQ(destination, 100);
  // A mode without a procedure gives null, as does an unknown code, so callers have to test the
  // pointer.
  EXPECT_EQ(BlendSuite::ProcedureFor(BlendMode::kPassThrough), nullptr);
  EXPECT_EQ(BlendSuite::ProcedureFor(BlendMode{1}), nullptr);
}

// Both planes of a join can change, so the results are compared as pairs.
struct Pair {
  uint8_t first, second;
  bool operator==(const Pair&) const = default;
};

template <class Procedure>
Pair Join(Procedure procedure, uint8_t first, uint8_t second) {
  procedure(&first, &second, 1, 1, 1, 1);
  return {first, second};
}

TEST(BlendSuite, JoinsCoverage) {
  // The second plane receives the union, and the first its own share of that union: 128 over
  // nothing is all of it, 255, while 128 over a full 255 stays 128.
  EXPECT_EQ(Join(BlendSuite::AlphaUnion8, 128, 0), (Pair{255, 128}));
  EXPECT_EQ(Join(BlendSuite::AlphaUnion8, 0, 77), (Pair{0, 77}));
  EXPECT_EQ(Join(BlendSuite::AlphaUnion8, 128, 255), (Pair{128, 255}));
  // Here the first plane lies underneath and counts only where the second leaves room. Under
  // nothing 77 is the whole union, 255; under full coverage its share is 0.
  EXPECT_EQ(Join(BlendSuite::AlphaUnionUnder8, 0, 77), (Pair{0, 77}));
  EXPECT_EQ(Join(BlendSuite::AlphaUnionUnder8, 77, 0), (Pair{255, 77}));
  EXPECT_EQ(Join(BlendSuite::AlphaUnionUnder8, 255, 255), (Pair{0, 255}));
  // The second plane keeps what the first does not erase: 200 * 127 / 255 = 100. The first then
  // becomes 255 where the last coverage was erased, even by rounding as with 254 and 1, and 0
  // where some is left or there was none.
  EXPECT_EQ(Join(BlendSuite::AlphaErase8, 255, 9), (Pair{255, 0}));
  EXPECT_EQ(Join(BlendSuite::AlphaErase8, 254, 1), (Pair{255, 0}));
  EXPECT_EQ(Join(BlendSuite::AlphaErase8, 128, 200), (Pair{0, 100}));
  EXPECT_EQ(Join(BlendSuite::AlphaErase8, 128, 0), (Pair{0, 0}));
}

TEST(BlendSuite, MergesCoverageByMaximum) {
  std::array<uint8_t, 3> x{100, 50, 70}, x_ratio{}, y_ratio{};
  const std::array<uint8_t, 3> y{100, 100, 70};
  bool x_scaled = false, y_scaled = false;
  // x becomes the larger of the two, and each ratio tells what part of it the plane had: 50 of 100
  // is 128. A flag is raised only if some ratio of its plane is below 255, so y_scaled stays
  // false.
  BlendSuite::MaxMergeRatios8(x.data(), y.data(), x_ratio.data(), y_ratio.data(), 1, 3, 3, 3, 3, x_scaled, y_scaled);
  EXPECT_THAT(x, ElementsAre(100, 100, 70));
  EXPECT_THAT(x_ratio, ElementsAre(255, 128, 255));
  EXPECT_THAT(y_ratio, Each(255));
  EXPECT_TRUE(x_scaled);
  EXPECT_FALSE(y_scaled);
}

TEST(BlendSuite, DissolvesTilesLikeTheWholePlane) {
  constexpr int kSize = 256;
  std::vector<uint8_t> whole(kSize * kSize, 128);
  auto tiles = whole;
  // The pattern depends on the row and column passed in, not on the address. Each tile must
  // therefore be given its true position, or seams would appear between tiles.
  BlendSuite::Dissolve8(whole.data(), 1000, 70'000, kSize, kSize, kSize);
  for (const int y : {0, 128}) {
    for (const int x : {0, 128}) {
      BlendSuite::Dissolve8(&tiles[y * kSize + x], 1000 + y, 70'000 + x, 128, 128, kSize);
    }
  }
  EXPECT_EQ(tiles, whole);
  // Coverage 128 should leave about half of the 65,536 pixels opaque; the margin is 2% of them
  // all.
  EXPECT_NEAR(std::ranges::count(whole, 255), kSize * kSize / 2, kSize * kSize / 50);

  std::vector<uint8_t> opaque(kSize, 255);
  BlendSuite::Dissolve8(opaque.data(), 0, 0, 1, kSize, kSize);
  // Full coverage must never lose a pixel to the pattern.
  EXPECT_THAT(opaque, Each(255));
}

TEST(BlendSuite, WeighsCoverageByTheTestedValue) {
  std::array<uint8_t, 256> weights;
  // With this table the weight equals the tested value, so the result shows the value directly.
  std::iota(weights.begin(), weights.end(), uint8_t{0});
  const std::array<uint8_t, 3> red{255, 255, 255}, other{0, 0, 0}, alpha{255, 0, 255}, mask{255, 255, 0};
  std::array<uint8_t, 3> coverage{200, 200, 200};
  BlendSuite::BlendRangeWeightGrayAlphaMasked8({red.data(), other.data(), other.data()}, alpha.data(), coverage.data(),
                                               mask.data(), 1, 3, 3, 3, 3, weights.data());
  // Pure red has a grey value of 76, which weighs the first pixel. The second has alpha 0 and
  // loses its coverage; the third is masked out and keeps 200.
  EXPECT_THAT(coverage, ElementsAre(Mul8(200, 76), 0, 200));
}

// Blends one constant colour into one pixel without a mask. The destination is a copy, so the
// caller's colour does not change.
std::array<uint8_t, 3> BlendColor(BlendMode mode, std::array<uint8_t, 3> destination, std::array<uint8_t, 3> source) {
  ColorBlendParams params{.rows = 1, .columns = 1, .constant = source};
  params.destination = {&destination[0], &destination[1], &destination[2]};
  BlendSuite::BlendColors(mode, params);
  return destination;
}

TEST(BlendSuite, BlendsWholeColors) {
  // Each channel goes halfway to the luminance of 76: 255 becomes 166 and 0 becomes 38.
  EXPECT_THAT(BlendColor(BlendMode::kDesaturate, {255, 0, 0}, {}), ElementsAre(166, 38, 38));
  EXPECT_THAT(BlendColor(BlendMode::kLuminosity, {0, 0, 255}, {255, 255, 255}), Each(255));
  // A grey source has no hue or saturation to give, so in this and the next two cases only the
  // luminance of the backdrop is left. For {40, 80, 120} that is 12 + 47.2 + 13.2, or 72.
  EXPECT_THAT(BlendColor(BlendMode::kHue, {255, 0, 0}, {90, 90, 90}), Each(76));
  EXPECT_THAT(BlendColor(BlendMode::kColor, {0, 255, 0}, {90, 90, 90}), Each(150));
  EXPECT_THAT(BlendColor(BlendMode::kSaturation, {40, 80, 120}, {9, 9, 9}), Each(72));
}

// The public formulas for whole colours.
using RealColor = std::array<double, 3>;

double Lum(const RealColor& c) { return 0.3 * c[0] + 0.59 * c[1] + 0.11 * c[2]; }
double Sat(const RealColor& c) { return std::ranges::max(c) - std::ranges::min(c); }

// Shifts the colour to the wanted luminance, then draws it towards that grey if a channel has left
// the scale. For red at luminance 0.59 the shift gives {1.29, 0.29, 0.29}, and clipping gives {1,
// 0.41, 0.41}, still with luminance 0.59.
RealColor SetLum(RealColor color, double lum) {
  const double shift = lum - Lum(color);
  for (double& c : color) c += shift;
  // Measured once, before clipping changes the channels. The range of a colour is at most 1, so
  // only one of the two ends can lie outside.
  const double low = std::ranges::min(color), high = std::ranges::max(color);
  for (double& c : color) {
    if (low < 0) c = lum + (c - lum) * lum / (lum - low);
    if (high > 1) c = lum + (c - lum) * (1 - lum) / (high - lum);
  }
  return color;
}

// Stretches the channels so that the lowest becomes 0 and the highest the saturation. A grey has
// no range to divide by and becomes black, and SetLum then brings it back to the right luminance.
RealColor SetSat(RealColor color, double saturation) {
  const double low = std::ranges::min(color), range = Sat(color);
  for (double& c : color) c = range > 0 ? (c - low) * saturation / range : 0;
  return color;
}

TEST(BlendSuite, BlendsWholeColorsNearlyByThePublicFormulas) {
  constexpr int kStep = 51;  // a fifth of the scale
  std::vector<std::array<uint8_t, 3>> colors;
  // The digits of i in base 6 pick the three channels, which gives all 216 colours of the grid,
  // from black to white.
  for (int i = 0; i < 6 * 6 * 6; ++i)
    colors.push_back({uint8_t(i % 6 * kStep), uint8_t(i / 6 % 6 * kStep), uint8_t(i / 36 * kStep)});
  const auto to_real = [](const std::array<uint8_t, 3>& c) {
    return RealColor{c[0] / 255.0, c[1] / 255.0, c[2] / 255.0};
  };
  // The formulas differ in which colour gives which property. Hue, saturation and colour take the
  // luminance of the backdrop, and luminosity that of the source.
  const struct {
    BlendMode mode;
    RealColor (*formula)(const RealColor& b, const RealColor& s);
  } cases[] = {
      {BlendMode::kHue, [](const RealColor& b, const RealColor& s) { return SetLum(SetSat(s, Sat(b)), Lum(b)); }},
      {BlendMode::kSaturation,
       [](const RealColor& b, const RealColor& s) { return SetLum(SetSat(b, Sat(s)), Lum(b)); }},
      {BlendMode::kColor, [](const RealColor& b, const RealColor& s) { return SetLum(s, Lum(b)); }},
      {BlendMode::kLuminosity, [](const RealColor& b, const RealColor& s) { return SetLum(b, Lum(s)); }},
  };
  for (const auto& [mode, formula] : cases) {
    double worst = 0;
    for (const auto& backdrop : colors) {
      for (const auto& source : colors) {
        const auto blended = BlendColor(mode, backdrop, source);
        const RealColor expected = formula(to_real(backdrop), to_real(source));
        for (size_t c = 0; c < 3; ++c) worst = std::max(worst, std::abs(blended[c] - 255 * expected[c]));
      }
    }
    // The bound is wider than for single samples, since the 8-bit luminance is rounded before
    // clipping and stretching magnify the error.
    EXPECT_LE(worst, 6) << static_cast<int>(mode);
  }
}

}  // namespace
