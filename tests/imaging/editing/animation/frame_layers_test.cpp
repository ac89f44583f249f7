/*
 * Checks how a layer's settings are kept per frame, frame set and layer comp, and how they are
 * copied, moved and visited there. A change to a layer lands in the frame that is shown, so the
 * tests add a frame, change `top` and compare the frame left behind with the new one. A comp holds
 * a captured state, which later edits to the layer leave as it was. The expected values depend on
 * the order of calls, since a frame keeps the settings its layers had when the next one was added.
 */
#include "imaging/core/image/layer_id_list.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "imaging/editing/image_editor.h"
#include "tests/imaging/editing/animation/animation_fixture.h"

using namespace Tamarind;
using testing::ElementsAre;

namespace {

TEST_F(AnimationTest, CopiesOnlyTheGroupsAskedFor) {
  const CLayerSettings plain = top.GetSettings();
  const CompID comp = animation.NewComp();
  AddFrames(1);
  top.SetVisible(false);
  top.SetOrigin({3, 0});
  top.SetOpacity(9);
  // The comp takes over frame 1, so the third way below starts from the same settings as the two
  // that read the frame itself.
  animation.CaptureFrameToComp({1}, comp, kAllSettings);
  GetImageEditor(image).SelectOnlyLayer(top_id);

  const std::function<void(uint32_t)> ways[] = {
      [&](uint32_t groups) { GetImageEditor(image).PropagateSelectedLayer(groups); },
      [&](uint32_t groups) { animation.CopyAllLayersBetweenFrames({1}, {0}, groups); },
      [&](uint32_t groups) { animation.CopyLayerSettingsFromCompToFrame(top_id, comp, {0}, groups); }};
  for (const auto& copy : ways) {
    // 6 asks for two of the groups 1, 2 and 4 together, 8 for none of them and 65535 for all
    // three.
    for (const uint32_t groups : {1u, 2u, 4u, 6u, 8u, 65535u}) {
      SCOPED_TRACE(testing::Message() << "way " << &copy - ways << ", groups " << groups);
      // Frame 0 goes back to the plain settings first, or a group copied in an earlier round would
      // still show.
      animation.SetLayerSettingsInFrame(plain, top_id, 0);
      copy(groups);
      EXPECT_EQ(InFrame(0).GetVisible(), !(groups & kVisibilitySettings));
      EXPECT_EQ(InFrame(0).Origin().x, groups & kPositionSettings ? 3 : 0);
      EXPECT_EQ(InFrame(0).GetOpacity(), groups & kStyleSettings ? 9 : 255);
      for (const uint32_t group : {1u, 2u, 4u})
        EXPECT_EQ(animation.IsLayerUnifiedInFrames(top_id, group), (groups & group) != 0);
    }
  }
}

TEST_F(AnimationTest, AMergedLayerIsAlikeInAllSets) {
  const FrameSetID other = animation.DuplicateFrameSet();
  AddFrames(1);
  top.SetOpacity(9);
  // The opacity was set in frame 1 alone; this call carries it to frame 0 and into the set
  // duplicated before the change.
  image.NotifyLayersMerged(top_id);
  EXPECT_EQ(InFrame(0).GetOpacity(), 9);
  EXPECT_EQ(animation.GetLayerSettingsInFrame(top_id, 0, other).GetOpacity(), 9);
}

TEST_F(AnimationTest, ARecordMovesALayerWithoutItsEffects) {
  top.SetLayerEffects(MakeShadow());
  CFrameInfo record = animation.GetFrameAsShown(0);
  record.OffsetLayerOrigins(top_id, {3, 4}, {5, 6});
  const CLayerSettings& moved = record.GetLayerSettings(top_id);
  EXPECT_EQ(moved.Origin(), (GPoint{3, 4}));
  EXPECT_EQ(moved.LayerMaskOffset(), (GPoint{5, 6}));
  EXPECT_EQ(moved.FXReferencePoint(), top.GetSettings().FXReferencePoint());
  EXPECT_THROW(record.OffsetLayerOrigins(LayerID(-7), {}, {}), NanoTrellis::OperationFailedException);
}

TEST_F(AnimationTest, KnowsWhereALayerIsInOtherFrames) {
  using Kind = SectionDividerLayer::Kind;
  // Index 1 puts the end of the group between `bottom` and `top`, so `top` alone gives the folder
  // its bounds.
  image.AddLayer(std::make_unique<SectionDividerLayer>(Kind::kGroupEnd, image.GetColorSpace()), 1);
  const CLayer& folder =
      image.AddLayer(std::make_unique<SectionDividerLayer>(Kind::kOpenFolder, image.GetColorSpace()));
  top.SetOrigin({5, 0});
  AddFrames(1);
  top.SetLayerEffects(MakeShadow());
  // At 180 degrees the light comes from the left and the shadow falls to the right, which takes
  // the right edge in frame 1 from 15 to 19 or more.
  image.SetGlobalAngle(180);
  AddFrames(1);
  top.SetVisible(false);
  AddFrames(1);
  top.SetVisible(true);
  top.SetLayerEffects({});
  top.SetOrigin({0, 0});

  const auto bounds = [&](const CLayer& layer, int32_t frame) {
    return animation.GetLayerBoundsInFrame(layer, kBoundsOfLayer | kBoundsWithEffects, BoundsMode::kContent, frame);
  };
  EXPECT_EQ(bounds(folder, 3), (GRect{0, 0, 10, 10}));
  EXPECT_EQ(bounds(folder, 0), (GRect{5, 0, 15, 10}));
  EXPECT_GE(bounds(top, 1).right, 19);

  const GRect rect{1, 1, 2, 2};
  // The rect is given for the shown frame 3, where `top` is at 0; in frame 0 it is at 5, so the
  // left edge goes from 1 to 6.
  EXPECT_EQ(animation.GetLayerRectInFrame(top_id, rect, 0), (GRect{6, 1, 7, 2}));
  EXPECT_TRUE(animation.GetLayerRectInFrame(top_id, rect, 1).Contains(GRect{6, 1, 11, 2}));
  EXPECT_TRUE(animation.GetLayerRectInFrame(top_id, rect, 2).IsEmpty());
  // There is no frame 4, and the answer falls back to the whole image.
  EXPECT_EQ(animation.GetLayerRectInFrame(top_id, rect, 4), image.GetBounds());
}

TEST_F(AnimationTest, WalksOverTheFramesAskedFor) {
  AddFrames(2);
  const auto move = [](const CFrameInfo&, CLayerSettings& settings) {
    EXPECT_TRUE(StFrameEditScope::IsEditingSomeFrames());
    settings.OffsetOrigins({1, 0});
  };
  // Frame 2 is shown and therefore skipped, and frame 9 does not exist, so only frame 0 moves.
  animation.ModifyLayersInSelectedFrames({.frames = {0, 2, 9}, .current = FrameSelection::kSkipShown}, {top_id}, move);
  EXPECT_THAT(Places(), ElementsAre(1, 0, 0));
  animation.ModifyAllLayersInSelectedFrames({.frames = {0, 2}}, move);
  EXPECT_THAT(Places(), ElementsAre(2, 0, 1));
  animation.ModifyAllLayersIn(Animation::Records::kOtherFrames, move);
  top.SetOrigin({7, 0});
  std::vector<int32_t> seen;
  const auto look = [&](const CFrameInfo&, const CLayerSettings& settings) { seen.push_back(settings.Origin().x); };
  // The walk over the other frames took 2 and 0 to 3 and 1; the shown frame gives its latest
  // position, 7.
  animation.EnumLayerInAllFramesOfSet(top_id, look);
  EXPECT_THAT(seen, ElementsAre(3, 1, 7));

  // A shared position counts in frames, but not in comps.
  animation.NewComp();
  top.SetFlags(kUnifyPosition);
  top.SetOrigin({8, 0});
  seen.clear();
  animation.EnumLayerIn(Animation::Records::kOtherFramesAndComps, top_id, look);
  EXPECT_THAT(seen, ElementsAre(8, 8, 7));
}

TEST_F(AnimationTest, ACompFollowsItsLayersAndRestoresThem) {
  const CompID comp = animation.DuplicateComp(animation.NewComp());
  top.SetOrigin({4, 0});
  // The comp's stored position goes from 0 to 4 on a move with origin -4, so the sign is opposite
  // to the layer's own shift.
  image.NotifyLayersMoved(std::array{LayerMove{.layer = top_id, .origin = {-4, 0}}});
  EXPECT_TRUE(animation.IsFrameMatchingComp({}, comp, kAllSettings));
  top.SetOrigin({9, 9});
  top.SetOpacity(9);
  EXPECT_TRUE(animation.IsFrameMatchingComp({}, comp, kVisibilitySettings));
  EXPECT_FALSE(animation.IsFrameMatchingComp({}, comp, kPositionSettings));

  CImage copy = image;
  GetAnimation(copy).ApplyCompToFrame(comp, kPositionSettings);
  EXPECT_EQ(copy.GetLayer(1).GetOrigin(), (GPoint{4, 0}));
  EXPECT_EQ(copy.GetLayer(1).GetOpacity(), 9);

  // The comp gets no entry for a layer added later and reports it as hidden, which is why the
  // purge below leaves the comp empty.
  const LayerID added = image.AddLayer(MakeLayer(image.GetBounds(), kBlue)).GetLayerID();
  EXPECT_FALSE(animation.GetLayerSettingsInComp(added, comp).GetVisible());
  image.RemoveLayer(top);
  image.RemoveLayer(bottom);
  EXPECT_TRUE(animation.CompHasMissingLayer(comp));
  animation.PurgeMissingLayersFromComp(comp);
  EXPECT_TRUE(animation.GetComps().at(comp).GetLayers().empty());
}

TEST_F(AnimationTest, ReadingMakesNoComp) {
  const CompID missing(5);
  animation.GetLayerSettingsInComp(top_id, missing);
  animation.PurgeMissingLayersFromComp(missing);
  animation.CaptureFrameToComp({}, missing, kAllSettings);
  animation.CopyLayerSettingsFromCompToFrame(top_id, missing, {}, kAllSettings);
  animation.ApplyCompToFrame(missing, kAllSettings);
  EXPECT_TRUE(top.IsVisible());
  EXPECT_TRUE(animation.GetComps().empty());
  // The spare comp is the exception: capturing into it creates it, while the ID above stayed
  // without a comp.
  animation.CaptureFrameToComp({}, kSpareComp, kAllSettings);
  EXPECT_TRUE(animation.HasComp(kSpareComp));
}

}  // namespace
