/*
 * Exercises an image as the owner of its layers and channels: the order and IDs of the stack,
 * removal and replacement, masks, effects, copies, names, groups and clipping. Most tests build a
 * small stack with Add, change it through the image or a layer, and then compare names, positions
 * or IDs. An ImageRecorder collects the messages and change reports, which lets a test check their
 * order, their number and the area they cover. Take hands over the messages so far, so the next
 * check sees just the newer ones.
 */
#include "imaging/core/image/image.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/core/styles/effects.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ImageTest : public testing::Test {
 protected:
  // Runs once, before the first test creates an image.
  static void SetUpTestSuite() { RegisterImagingCore(); }

  CLayer& Add(const char* name, int32_t position = CImage::kOnTop) {
    CLayer& layer = image.AddLayer(MakeLayer(image.GetBounds(), kRed), position);
    layer.SetName({NanoTrellis::UnicodeString(name)});
    return layer;
  }
  CLayer& AddDivider(SectionDividerLayer::Kind kind) {
    return image.AddLayer(std::make_unique<SectionDividerLayer>(kind, image.GetColorSpace()));
  }
  std::string Names() { return NamesOf(image.GetLayerStack()); }

  CImage image{20, 10};
};

TEST_F(ImageTest, FindsTheLowestLayerThatHasAnIDNow) {
  constexpr LayerID kShared{7}, kOther{8};
  CLayer &a = Add("a"), &b = Add("b");
  b.SetLayerID(kShared);
  a.SetLayerID(kShared);
  CLayer& lowest = image.AddLayer(a.Clone(), 0);
  // Set after adding, so the clone shares the ID whatever adding it does to IDs. The stack is now
  // the clone, a and b, all three with ID 7.
  lowest.SetLayerID(kShared);
  EXPECT_EQ(image.FindLayerByID(kShared), &lowest);
  const auto removed = image.RemoveLayer(lowest);
  // The removed layer lives on in the returned pointer, so asking for its position is valid and
  // gives -1.
  EXPECT_EQ(image.GetLayerPosition(*removed), -1);
  EXPECT_EQ(image.FindLayerByID(kShared), &a);

  CLayerSettings settings = a.GetSettings();
  settings.SetLayerID(kOther);
  a.SetSettings(settings);
  // With a moved to ID 8, b is the one layer left with 7, so it is b that gets replaced; the
  // replacement takes over the ID.
  const CLayer& replacement = image.ReplaceLayer(kShared, removed->Clone(), false);
  EXPECT_EQ(image.FindLayerByID(kShared), &replacement);
  CImage copy(1, 1);
  copy = image;
  // Assignment has to bring the lookup by ID up to date as well: a is at 0 and the replacement at
  // 1.
  EXPECT_EQ(copy.GetLayerPositionByID(kOther), 0);
  EXPECT_EQ(copy.GetLayerPositionByID(kShared), 1);
}

TEST_F(ImageTest, GivesNoIDTwice) {
  const LayerID kept = Add("a").GetLayerID(), gone = Add("b").GetLayerID();
  image.RemoveLayer(image.GetLayer(1));
  // An ID isn't reused after its layer is gone, and the next line shows that another image doesn't
  // hand it out either.
  EXPECT_NE(Add("c").GetLayerID(), gone);
  EXPECT_NE(CImage(1, 1).AddLayer(MakeLayer({0, 0, 1, 1}, kRed)).GetLayerID(), kept);
}

