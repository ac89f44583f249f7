#include "ui/main_dialog/animation_panel.h"

#include <algorithm>

#include "document/frames_player.h"
#include "document/image_document.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/pictures/picture_ids.h"
#include "framework/dialogs/popup_list.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "ui/context/dialog_context.h"
#include "ui/context/dialog_template.h"

using namespace ItemID;

namespace {

constexpr int32_t kMostLoops = 32;
constexpr int32_t kOnce = 1, kForever = 2, kOther = 3;  // IDs of the popup's entries

constexpr int32_t kLoopCountField = 6;
constexpr TemplateItem kLoopCountItems[] = {
    {4, ItemKind::kRightLabel, 24, 22, 40, 24, "Play:"}, {kLoopCountField, ItemKind::kEdit, 72, 22, 64, 24},
    {5, ItemKind::kLabel, 144, 22, 60, 24, "times"},     {2, ItemKind::kButton, 52, 68, 88, 28, "&Cancel"},
    {1, ItemKind::kButton, 148, 68, 88, 28, "&OK"},
};
constexpr TemplateSection kLoopCountSections[] = {{kLoopCountItems}};
constexpr DialogTemplate kLoopCountTemplate = {16002, 260, 116, "Set Loop Count", kLoopCountSections};

class LoopCountDialog : public TemplateDialog {
 public:
  explicit LoopCountDialog(int32_t count) : TemplateDialog(kLoopCountTemplate), count_(count) {}

  std::optional<int32_t> Ask() {  // nothing after Cancel
    return RunTemplate() == kDefaultItem ? std::optional(count_) : std::nullopt;
  }

 private:
  void Initialize() override {
    TemplateDialog::Initialize();
    const KVXItemRef field = Item(kLoopCountField);
    field.SetMaxTextLength(2);
    field.SetRange(1, kMostLoops);
    field.SetIntValue(count_);
    field.Activate();
    field.SelectAll();
    OnUserChange(Item(kDefaultItem), [this, field] { count_ = field.GetIntValue(); });
  }

  int32_t count_;
};

}  // namespace

AnimationControls GetUsableAnimationControls(int32_t frame_count, int32_t frame, bool playing) {
  const bool rests = frame_count > 1 && !playing;
  return {.first = rests && frame > 0,
          .step = rests,
          .play = frame_count > 1,
          .last = rests && frame < frame_count - 1,
          .looping = rests};
}

std::unique_ptr<AnimationPanel> VDAnimationPanel::Create(DialogContext& context, KVXItemRef item) {
  return std::make_unique<VDAnimationPanel>(context, item);
}

void VDAnimationPanel::Init() {
  Show();
  SetUpLooping();
  SetUpButtons();
  Refresh();
  GetGlobalProperties().AddPropertyListener("AnimationsPlaying", this);
}

void VDAnimationPanel::SetUpLooping() {
  const KVXItemRef popup = GetContext().Item(kLooping);
  popup.SetTipString("$$$/Trimwell/VQAnimationPanel/ToolTips/LoopingCheckBoxItem=Loop the animation");
  const KVXItemList entries(popup);
  entries.Append("$$$/Trimwell/VQAnimationPanel/LoopMenu1=Once", kOnce).Select();
  entries.Append("$$$/Trimwell/VQAnimationPanel/LoopMenu2=Forever", kForever);
  AppendPopupSeparator(entries);
  entries.Append("$$$/Trimwell/VQAnimationPanel/LoopMenu3=Other...", kOther);
  OnUserChange(popup, [this] { ChooseLooping(); });
}

void VDAnimationPanel::SetUpButtons() {
  constexpr struct {
    int32_t id;
    int32_t picture;
    const char* tip;
  } kButtons[] = {
      {kFirstFrame, PictureID::kFirstFrame, "$$$/Tooltip/AnimationPalette/Rewind=Selects first frame"},
      {kPreviousFrame, PictureID::kPreviousFrame, "$$$/Tooltip/AnimationPalette/PrevFrame=Selects previous frame"},
      {kPlay, PictureID::kPlay, ""},
      {kNextFrame, PictureID::kNextFrame, "$$$/Tooltip/AnimationPalette/NextFrame=Selects next frame"},
      {kLastFrame, PictureID::kLastFrame, "$$$/Tooltip/AnimationPalette/LastFrame=Selects last frame"},
  };
  for (const auto& button : kButtons) {
    const KVXItemRef item = GetContext().Item(button.id);
    item.SetPictureID(button.picture);
    item.SetTipString(button.tip);
    OnUserChange(item, [this, id = button.id] { PressButton(id); });
  }
}

