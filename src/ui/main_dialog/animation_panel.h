#pragma once

#include "framework/core/listener.h"
#include "ui/context/animation_panel_base.h"

// Which of an animation's controls can be used.
struct AnimationControls {
  bool first = false;
  bool step = false;  // backwards and forwards
  bool play = false;
  bool last = false;
  bool looping = false;

  friend bool operator==(const AnimationControls&, const AnimationControls&) = default;
};
AnimationControls GetUsableAnimationControls(int32_t frame_count, int32_t frame, bool playing);

// The frame counter, the looping popup and the five buttons, for the frames of the editor's document. Only GIF files
// hold an animation: with any other format the controls rest.
class VDAnimationPanel : public AnimationPanel, private SListener {
 public:
  using AnimationPanel::AnimationPanel;

  static std::unique_ptr<AnimationPanel> Create(DialogContext& context, KVXItemRef item);  // an AnimationPanelFactory

  void Init() override;
  void SetNonGIFFormat(bool is_not_gif) override;

 private:
  void ListenToMessage(MessageId message, void* parameter) override;

  void SetUpLooping();
  void SetUpButtons();
  void Refresh();
  void ShowCounter();
  void ShowLooping();
  void PressButton(int32_t id);
  void ChooseLooping();

  int32_t CountFrames() const;
  int32_t GetCurrentFrame() const;

  bool is_not_gif_ = false;
  bool offers_stop_ = false;  // the play button
};
