#include "ui/context/dialog_context.h"

#include "document/frames_player.h"
#include "document/image_document.h"
#include "ui/context/animation_panel_base.h"
#include "ui/context/progress_line.h"

void DialogContext::ShowItems(std::span<const int32_t> ids, bool visible) const {
  for (int32_t id : ids) Item(id).Show(visible);
}

void DialogContext::GeneratePendingPreviews() {
  if (!preview_queue_.IsEmpty()) {
    StShownProgress progress(dialog_, kGeneratingCaption);
    preview_queue_.GenerateAll(progress);
  }
  dialog_.Update();
}

void DialogContext::EndPlaying() {
  CFramesPlayer& player = document_.GetFramesPlayer();
  if (!player.IsPlaying()) return;
  player.Stop(true);
  BroadcastMessage(kFrameChangedMessage);
}

void DialogContext::UpdateAnimationPanel(bool is_not_gif) const {
  if (animation_panel) animation_panel->SetNonGIFFormat(is_not_gif);
}
