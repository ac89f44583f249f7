#include "ui/main_dialog/idle_work.h"

#include "document/frames_player.h"
#include "document/image_document.h"
#include "ui/context/progress_line.h"

namespace {
constexpr uint64_t kRestAfterGivingWay = 15;  // ticks, in which a drag or a typed word goes on undisturbed
}  // namespace

IdleWork::IdleWork(DialogContext& context) : context_(context) {
  context_.finish_loading = [this] { return FinishLoading(); };
  context_.GetDocument().GetFramesPlayer().SetRefreshHandler([this] {
    context_.BroadcastMessage(DialogContext::kFrameChangedMessage);
    context_.GeneratePendingPreviews();
  });
}

IdleWork::~IdleWork() {
  CFramesPlayer& player = context_.GetDocument().GetFramesPlayer();
  player.SetRefreshHandler({});
  player.Stop();
}

bool IdleWork::HasWork() const {
  return HasStepToDo() || (!stopped_ && context_.GetDocument().GetFramesPlayer().IsPlaying());
}

void IdleWork::DoNextStep() {
  if (context_.next_step) return std::exchange(context_.next_step, {})();
  if (!HasStepToDo() || (!context_.reload_requested_ && GetTicks() < rests_until_)) return;
  context_.GetDialog().Update();  // what the user did shows before the work begins
  context_.reload_requested_ ? void(LoadImage()) : GenerateNextPreview();
}

bool IdleWork::FinishLoading() { return !stopped_ && (context_.reload_requested_ ? LoadImage() : context_.has_image_); }

bool IdleWork::LoadImage() {
  CImageDocument& document = context_.GetDocument();
  const bool is_first = !context_.has_image_;
  context_.reload_requested_ = busy_cursor_pending_ = false;
  try {
    StShownProgress progress(context_.GetDialog(), "$$$/Trimwell/ReloadImageCaption=Loading Image:");
    document.ReloadFromHost(progress, is_first);
  } catch (const CancelException&) {
    EndFailedLoad(kLoadCancelledResult);
    return false;
  } catch (...) {
    UErrorDialog().ReportCurrentException();
    EndFailedLoad(kLoadFailedResult);
    return false;
  }
  context_.has_image_ = busy_cursor_pending_ = true;
  context_.BroadcastMessage(DialogContext::kImageLoadedMessage);
  if (is_first) context_.BroadcastMessage(DialogContext::kFirstImageLoadedMessage);
  return true;
}

void IdleWork::EndFailedLoad(int32_t result) {
  if (context_.has_image_) return context_.BroadcastMessage(DialogContext::kImageLoadFailedMessage);
  stopped_ = true;
  context_.GetDialog().EndModal(result);
}

void IdleWork::GenerateNextPreview() {
  try {
    StShownProgress progress(context_.GetDialog(), kGeneratingCaption, std::exchange(busy_cursor_pending_, false));
    progress.SetGivesWay();
    context_.preview_queue_.GenerateNext(progress);
  } catch (const GiveWayException&) {
    rests_until_ = GetTicks() + kRestAfterGivingWay;
  } catch (...) {
    UErrorDialog().ReportCurrentException();
  }
}
