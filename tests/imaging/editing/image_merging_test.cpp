#include "imaging/editing/image_merging.h"

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/editing/image_editor.h"
#include "tests/imaging/editing/sample_styles.h"

using namespace Tamarind;

namespace {

// A stack as text, from the bottom. A small letter is a layer, "(" the end of a group and a capital its folder. After
// any of them: "." clipped, "-" hidden, "%" half opaque, "=" linked, "*" selected.
CImage ReadStack(std::string_view text) {
  CImage image = MakeEditedImage(16, 4);
  CLayer* layer = nullptr;
  for (const char c : text) {
    const int32_t n = image.GetLayerCount();
    if (c == '(') StartGroup(image);
    if (std::isupper(c)) layer = &EndGroup(image);
    if (std::islower(c)) layer = &image.AddLayer(MakeLayer({n, 0, n + 8, 4}, {n * 30, 255 - n * 20, 99, 200}));
    if (std::isalpha(c)) layer->SetName({NanoTrellis::UnicodeString(std::string(1, c))});
    if (c == '.') layer->SetClipped(true);
    if (c == '-') layer->SetVisible(false);
    if (c == '%') layer->SetOpacity(128);
    if (c == '=') layer->SetLinkGroup(1);
    if (c == '*') GetImageEditor(image).SelectLayer(layer->GetLayerID());
  }
  return image;
}

// Without links and selection; a pixel layer is a small letter, whatever its name.
std::string WriteStack(const CImage& image) {
  std::string text;
  for (const CLayer* layer : image.GetLayerStack()) {
    const char name = layer->GetName().text.UTF8()[0];
    text += AsFolder(*layer) ? name : AsDivider(*layer) ? '(' : char(std::tolower(name));
    if (layer->IsClipped()) text += '.';
    if (!layer->IsVisible()) text += '-';
    if (layer->GetOpacity() < 255) text += '%';
  }
  return text;
}

using Merge = void (*)(CImage&, bool, LProgressScope*);
void FlattenWithoutMatte(CImage& image, bool, LProgressScope* progress) { Flatten(image, nullptr, progress); }

struct MergeCase {
  Merge merge;
  const char* before;
  const char* merged;   // looks the same as before
  const char* stamped;  // without removing
};
const MergeCase kMerges[] = {
    {MergeDownSelected, "ab%c*d", "abd", "abcd"},
    {MergeDownSelected, "ab.c.*d.", "ab.d.", "ab.c.d."},
    {MergeDownSelected, "ab.*", "a", "ab."},
    {MergeDownSelected, "(ab*G%", "(aG%", "(abG%"},
    {MergeLinked, "ab=*c=d", "abd", "abcd"},
    {MergeGroup, "a(b(cH%G%*d", "ag%d", "a(b(cH%G%g%d"},
    {MergeGroup, "ab*", "ab", "ab"},
    {MergeClippingGroup, "ab%*c.d.e", "ab%e", "ab%c.d.e"},
    {MergeSelected, "a(bG*c*d", "acd", "a(bGcd"},
    {MergeSelected, "ab.*c.*", "ac.", "ab.c."},
    {MergeVisible, "ab-c*d", "b-c", "ab-cd"},
    {MergeVisible, "ab-*c", "b-b", "abc"},
    {MergeVisible, "ab-c.*d.e", "b-c.d.c", "ab-c.d.e"},
    {MergeVisible, "a(b-c*G%", "(b-G%c", "a(b-cG%"},
    {MergeVisible, "a(bcG%*(dH-", "g(dH-", "abcg(dH-"},
    {FlattenWithoutMatte, "(a%G%b-c.d", "a", "a"},
};

TEST(ImageMerging, LeavesTheRightLayersAndTheSamePicture) {
  for (const MergeCase& test : kMerges) {
    SCOPED_TRACE(test.before);
    CImage image = ReadStack(test.before), stamped = image;
    const ImageTileArray before = image.GetComposite();
    test.merge(image, true, nullptr);
    EXPECT_EQ(WriteStack(image), test.merged);
    EXPECT_LE(LargestDifference(image.GetComposite(), before), 2);
    EXPECT_TRUE(image.GetComposite() == RenderAnew(image));
    test.merge(stamped, false, nullptr);
    EXPECT_EQ(WriteStack(stamped), test.stamped);
  }
}

TEST(ImageMerging, ACancelLeavesTheImageAsItWas) {
  for (const MergeCase& test : kMerges) {
    if (std::string_view(test.before) == "ab*") continue;  // has nothing to do
    CImage image = ReadStack(test.before);
    const CLayerFX effects = SwitchedOn(MakeSampleEffects(), {EffectIndex::kDropShadow});
    for (int32_t position = 0; position < image.GetLayerCount(); ++position)
      image.GetLayer(position).SetLayerEffects(effects);
    const CImage before = image;
    Canceller canceller;
    EXPECT_THROW(test.merge(image, true, &canceller.progress), CancelException) << test.before;
    ASSERT_EQ(WriteStack(image), WriteStack(before));
    EXPECT_TRUE(RenderAnew(image) == RenderAnew(before)) << test.before;
  }
}

TEST(ImageMerging, SaysWhatCanBeMerged) {
  const struct {
    const char* stack;
    std::string_view can;  // down, visible, linked, group, clipping group, flatten
  } cases[] = {
      {"a*", "f"},       {"ab*", "dvf"},    {"a-b*", "f"},    {"a*b.", "vcf"}, {"ab.c*", "vf"},
      {"a=b=*", "dvlf"}, {"a=*b.c=", "vf"}, {"(abG*", "vgf"}, {"(aGb*", "vf"}, {"a*b*", "f"},
  };
  for (const auto& test : cases) {
    CImage image = ReadStack(test.stack);
    const bool answers[] = {CanMergeDownSelected(image), CanMergeVisible(image),       CanMergeLinked(image),
                            CanMergeGroup(image),        CanMergeClippingGroup(image), CanFlatten(image)};
    std::string can;
    for (size_t i = 0; i < std::size(answers); ++i)
      if (answers[i]) can += "dvlgcf"[i];
    EXPECT_EQ(can, test.can) << test.stack;
  }
  CImage image = ReadStack("a*b");
  EXPECT_EQ(FailureOf([&] { MergeDownSelected(image); }), "Merge down can not be performed on the bottom layer.");
}

TEST(ImageMerging, KeepsEffectsAndMasksOutOfThePixels) {
  CImage image = ReadStack("ab*");
  const CLayerFX shadow = SwitchedOn(MakeSampleEffects(), {EffectIndex::kDropShadow});
  image.GetLayer(0).SetLayerEffects(shadow);
  MergeDownSelected(image);
  EXPECT_EQ(image.GetLayer(0).GetContentBounds(), (GRect{0, 0, 9, 4}));
  EXPECT_TRUE(image.GetLayer(0).GetLayerEffects() == shadow);

  image = ReadStack("a(bcG*");
  CLayer& folder = image.GetLayer(4);
  folder.SetBlendMode(BlendMode::kMultiply);
  folder.CreateLayerMask(128);
  folder.SetVectorMask(MakePath({SquareOutline(0, 0, 6.5)}));
  const ImageTileArray before = image.GetComposite();
  MergeGroup(image);
  EXPECT_EQ(image.GetLayer(1).GetContentBounds(), (GRect{2, 0, 11, 4}));
  EXPECT_TRUE(image.GetComposite() == before);
}

TEST(ImageMerging, OtherFramesDontApplyAgainWhatIsInThePixels) {
  for (const Merge merge : {MergeDownSelected, MergeLinked}) {
    CImage image = ReadStack("ab%=c%=*");
    Change(image.GetLayer(1), [](CLayerSettings& settings) { settings.SetFillOpacity(200); });
    image.GetLayer(2).SetLayerEffects(SwitchedOn(MakeSampleEffects(), {EffectIndex::kOuterGlow}));
    Animation& animation = GetAnimation(image);
    animation.InsertNewFrame();
    for (const int32_t position : {1, 2}) image.GetLayer(position).SetOpacity(50);
    animation.DuplicateFrame(0);
    animation.SetCurrentFrame(0);

    merge(image, true, nullptr);
    EXPECT_TRUE(animation.GetFramePixels(2) == image.GetComposite());
    EXPECT_EQ(animation.GetLayerSettingsInFrame(image.GetLayerIDAt(1), 1).GetOpacity(), 50);
  }
}

TEST(ImageMerging, FlattensOverAMatte) {
  const Color green(0, 255, 0);
  CImage image = ReadStack("ab"), transparent = image;
  Flatten(transparent);
  EXPECT_FALSE(transparent.HasBackground());
  EXPECT_EQ(PixelAt(transparent.GetComposite(), {15, 0}), kNothing);

  Flatten(image, &green);
  EXPECT_TRUE(image.HasBackground());
  EXPECT_FALSE(CanFlatten(image));
  EXPECT_EQ(PixelAt(image.GetComposite(), {15, 0}), kGreen);
  EXPECT_EQ(PixelAt(image.GetComposite(), {0, 0}), (Pixel{0, 255, 78, 255}));
  EXPECT_EQ(&GetImageEditor(image).GetSoleSelectedLayer(), &image.GetLayer(0));
}

TEST(ImageMerging, ABackgroundWithHolesBecomesAnOrdinaryLayer) {
  const Color green(0, 255, 0);
  for (const Merge merge : {MergeVisible, MergeDownSelected, MergeSelected, FlattenWithoutMatte}) {
    for (const bool has_hole : {false, true}) {
      CImage image = MakeEditedImage(16, 4);
      image.AddLayer(MakeLayer(image.GetBounds(), kRed));
      image.AddLayer(MakeLayer({2, 0, 4, 4}, kBlue));
      image.SetHasBackground(true);
      if (has_hole) image.GetLayer(0).SetLayerMask(Channel({8, 0, 16, 4}, 0));
      GetImageEditor(image).SelectOnlyLayerAt(merge == MergeSelected ? 0 : 1);
      CImage matted = image;
      merge(image, true, nullptr);
      EXPECT_EQ(image.HasBackground(), !has_hole);
      Flatten(matted, &green);
      EXPECT_EQ(PixelAt(matted.GetComposite(), {8, 0}), has_hole ? kGreen : kRed);
      EXPECT_TRUE(matted.HasBackground());
    }
  }
}

TEST(ImageMerging, MergesIntoAnArrayThroughTheSelection) {
  CImage image = ReadStack("a=bc=");
  GetImageEditor(image).FillSelectionRect({9, 0, 16, 2}, 128);
  const LayerID first = image.GetLayerIDAt(0);
  EXPECT_EQ(MergeLayersToArray(image, first, false, false).GetBounds(), (GRect{0, 0, 8, 4}));
  EXPECT_TRUE(MergeLayersToArray(image, first, true, true) == MakePixels({9, 0, 10, 2}, {60, 215, 99, 100}));
}

}  // namespace
