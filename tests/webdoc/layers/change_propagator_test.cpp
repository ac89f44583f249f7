/*
 * Edits a layer while one animation frame is current and checks what the other frames, and other
 * frame sets, then hold for it. The fixture starts with three frames and the first one current, so
 * an edit made straight away is one that gets carried on. Edits arrive through the layer's
 * setters, through Paint, which alters no setting, or by a direct call to the propagator; InFrames
 * and Places then read the stored settings back frame by frame.
 */
#include "webdoc/layers/change_propagator.h"

#include <gmock/gmock.h>

#include "imaging/core/image/layer_links.h"
#include "imaging/editing/image_geometry.h"
#include "tests/imaging/sample_paths.h"
#include "tests/webdoc/layered_document.h"

using testing::ElementsAre;

namespace {

constexpr GRect kButton{10, 10, 30, 20};

// Three frames, of which the first is shown.
class Propagation : public LayeredDocument {
 protected:
  Propagation() {
    Frames().InsertNewFrame();
    Frames().InsertNewFrame();
    Frames().SetCurrentFrame(0);
  }

  template <class Get>
  std::vector<int> InFrames(const CLayer& layer, Get get, FrameSetID set = kDocumentFrameSet) {
    std::vector<int> values;
    for (int32_t frame = 0; frame < Frames().GetFrameCount(set); ++frame)
      values.push_back(std::invoke(get, Frames().GetLayerSettingsInFrame(layer.GetLayerID(), frame, set)));
    return values;
  }
  std::vector<int> Places(const CLayer& layer, FrameSetID set = kDocumentFrameSet) {
    const auto get_x = [](const CLayerSettings& settings) { return settings.Origin().x; };
    return InFrames(layer, get_x, set);
  }
  static void Paint(CLayer& layer) { layer.Invalidate(kButton, true, true, ChangeReason::kWholeLayer); }