TEST_F(ImageTest, KeepsItsStackInOrder) {
  CLayer& a = Add("a");
  Add("b");
  Add("c", 0);
  // A position beyond the top means the top, so the stack grows as a, ab, cab, cabd.
  Add("d", 99);
  EXPECT_EQ(Names(), "cabd");
  EXPECT_EQ(image.GetLayerPosition(a), 1);
  EXPECT_EQ(image.FindLayerByID(a.GetLayerID()), &a);

  ImageRecorder recorder(image);
  image.RemoveLayer(a);
  EXPECT_THAT(recorder.Take(), ElementsAre(kImageChangedMessage, kFrameLayersChangedMessage, kLayerRemovedMessage,
                                           kLayerListChangedMessage));
  EXPECT_EQ(Names(), "cbd");
  image.RemoveLayer(image.GetLayer(0));
  image.RemoveLayer(image.GetLayer(0));
  // One layer is left by now, and an image doesn't give up its last one.
  EXPECT_THROW(image.RemoveLayer(image.GetLayer(0)), NanoTrellis::OperationFailedException);
  EXPECT_THROW(image.GetLayer(1), NanoTrellis::OperationFailedException);
}

TEST_F(ImageTest, DeletesRangesButNeverAllLayers) {
  AddStack(image, "abcde");
  // The first range would take all five layers, the second reaches past the top. Both are refused,
  // whereas the backward range 2 to 1 is empty and does nothing.
  EXPECT_THROW(image.DeleteLayerRange(0, 4), NanoTrellis::OperationFailedException);
  EXPECT_THROW(image.DeleteLayerRange(1, 5), NanoTrellis::OperationFailedException);
  ImageRecorder recorder(image);
  image.DeleteLayerRange(2, 1);
  EXPECT_THAT(recorder.Take(), IsEmpty());
  // The full range is allowed here because layers survive: c is the one to keep, and of the others
  // just positions 1 and 3 pass the filter. Each removal is reported, the changed list once.
  image.DeleteLayerRange(0, 4, &image.GetLayer(2), CInRange(1, 3));
  EXPECT_EQ(Names(), "ace");
  EXPECT_EQ(std::ranges::count(recorder.messages, kLayerRemovedMessage), 2);
  EXPECT_EQ(std::ranges::count(recorder.messages, kLayerListChangedMessage), 1);
  EXPECT_EQ(image.GetLayerIDAt(3), kNoLayer);
}

TEST_F(ImageTest, AReplacementKeepsLinksAndMasksInEveryFrame) {
  CLayer& old = Add("a");
  const LayerID id = old.GetLayerID();
  old.SetLinkGroup(4);
  old.SetVectorMask(MakeRectPath({3, 3, 6, 6}));
  GetAnimation(image).InsertNewFrame();
  // The offset is where the mask's corner goes, not a distance: {3, 3, 6, 6} becomes {5, 3, 8, 6}.
  // It is set in the new frame, so frame 0 has to keep the old place even on the replacement.
  old.SetVectorMaskOffset({5, 3});
  const CLayer& layer = image.ReplaceLayer(id, MakeLayer(image.GetBounds(), kBlue), true);
  EXPECT_EQ(layer.GetLinkGroup(), 4);
  EXPECT_EQ(layer.GetVectorMaskBounds(true), (GRect{5, 3, 8, 6}));
  GetAnimation(image).SetCurrentFrame(0);
  EXPECT_EQ(layer.GetVectorMaskBounds(true), (GRect{3, 3, 6, 6}));
}

TEST_F(ImageTest, TellsOfMasks) {
  const LayerID id = Add("a").GetLayerID();
  ImageRecorder recorder(image);
  // Requests that fail must send no messages, which the empty Take below confirms.
  EXPECT_THROW(image.DeleteLayerMask(id), NanoTrellis::OperationFailedException);
  EXPECT_THROW(image.DeleteVectorMask(id), NanoTrellis::OperationFailedException);
  EXPECT_THROW(image.AddLayerMask(kNoLayer, 9), NanoTrellis::OperationFailedException);
  EXPECT_THAT(recorder.Take(), IsEmpty());

  image.AddLayerMask(id, 9);
  EXPECT_EQ(recorder.Take().back(), kLayerMaskChangedMessage);
  EXPECT_THROW(image.AddLayerMask(id, 9), NanoTrellis::OperationFailedException);
  // The rectangle reaches one pixel past the image, 20 wide: column 19 holds the mask's 9, column
  // 20 reads as 0.
  const Channel mask = image.GetLayerMask({19, 0, 21, 1}, id);
  EXPECT_EQ(mask.GetPixel({19, 0}), 9);
  EXPECT_EQ(mask.GetPixel({20, 0}), 0);
  image.DeleteLayerMask(id);
  EXPECT_EQ(recorder.Take().back(), kLayerMaskChangedMessage);
  EXPECT_FALSE(image.HasLayerMask(id));
}

