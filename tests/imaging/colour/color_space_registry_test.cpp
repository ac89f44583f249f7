/*
 * Checks which colour space a document's mode and depth select, and how the gray space renders a
 * colour.
 */
#include "imaging/colour/color_space_registry.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/colour/gray_color_space.h"
#include "imaging/core/pixels/image_tile_array.h"
#include "imaging/core/pixels/rgb_color_space.h"

using namespace Tamarind;

namespace {

TEST(ColorSpaceRegistry, RunsGrayAndIndexedDocumentsAsRGB) {
  for (const ImageMode mode : {ImageMode::kRGB, ImageMode::kIndexed, ImageMode::kGrayscale}) {
    for (const int depth : {8, 16, 32}) EXPECT_EQ(GetColorSpaceForMode(mode, depth), RGBColorSpace::Instance());
  }
  // Each refusal has one bad argument: the mode at a good depth, then the depth for a good mode.
  EXPECT_THROW(GetColorSpaceForMode(ImageMode::kCMYK, 8), NanoTrellis::OperationFailedException);
  EXPECT_THROW(GetColorSpaceForMode(ImageMode::kRGB, 1), NanoTrellis::OperationFailedException);
}

TEST(GrayColorSpace, ShowsColoursByTheirBrightness) {
  // Red weighs 0.299, and 0.299 * 255 gives 76 in each channel.
  const ImageTileArray gray({0, 0, 1, 1}, GrayColorSpace::Instance(), Color(255, 0, 0), 255, false);
  NativeQuad pixel;
  gray.ReadInterleaved({0, 0, 1, 1}, &pixel, 4);
  EXPECT_EQ(pixel, (NativeQuad{76, 76, 76, 255}));
}

}  // namespace