void VDAnimationPanel::SetNonGIFFormat(bool is_not_gif) {
  is_not_gif_ = is_not_gif;
  if (is_not_gif) GetContext().EndPlaying();  // its button is about to be disabled
  if (GetContext().HasImage()) GetContext().GetDocument().GetDocData().GetImage().AddListener(this);
  Refresh();
}

void VDAnimationPanel::ListenToMessage(MessageId message, void*) {
  if (message == PropertyChangedMessage()) return Refresh();
  if (message == kBroadcasterDeletedMessage) return;
  // The image tells of each frame that the player shows, and when the loop count is taken back.
  GetContext().GetDocument().GetFramesPlayer().IsPlaying() ? ShowCounter() : Refresh();
}

int32_t VDAnimationPanel::CountFrames() const {
  return GetContext().HasImage() ? std::max(1, GetContext().GetDocument().GetAnimation().GetFrameCount()) : 1;
}

int32_t VDAnimationPanel::GetCurrentFrame() const {
  return GetContext().HasImage() ? std::max(0, GetContext().GetDocument().GetCurrentFrame()) : 0;
}

void VDAnimationPanel::Refresh() {
  const DialogContext& context = GetContext();
  const bool playing = context.GetDocument().GetFramesPlayer().IsPlaying();
  const AnimationControls usable =
      is_not_gif_ ? AnimationControls() : GetUsableAnimationControls(CountFrames(), GetCurrentFrame(), playing);
  context.Item(kFirstFrame).Enable(usable.first);
  context.Item(kPreviousFrame).Enable(usable.step);
  context.Item(kNextFrame).Enable(usable.step);
  context.Item(kLastFrame).Enable(usable.last);
  context.Item(kLooping).Enable(usable.looping);
  if (CountFrames() > 1 && !playing) ShowLooping();
  ShowCounter();

  const KVXItemRef play = context.Item(kPlay);
  play.Enable(usable.play);
  if (std::exchange(offers_stop_, playing) != playing) play.SetPictureID(playing ? PictureID::kStop : PictureID::kPlay);
  const bool needs_gif = is_not_gif_ && CountFrames() > 1;
  play.SetTipString(playing     ? "$$$/Tooltip/AnimationPalette/Stop=Stops animation"
                    : needs_gif ? "$$$/Tooltip/AnimationPalette/NeedsGIF=Only GIF keeps the animation"
                                : "$$$/Tooltip/AnimationPalette/Play=Plays animation");
}

void VDAnimationPanel::ShowCounter() {
  const NanoTrellis::StringKey text("$$$/Trimwell/Animation/FrameDisplayStatus=^1 of ^2",
                                    {{}, int64_t(GetCurrentFrame() + 1), int64_t(CountFrames())});
  GetContext().Item(kFrameCounter).SetText(text);
}

void VDAnimationPanel::ShowLooping() {
  const int32_t count = GetContext().GetDocument().GetAnimation().GetLoopCount();
  SelectPopupEntryByID(GetContext().Item(kLooping), count <= 0 ? kForever : count == 1 ? kOnce : kOther);
}

void VDAnimationPanel::ChooseLooping() {
  CImageDocument& document = GetContext().GetDocument();
  const int32_t entry = GetSelectedPopupID(GetContext().Item(kLooping));
  const std::optional<int32_t> count = entry == kOther ? LoopCountDialog(document.GetAnimation().GetLoopCount()).Ask()
                                                       : std::optional(entry == kOnce ? 1 : 0);
  if (count) document.SetAnimationLoop(*count);
  Refresh();
}

void VDAnimationPanel::PressButton(int32_t id) {
  CImageDocument& document = GetContext().GetDocument();
  CFramesPlayer& player = document.GetFramesPlayer();
  const int32_t count = CountFrames(), current = GetCurrentFrame();
  if (id == kPlay) return player.IsPlaying() ? player.Stop() : player.Play();

  const int32_t step = id == kNextFrame ? 1 : count - 1;
  const int32_t frame = id == kFirstFrame ? 0 : id == kLastFrame ? count - 1 : (current + step) % count;
  if (frame == current) return;
  document.GetAnimation().SetCurrentFrame(frame);
  player.SetCurrentFrame(frame);
  Refresh();
  GetContext().BroadcastMessage(DialogContext::kFrameChangedMessage);
}