TEST_F(ImageTest, LightAndSwitchReportWhereEffectsWereAndAre) {
  CLayer& layer = Add("a");
  ImageRecorder recorder(image);
  // Without effects in the image the light concerns no layer, so nothing is reported.
  image.SetGlobalAngle(0);
  EXPECT_THAT(recorder.Take(), IsEmpty());

  CLayerFX effects;
  EXPECT_FALSE(image.AnyLayerHasEffects());
  // An effect that exists but is switched off counts as having effects, not as active ones.
  effects.SetEffectState(EffectIndex::kDropShadow, EffectState::kOff);
  layer.SetLayerEffects(effects);
  EXPECT_TRUE(image.AnyLayerHasEffects() && !image.AnyLayerHasActiveEffects());
  effects.Edit<DropShadowFX>().SetEnabled(true);
  layer.SetLayerEffects(effects);
  // The angle comes first, since hiding the effects would make the assertion in the loop fail for
  // whatever follows.
  const std::function<void()> changes[] = {[&] { image.SetGlobalAngle(180); },
                                           [&] { image.SetLayerEffectsVisible(false); }};
  for (const auto& change : changes) {
    ASSERT_TRUE(image.AnyLayerShowsEffects());
    const GRect before = layer.GetBoundsWithEffects();
    recorder.changes.clear();
    change();
    EXPECT_NE(layer.GetBoundsWithEffects(), before);
    ASSERT_EQ(recorder.changes.size(), 1u);
    // One report has to cover both areas: where the shadow was, to erase it, and where it is now,
    // to draw it.
    EXPECT_TRUE(recorder.changes[0].rect.Contains(before.Union(layer.GetBoundsWithEffects())));
  }
  image.SetGlobalAltitude(10);
  EXPECT_FALSE(recorder.changes.back().pixels_changed);
  // Hidden effects are still active: the image's switch leaves the layers' own settings alone.
  EXPECT_TRUE(image.AnyLayerHasActiveEffects());
  EXPECT_EQ(CImage(image).GetGlobalAltitude(), 10);
}

TEST_F(ImageTest, AnEmptyLayerGivesItsPlaceAway) {
  const LayerID id = image.AddLayer(MakeLayer(image.GetBounds(), kNothing)).GetLayerID();
  // The empty layer goes, and the new one inherits its ID as well as its place.
  CLayer& added = image.AddLayer(MakeLayer({0, 0, 5, 5}, kRed), CImage::kOnTop, {.replace_empty_below = true});
  EXPECT_EQ(image.GetLayerCount(), 1);
  EXPECT_EQ(added.GetLayerID(), id);
}

TEST_F(ImageTest, CopiesAreIndependent) {
  Add("a");
  CImage copy(image);
  static_cast<PixelLayer&>(copy.GetLayer(0)).SetPixels(MakePixels({0, 0, 3, 3}, kGreen));
  EXPECT_EQ(image.GetLayer(0).GetBounds(), image.GetBounds());

  // The indexed layer is there to be lost in the assignment, which is what calls for the indexed
  // message.
  image.AddLayer(std::make_unique<IndexedLayer>(Channel(image.GetBounds()), IndexedLayer::Palette{}));
  ImageRecorder recorder(image);
  image = copy;
  EXPECT_EQ(Names(), "a");
  EXPECT_EQ(image.GetLayer(0).GetImage(), &image);
  EXPECT_THAT(recorder.Take(),
              testing::IsSupersetOf({kImageChangedMessage, kLayerListChangedMessage, kLayerIDsChangedMessage,
                                     kIndexedChangedMessage, kImageAssignedMessage}));
  // Assigning an image to itself must neither lose layers nor send messages.
  image = image;
  EXPECT_THAT(recorder.Take(), IsEmpty());
}

