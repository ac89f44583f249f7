/*
 * Registers colour spaces by mode and depth and checks what a lookup then finds. The registry is
 * shared by the whole process, so each test removes what it added.
 */
#include "imaging/colors/color_space_registry.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/colors/gray_color_space.h"
#include "imaging/pixels/colors/rgb_color_space.h"

using namespace Tamarind;

namespace {

// Turns the exception of a failed lookup into null, so that hits and misses can be compared alike.
const ColorSpace* Find(ImageMode mode, int depth) {
  try {
    return GetColorSpaceForMode(mode, depth);
  } catch (const NanoTrellis::OperationFailedException&) {
    return nullptr;
  }
}

TEST(ColorSpaceRegistry, FallsBackToEightBitsAndThenFromGrayToRGB) {
  const ColorSpace *rgb = RGBColorSpace::Instance(), *gray = GrayColorSpace::Instance();
  RegisterColorSpace(ImageMode::kRGB, 8, rgb);
  for (const int depth : {8, 16, 32}) {
    EXPECT_EQ(Find(ImageMode::kRGB, depth), rgb);
    EXPECT_EQ(Find(ImageMode::kGrayscale, depth), rgb);
    EXPECT_EQ(Find(ImageMode::kCMYK, depth), nullptr);
  }
  // The fallback to 8 bits does not serve bitmaps of depth 1.
  EXPECT_EQ(Find(ImageMode::kRGB, 1), nullptr);

  RegisterColorSpace(ImageMode::kGrayscale, 8, gray);
  UnregisterColorSpace(ImageMode::kGrayscale, 8, rgb);  // not the one that is there
  // Gray at 8 bits is tried before RGB, otherwise this would still give rgb.
  EXPECT_EQ(Find(ImageMode::kGrayscale, 16), gray);

  UnregisterColorSpace(ImageMode::kGrayscale, 8, gray);
  UnregisterColorSpace(ImageMode::kRGB, 8, rgb);
  EXPECT_EQ(Find(ImageMode::kGrayscale, 8), nullptr);
}

// If the surplus removal were counted as -1, the addition would only bring the count back to 0 and
// the lookup would fail.
TEST(ColorSpaceRegistry, ARemovalTooManyDoesNotCancelTheNextAddition) {
  const ColorSpace* gray = GrayColorSpace::Instance();
  RemoveModeRegistration(ImageMode::kDuotone, gray);
  AddModeRegistration(ImageMode::kDuotone, gray);
  EXPECT_EQ(Find(ImageMode::kDuotone, 8), gray);
  RemoveModeRegistration(ImageMode::kDuotone, gray);
  EXPECT_EQ(Find(ImageMode::kDuotone, 8), nullptr);
}

}  // namespace
