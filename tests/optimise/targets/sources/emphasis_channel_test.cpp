#include "optimise/targets/sources/emphasis_channel.h"

#include <gtest/gtest.h>

#include "imaging/colors/layers/content_generators.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "optimise/targets/sources/zone_channel.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/imaging/sample_effects.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;

namespace {

constexpr GRect kText{4, 4, 12, 8}, kLeftOfText{0, 0, 8, 20}, kRightOfText{8, 4, 12, 8};

class TextLayer : public PixelLayer {
 public:
  explicit TextLayer(int alpha = 255) : PixelLayer(MakePixels(kText, {0, 0, 0, alpha})) {}
  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<TextLayer>(*this); }
  LayerType GetLayerType() const override { return LayerType{5}; }
};

class StandardEmphasis : public testing::Test {
 protected:
  static CImage MakePage() {
    RegisterImagingCore();
    RegisterEditing();
    CImage image(20, 20);
    image.AddLayer(MakeLayer(image.GetBounds(), kWhite));
    image.SetHasBackground(true);
    return image;
  }
  GRect GetEmphasized(bool text, bool vectors) const {
    return MakeEmphasisChannel(image_, text, vectors).value().GetNonZeroBounds();
  }

  CImage image_ = MakePage();
};

TEST_F(StandardEmphasis, TextIsDitheredLessButNotItsShadow) {
  EXPECT_FALSE(MakeEmphasisChannel(image_, true, true));
  image_.AddLayer(std::make_unique<TextLayer>(200)).SetLayerEffects(EffectsWith({EffectIndex::kDropShadow}));
  EXPECT_FALSE(MakeEmphasisChannel(image_, false, true));

  Channel expected(image_.GetBounds(), 255);
  expected.FillRect({3, 3, 13, 9}, 55);
  EXPECT_TRUE(MakeZoneChannel({.emphasize_text = true}, Zone::kDither, image_) == expected);
  EXPECT_TRUE(image_.GetLayer(0).IsVisible());
}

TEST_F(StandardEmphasis, OnlyNormalLayersThatAreAllButOpaqueHideText) {
  const struct {
    uint8_t opacity;
    BlendMode mode;
    bool clipped;
    GRect emphasized;
  } covers[] = {{229, BlendMode::kNormal, false, kRightOfText},
                {255, BlendMode::kNormal, true, kText},  // it only colours the letters
                {228, BlendMode::kNormal, false, kText},
                {255, BlendMode::kMultiply, false, kText}};
  image_.AddLayer(MakeLayer(image_.GetBounds(), kBlue));
  image_.AddLayer(std::make_unique<TextLayer>());
  CLayer& cover = image_.AddLayer(MakeLayer(kLeftOfText, kRed));
  for (const auto& [opacity, mode, clipped, emphasized] : covers) {
    cover.SetOpacity(opacity);
    cover.SetBlendMode(mode);
    cover.SetClipped(clipped);
    EXPECT_EQ(GetEmphasized(true, false), emphasized) << int(opacity) << ' ' << int(mode) << ' ' << clipped;
  }
}

TEST_F(StandardEmphasis, FindsShapesInsideGroups) {
  AddStack(image_, "(");
  CLayer& shape = image_.AddLayer(std::make_unique<GeneratedLayer>(
      LayerBasics{image_.GetColorSpace()}, std::make_shared<SolidColorGenerator>(Color(255, 0, 0))));
  shape.SetVectorMask(MakeRectPath(kText));
  AddStack(image_, ")");
  EXPECT_EQ(GetEmphasized(false, true), kText);
  EXPECT_EQ(GetEmphasized(true, false), GRect{});
  shape.SetVectorMaskEnabled(false);
  EXPECT_EQ(GetEmphasized(false, true), GRect{});
}

}  // namespace