TEST_F(ImageTest, DefersReports) {
  CLayer& a = Add("a");
  CLayer& b = Add("b");
  ImageRecorder recorder(image);
  {
    // Nested deferrals report once, when the outer one ends. Opacity and a move merge into the
    // reason kWholeLayer, and the area joins {0, 0, 20, 10} and {1, 1, 21, 11} to {0, 0, 21, 11}.
    const StInvalDefer outer(image);
    const StInvalDefer inner(image);
    a.SetOpacity(9);
    a.SetOrigin({1, 1});
  }
  ImageRecorder each;
  {
    // Changes to two layers merge for the image's listeners into one without a layer, keeping the
    // reason they share. The extra recorder gets them one by one.
    const StInvalDefer defer(image, &each);
    a.SetOpacity(8);
    b.SetOpacity(8);
  }
  { const StInvalDefer nothing(image); }
  // One report for each of the two blocks; a deferral in which nothing changed adds none.
  ASSERT_EQ(recorder.changes.size(), 2u);
  EXPECT_EQ(recorder.changes[0].layer, a.GetLayerID());
  EXPECT_EQ(recorder.changes[0].reason, ChangeReason::kWholeLayer);
  EXPECT_EQ(recorder.changes[0].rect, (GRect{0, 0, 21, 11}));
  EXPECT_EQ(recorder.changes[1].layer, kNoLayer);
  EXPECT_EQ(recorder.changes[1].position, -1);
  ASSERT_EQ(each.changes.size(), 2u);
  EXPECT_EQ(each.changes[1].position, 1);
  EXPECT_EQ(recorder.changes[1].reason, ChangeReason::kOpacity);
}

TEST_F(ImageTest, NamesLayers) {
  const auto next = [&](const char* copied = nullptr) {
    const LayerName name{NanoTrellis::UnicodeString(copied ? copied : "")};
    return MakeUniqueLayerName(image, copied ? &name : nullptr).text.UTF8();
  };
  EXPECT_EQ(next(), "Layer 1");
  Add("Layer 1");
  EXPECT_EQ(next("Layer 1"), "Layer 1 copy");
  Add("Layer 3");
  // The number is too big for 64 bits and is passed over. The next name continues from the highest
  // usable number, 3, and doesn't fill the gap at 2.
  Add("Layer 99999999999999999999");
  EXPECT_EQ(next(), "Layer 4");
  Add("Layer 1 copy");
  EXPECT_EQ(next("Layer 1"), "Layer 1 copy 2");
  Add("Layer 1 copy 2");
  // A name that already ends in a copy number is counted on, rather than given another "copy".
  EXPECT_EQ(next("Layer 1 copy 2"), "Layer 1 copy 3");
  Add("Background");
  EXPECT_EQ(next("Background"), "Background 2");
  const LayerName shape{NanoTrellis::UnicodeString("Shape 1")};
  // The key up to the equals sign is dropped, and ^0 stands for the layer's name.
  EXPECT_EQ(MakeEffectLayerName("$$$/Image/SatinNameTemplate=^0's Satin", shape).text.UTF8(), "Shape 1's Satin");
}

