#include "ui/context/dialog_context.h"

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

void DialogContext::UpdateAnimationPanel(bool is_not_gif) const {
  if (animation_panel) animation_panel->SetNonGIFFormat(is_not_gif);
}
