#include "plugin/editor/progress_adapter.h"

#include "foundation/exceptions.h"

void VandelProgressAdapter::ListenToMessage(MessageId message, void*) {
  if (message != LProgressScope::kProgressMessage) return;
  constexpr int64_t kSteps = 1000;
  const double progress = scope_.GetProgress();
  if (progress >= 0) show_(int64_t(progress * kSteps), kSteps);  // the editor can't show that the end is unknown
  if (is_canceled_()) throw CancelException();
}