TEST_F(ImageTest, FindsGroups) {
  using Kind = SectionDividerLayer::Kind;
  // A group is bracketed from below: first its end, then its layers, then its folder. The stack
  // becomes end, a, end, b, inner folder, outer folder, c, so the bottoms are at 0 and 2.
  AddDivider(Kind::kGroupEnd);
  CLayer& outer_layer = Add("a");
  AddDivider(Kind::kGroupEnd);
  CLayer& inner_layer = Add("b");
  const auto& inner = static_cast<SectionDividerLayer&>(AddDivider(Kind::kOpenFolder));
  auto& outer = static_cast<SectionDividerLayer&>(AddDivider(Kind::kClosedFolder));
  // Deleting the outer group would empty the image at this point. Once c exists and lies outside,
  // the group may go.
  EXPECT_FALSE(image.CanDeleteLayer(outer));
  CLayer& free_layer = Add("c");

  EXPECT_EQ(GetParentSection(inner_layer), &inner);
  EXPECT_EQ(GetParentSection(inner), &outer);
  EXPECT_EQ(GetParentSection(outer_layer), &outer);
  EXPECT_EQ(GetParentSection(free_layer), nullptr);
  EXPECT_EQ(GetGroupBottom(outer), 0);
  EXPECT_EQ(GetGroupBottom(inner), 2);
  outer.SetVisible(false);
  // The layer sits two groups deep; a hidden folder hides what is nested further in, too.
  EXPECT_FALSE(IsEffectivelyVisible(inner_layer));
  EXPECT_TRUE(image.CanDeleteLayer(outer));
}

TEST_F(ImageTest, KeepsClippingGroupsWhole) {
  CLayer& base = Add("a");
  CLayer& top = Add("b");
  top.SetClipped(true);
  EXPECT_TRUE(IsClippingGroupBase(base));
  // A layer put between the base and a clipped layer joins the group, which would otherwise be
  // split.
  EXPECT_TRUE(Add("c", 1).IsClipped());
  base.SetVisible(false);
  EXPECT_FALSE(IsEffectivelyVisible(top));
  // The stack is a, c, b. A divider can't be part of a clipping group, so b, now above it, has
  // lost its base and is unclipped.
  image.AddLayer(std::make_unique<SectionDividerLayer>(SectionDividerLayer::Kind::kGroupEnd, image.GetColorSpace()), 2);
  EXPECT_FALSE(top.IsClipped());
}

TEST_F(ImageTest, KeepsExtraChannels) {
  image.AddChannel(Channel(image.GetBounds(), 1), {NanoTrellis::UnicodeString("x"), 7, {}});
  image.AddChannel(Channel(image.GetBounds(), 2), {NanoTrellis::UnicodeString("x"), 8, {}});
  EXPECT_EQ(image.FindChannelByID(7), 0);
  EXPECT_EQ(image.FindChannelByID(9), -1);
  // Of two channels with the same name the later one is found; after it is renamed, the search
  // gets to the first.
  EXPECT_EQ(image.FindChannelByName(NanoTrellis::UnicodeString("x")), 1);
  image.SetChannelName(1, NanoTrellis::UnicodeString("y"));
  EXPECT_EQ(image.FindChannelByName(NanoTrellis::UnicodeString("x")), 0);
  EXPECT_THROW(image.GetChannelByID(9), NanoTrellis::OperationFailedException);

  ImageRecorder recorder(image);
  std::array<uint8_t, 3> pixels{5};
  // Writes the 5 into column 18. Reading three columns back gives this 5, then 2 from the
  // channel's fill, then the 77 given for places outside the image.
  image.WriteChannelPixels(1, {18, 0, 19, 1}, pixels.data(), 1);
  image.ReadChannelPixels(1, {18, 0, 21, 1}, pixels.data(), 3, 1, 77);
  EXPECT_THAT(pixels, ElementsAre(5, 2, 77));
  ASSERT_EQ(recorder.changes.size(), 1u);
  // Extra channels aren't part of the picture, so the report says that its pixels are unchanged.
  EXPECT_FALSE(recorder.changes[0].pixels_changed);
  // A bad index is a failed assertion, while an unknown ID above is a failed operation.
  EXPECT_THROW(image.GetChannel(2), NanoTrellis::AssertionFailedException);
}

}  // namespace
