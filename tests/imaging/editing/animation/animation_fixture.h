#pragma once

#include <gmock/gmock.h>

#include "imaging/core/animation/animation.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "tests/imaging/sample_layers.h"

// A green square on red, in one frame.
class AnimationTest : public testing::Test {
 protected:
  struct Messages : SListener {
    explicit Messages(CImage& image) { image.AddListener(this); }
    void ListenToMessage(MessageId message, void*) override { messages.push_back(message); }

    std::vector<MessageId> messages;
  };

  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  static CLayerFX MakeShadow() {
    CLayerFX effects;
    effects.SetEffectEnabled(EffectIndex::kDropShadow, true);
    effects.SetDropShadowUseGlobalAngle(true);
    effects.SetDropShadowDistance(4);
    effects.SetDropShadowSize(0);
    return effects;
  }

  // Each has its number as its delay; the last one is current then.
  void AddFrames(int count) {
    for (; count > 0; --count) animation.InsertNewFrame(-1, kCurrentFrameSet, animation.GetFrameCount());
  }

  Pixel FramePixel(int32_t frame, GPoint point = {1, 1}) { return PixelAt(animation.GetFramePixels(frame), point); }
  CLayerSettings InFrame(int32_t frame) const { return animation.GetLayerSettingsInFrame(top_id, frame); }
  std::vector<int32_t> OfEachFrame(const std::function<int32_t(int32_t frame)>& get) const {
    std::vector<int32_t> values;
    for (int32_t frame = 0; frame < animation.GetFrameCount(); ++frame) values.push_back(get(frame));
    return values;
  }
  std::vector<int32_t> Delays() const {
    return OfEachFrame([this](int32_t frame) { return animation.GetFrameDelay(frame); });
  }
  std::vector<int32_t> Places() const {
    return OfEachFrame([this](int32_t frame) { return InFrame(frame).Origin().x; });
  }

  CImage image{20, 10};
  Tamarind::Animation& animation = Tamarind::GetAnimation(image);
  CLayer& bottom = image.AddLayer(MakeLayer(image.GetBounds(), kRed));
  CLayer& top = image.AddLayer(MakeLayer({0, 0, 10, 10}, kGreen));  // both until the image is assigned to
  const LayerID top_id = top.GetLayerID();
};
