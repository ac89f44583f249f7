#include <gtest/gtest.h>

#include "imaging/core/image/image.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "imaging/effects/combine_channels.h"
#include "tests/imaging/sample_layers.h"

namespace {

using namespace Tamarind;

TEST(CompositeTransparency, CoversWhatAnyLayerCovers) {
  RegisterImagingCore();
  RegisterEditing();
  CImage image(4, 1);
  image.AddLayer(MakeLayer({1, 0, 2, 1}, kRed), CImage::kOnTop);
  image.AddLayer(MakeLayer({2, 0, 3, 1}, kRed), CImage::kOnTop);
  Channel expected(image.GetBounds());
  expected.FillRect({1, 0, 3, 1}, 255);
  EXPECT_EQ(MakeCompositeTransparencyChannel(image), expected);
}

}  // namespace
