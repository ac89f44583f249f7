#include "optimise/targets/sources/output_profile.h"

#include <lcms2.h>

#include "imaging/colors/srgb_choice.h"
#include "tests/optimise/targets/target_fixture.h"

namespace {

// A space whose green lies far outside of sRGB.
std::vector<uint8_t> MakeWideProfile() {
  const cmsCIExyY white = {0.3127, 0.329, 1};
  const cmsCIExyYTRIPLE primaries = {{0.64, 0.33, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}};
  cmsToneCurve* curve = cmsBuildGamma(nullptr, 2.2);
  cmsToneCurve* curves[] = {curve, curve, curve};
  cmsHPROFILE profile = cmsCreateRGBProfile(&white, &primaries, curves);
  cmsUInt32Number size = 0;
  cmsSaveProfileToMem(profile, nullptr, &size);
  std::vector<uint8_t> bytes(size);
  cmsSaveProfileToMem(profile, bytes.data(), &size);
  cmsCloseProfile(profile);
  cmsFreeToneCurve(curve);
  return bytes;
}

class OutputProfileTest : public TargetTest {
 protected:
  ~OutputProfileTest() override { DecideConvertToSRGB({}); }

  Tamarind::ImageTileArray GetPixels() { return CSrcBufferCache(document).GetFrame(kDocumentFrameSet, 0); }
};

TEST_F(OutputProfileTest, PicturesAndTheirProfileBelongTogether) {
  const std::vector<uint8_t> wide = MakeWideProfile();
  document.GetImageResources().Set(ResourceID::kColorProfile, VMBuffer(wide));
  ShowPixels(MakePixels(GRect::FromSize(kWidth, kHeight), {100, 180, 100, 77}));
  EXPECT_EQ(PixelAt(GetPixels(), {0, 0}), (Pixel{100, 180, 100, 77}));
  EXPECT_TRUE(std::ranges::equal(GetOutputProfile(document)->GetBytes(), wide));

  // What is transparent has the page's colour, also where the picture has a space of its own.
  TargetSettings settings;
  settings.file_format = FileFormat::kJPEG;
  settings.matte_color = {.blue = 100, .green = 180, .red = 40, .alpha = 255};
  ShowPixels(MakePixels(GRect::FromSize(kWidth, kHeight), {0, 0, 0, 0}));
  const auto get_matte = [&](bool embeds_profile) {
    settings.embed_icc_profile = embeds_profile;
    return PixelAt(CSrcBufferCache(document).GetMattedFrame(kDocumentFrameSet, 0, GRect::FromSize(kWidth, kHeight),
                                                            settings, nullptr),
                   {0, 0});
  };
  EXPECT_EQ(get_matte(false), (Pixel{40, 180, 100, 255}));
  EXPECT_GT(get_matte(true)[0], 70);
  ShowPixels(MakePixels(GRect::FromSize(kWidth, kHeight), {100, 180, 100, 77}));

  DecideConvertToSRGB(1);
  const Pixel converted = PixelAt(GetPixels(), {0, 0});
  EXPECT_LT(converted[0], 70);  // to be as green, sRGB needs less red
  EXPECT_EQ(converted[3], 77);
  EXPECT_TRUE(std::ranges::equal(GetOutputProfile(document)->GetBytes(), platform::ColorProfile::SRGB().GetBytes()));
}

}  // namespace
