#include "platform/colors/color_engine.h"

#include <gtest/gtest.h>
#include <lcms2.h>

#include <algorithm>

using platform::ColorProfile;
using platform::SRGBTransform;

namespace {

// An RGB profile with the primaries of sRGB or of a wide space, and a plain power curve.
ColorProfile MakeProfile(double gamma, bool wide) {
  const cmsCIExyY white = {0.3127, 0.3290, 1};
  const cmsCIExyYTRIPLE srgb = {{0.64, 0.33, 1}, {0.30, 0.60, 1}, {0.15, 0.06, 1}};
  const cmsCIExyYTRIPLE wider = {{0.64, 0.33, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}};
  cmsToneCurve* curve = cmsBuildGamma(nullptr, gamma);
  cmsToneCurve* curves[] = {curve, curve, curve};
  cmsHPROFILE profile = cmsCreateRGBProfile(&white, wide ? &wider : &srgb, curves);
  cmsUInt32Number size = 0;
  cmsSaveProfileToMem(profile, nullptr, &size);
  std::vector<uint8_t> icc(size);
  cmsSaveProfileToMem(profile, icc.data(), &size);
  cmsCloseProfile(profile);
  cmsFreeToneCurve(curve);
  return ColorProfile(icc);
}

}  // namespace

TEST(ColorEngine, ComparesProfilesByTheirColors) {
  const ColorProfile srgb = ColorProfile::SRGB();
  ASSERT_FALSE(srgb.IsNone());
  std::vector<uint8_t> renamed(srgb.GetBytes().begin(), srgb.GetBytes().end());
  renamed[24] ^= 1;  // made in another year
  EXPECT_EQ(ColorProfile(renamed), srgb);
  EXPECT_NE(MakeProfile(2.2, true), srgb);
  EXPECT_NE(MakeProfile(1.8, false), srgb);
  EXPECT_NE(ColorProfile(), srgb);
  EXPECT_EQ(ColorProfile(), ColorProfile());

  std::vector<uint8_t> cut(renamed.begin(), renamed.begin() + 100);
  EXPECT_TRUE(ColorProfile(cut).IsNone());
}

TEST(ColorEngine, ConvertsWideColorsToSRGB) {
  std::vector<uint8_t> red(3000, 100), green(3000, 180), blue(3000, 60);
  SRGBTransform(ColorProfile::SRGB()).Convert(red.data(), green.data(), blue.data(), red.size());
  SRGBTransform(ColorProfile()).Convert(red.data(), green.data(), blue.data(), red.size());
  EXPECT_EQ(red.back(), 100);

  const SRGBTransform from_wide(MakeProfile(2.2, true));
  EXPECT_TRUE(from_wide.ChangesColors());
  from_wide.Convert(red.data(), green.data(), blue.data(), red.size());
  EXPECT_LT(red[0], 60);  // the same green has less red in the narrower space
  EXPECT_NEAR(green[0], 180, 4);
  EXPECT_TRUE(std::ranges::all_of(red, [&](uint8_t value) { return value == red[0]; }));
}
