#include "ui/panels/optimized_view_scope.h"

#include "ui/panes/image_controller.h"

StSetupImageWindowForOptimizedPreview::StSetupImageWindowForOptimizedPreview(ImageController& previews, Atom key)
    : key_(key), previews_(previews) {
  scope_.AddPropertyListener(key_, this);
  ShowResult(scope_.GetBoolean(key_, false));
}

StSetupImageWindowForOptimizedPreview::~StSetupImageWindowForOptimizedPreview() {
  GuardProcedure([this] { ShowResult(false); });
}

void StSetupImageWindowForOptimizedPreview::ListenToMessage(MessageId message, void*) {
  if (message == PropertyChangedMessage()) ShowResult(scope_.GetBoolean(key_, false));
}

void StSetupImageWindowForOptimizedPreview::ShowResult(bool wanted) {
  if (wanted ? previews_.IsOptimizedViewShown() : !has_switched_) return;
  has_switched_ = wanted;
  previews_.ShowView(wanted ? ViewMode::kOptimized : ViewMode::kOriginal);
}