  CLayer& layer_ = AddLayer(kButton);
};

TEST_F(Propagation, OnlyEditsOfTheFirstFrameAreCarriedOn) {
  layer_.OffsetOrigins({5, 0});
  EXPECT_THAT(Places(layer_), ElementsAre(5, 5, 5));
  Frames().SetCurrentFrame(2);
  layer_.OffsetOrigins({10, 0});
  Frames().SetCurrentFrame(0);
  EXPECT_THAT(Places(layer_), ElementsAre(5, 5, 15));
  // The step is carried on, not the position: frame 2 goes from 15 to 16 and keeps its lead of 10.
  layer_.OffsetOrigins({1, 0});
  EXPECT_THAT(Places(layer_), ElementsAre(6, 6, 16));
  {
    // A move made while this object lives stays in frame 0, and the Paint after it must not catch
    // up: 7, 6, 16 rather than 7, 7, 17.
    const StSuspendPropagation suspended(document_);
    layer_.OffsetOrigins({1, 0});
  }
  Paint(layer_);
  EXPECT_THAT(Places(layer_), ElementsAre(7, 6, 16));
}

TEST_F(Propagation, EachKindOfChangeCanBeExcluded) {
  for (const uint32_t excluded : {kExcludeMoves, kExcludeStyle, kExcludeVisibility}) {
    CLayer& layer = AddLayer(kButton);
    layer.SetFlags(excluded);
    layer.OffsetOrigins({5, 0});
    layer.SetOpacity(9);
    layer.SetVisible(false);
    // Frame 2 is not edited directly, so a value there other than the default (0, 255, visible)
    // was carried on; in each pass just the excluded kind keeps its default.
    const CLayerSettings last = Frames().GetLayerSettingsInFrame(layer.GetLayerID(), 2);
    EXPECT_EQ(last.Origin().x == 0, excluded == kExcludeMoves);
    EXPECT_EQ(last.GetOpacity() == 255, excluded == kExcludeStyle);
    EXPECT_EQ(last.GetVisible(), excluded == kExcludeVisibility);
  }
}

TEST_F(Propagation, AFrameThatDifferedKeepsItsOwnLook) {
  Frames().SetCurrentFrame(1);
  layer_.SetOpacity(100);
  layer_.SetVisible(false);
  Frames().SetCurrentFrame(0);
  layer_.SetOpacity(200);
  layer_.SetVisible(false);
  // Frame 1 held 100 where frame 0 held 255, so the new 200 passes it by; it was hidden already,
  // so all three end hidden.
  EXPECT_THAT(InFrames(layer_, &CLayerSettings::GetOpacity), ElementsAre(200, 100, 200));
  EXPECT_THAT(InFrames(layer_, &CLayerSettings::GetVisible), ElementsAre(false, false, false));
}

TEST_F(Propagation, TheDocumentReachesItsStatesButAStateOnlyItself) {
  const FrameSetID state = Frames().DuplicateFrameSet();
  ChangePropagator::SnapshotAll(document_);
  layer_.OffsetOrigins({5, 0});
  Frames().SetCurrentFrame(0, state);
  layer_.OffsetOrigins({2, 0});
  EXPECT_THAT(Places(layer_), ElementsAre(5, 5, 5));
  EXPECT_THAT(Places(layer_, state), ElementsAre(7, 7, 7));

  // The state is still current and holds 7; this gives its position to the document's frames.
  // Painting must not add the step of 2 again, which would give 9.
  Frames().PropagateLayer(layer_.GetLayerID(), kPositionSettings, kDocumentFrameSet);
  Frames().SetCurrentFrameSet(kDocumentFrameSet);  // where the layer looks the same by now
  Paint(layer_);
  EXPECT_THAT(Places(layer_), ElementsAre(7, 7, 7));
}

TEST_F(Propagation, ASetThatIsNotShownIsComparedWithTheSnapshot) {
  const FrameSetID state = Frames().DuplicateFrameSet();
  ChangePropagator::SnapshotAll(document_);
  CLayerSettings moved = layer_.GetSettings();
  moved.OffsetOrigins({5, 0});
  Frames().SetLayerSettingsInFrame(moved, layer_.GetLayerID(), 0, state);
  // The set differs from the snapshot by 5 in frame 0 alone. The second round must find that step
  // settled, or frames 1 and 2 would reach 10.
  for (int round = 0; round < 2; ++round) ChangePropagator::Find(layer_)->Propagate(state);
  EXPECT_THAT(Places(layer_, state), ElementsAre(5, 5, 5));
}

TEST_F(Propagation, LinkedLayersMoveOnceWhoeverCarriesThem) {
  CLayer &second = AddLayer(kButton), &passive = AddLayer(kButton);
  // Excluded from all propagation by itself, yet it follows through its link to layer_. A step
  // carried by both the link and the layer would show as 10 in the later frames.
  passive.SetFlags(kExcludeAll);
  LinkLayers(second, layer_);
  LinkLayers(passive, layer_);
  NudgeLayer(image_, layer_.GetLayerID(), NudgeDirection::kRight, 5);
  for (const CLayer* layer : {&layer_, &second, &passive}) EXPECT_THAT(Places(*layer), ElementsAre(5, 5, 5));
}

TEST_F(Propagation, WhatTheFramesFollowByThemselvesIsNoMove) {
  layer_.OffsetOrigins({5, 0});
  CLayer& replaced = image_.ReplaceLayer(layer_.GetLayerID(), MakeLayer(kButton, kBlue), false);
  Paint(replaced);
  EXPECT_THAT(Places(replaced), ElementsAre(0, 0, 0));

  replaced.SetVectorMask(MakeRectPath(kButton));
  const auto get_path_x = [](const CLayerSettings& settings) { return settings.VectorMaskOffset().x; };
  EXPECT_THAT(InFrames(replaced, get_path_x), testing::Each(replaced.GetVectorMaskOffset().x));
}

TEST_F(Propagation, AChangeMadeByWhoHearsOfItIsNotCarriedOnAgain) {
  struct Fader : SListener {
    void ListenToMessage(MessageId message, void*) override {
      if (message == Tamarind::kFrameLayersChangedMessage) layer->SetOpacity(uint8_t(layer->GetOpacity() - 1));
    }
    CLayer* layer = nullptr;
  } fader;
  const FrameSetID state = Frames().DuplicateFrameSet();
  Frames().SetCurrentFrame(0, state);
  // Set before the listener is added, because a message dereferences it. The listener's own step
  // from 100 to 99 stays in the state's frame 0.
  fader.layer = &layer_;
  image_.AddListener(&fader);
  layer_.SetOpacity(100);
  EXPECT_THAT(InFrames(layer_, &CLayerSettings::GetOpacity, state), ElementsAre(99, 100, 100));
}

}  // namespace
