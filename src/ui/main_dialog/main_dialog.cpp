#include "ui/main_dialog/main_dialog.h"

#include "document/image_document.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/input_state.h"
#include "imaging/colors/srgb_choice.h"
#include "imaging/core/animation/animation.h"
#include "ui/context/progress_line.h"
#include "ui/context/templates.h"
#include "ui/main_dialog/idle_work.h"
#include "ui/main_dialog/window_place.h"
#include "webdoc/slices/reconcile.h"

namespace {

constexpr int32_t kDoneResult = -1;

MainDialog* current_dialog = nullptr;

}  // namespace

MainDialog::MainDialog(CImageDocument& document, SaveFunction save)
    : TemplateDialog(kMainDialogTemplate), document_(document), save_(std::move(save)), context_(*this, document) {
  current_dialog = this;
}

MainDialog::~MainDialog() {
  RemoveParts();
  current_dialog = nullptr;
}

MainDialog* MainDialog::GetCurrent() { return current_dialog; }

bool MainDialog::Run() { return RunTemplate() == ItemID::kSave; }

// The newest first: it may use those before it.
void MainDialog::RemoveParts() {
  context_.animation_panel = nullptr;
  while (!parts_.empty()) parts_.pop_back();
}

void MainDialog::Notify(const KVXNotifier& notifier) {
  TemplateDialog::Notify(notifier);
  if (notifier.item) return;
  if (notifier.kind == kKVXNotifyBoundsChanged) was_resized_ = true;
  if (notifier.kind == kKVXNotifyBoundsChanged || notifier.kind == kKVXNotifyWindowMoved)
    StoreWindowPlace(GetGlobalProperties(), GetBoundsRect());
}

bool MainDialog::Idle() {
  if (idle_work_->IsStopped()) return false;
  TemplateDialog::Idle();
  UpdateButtonsForModifiers();
  if (was_resized_ && !IsMouseButtonDown()) {
    was_resized_ = false;
    LayoutAfterResize();
  }
  const bool is_first = !context_.HasImage();
  idle_work_->DoNextStep();
  if (is_first) remembered_ = GetSettings();  // the picture brings its slices
  return idle_work_->HasWork();
}

void MainDialog::PressButton(int32_t id) {
  UpdateButtonsForModifiers();  // Alt may have changed since the last idle pass
  if (context_.next_step && id != ItemID::kCancel) idle_work_->DoNextStep();  // or Save would go before the search
  if (id == ItemID::kSave) {
    if (!DoSave()) End(DialogEndCode::kSaved, id);
  } else if (id == ItemID::kCancel) {
    RestoreRememberedSettings();
    if (!reset_mode_) End(DialogEndCode::kCancelled, id);
  } else {
    document_.WriteBackResourcesOrFail();
    remembered_ = GetSettings();
    if (!reset_mode_) End(DialogEndCode::kDone, kDoneResult);
  }
}

bool MainDialog::DoSave() {
  const StStopIdleWork no_previews(context_);
  try {
    if (!context_.SettleSize()) return true;
    context_.EndPlaying();
    StShownProgress progress(*this, "$$$/Trimwell/SaveOptimizedCaption=Save Optimized:");
    last_save_path_ = save_(document_, last_save_path_, progress);
    return last_save_path_.IsEmpty();
  } catch (...) {
    UErrorDialog().ReportCurrentException();
    return true;
  }
}

void MainDialog::End(DialogEndCode code, int32_t result) {
  if (code != DialogEndCode::kSaved) last_save_path_ = {};
  end_code_ = code;
  StopTimer();  // no preview is begun that nobody would see
  EndModal(result);
}

MainDialog::Settings MainDialog::GetSettings() const {
  return {document_.GetOptimizationSettings(), {document_.GetSliceLists()},
          document_.GetOutputSettings(),       document_.GetAnimation().GetLoopCount(),
          Item(ItemID::kWidth).GetIntValue(),  Item(ItemID::kHeight).GetIntValue(),
          document_.GetInterpolationMethod(),  IsConvertToSRGBOn()};
}

void MainDialog::RestoreRememberedSettings() {
  document_.SetOptimizationSettings(RegroupOptimizationSettings(
      remembered_.optimization, remembered_.slices, document_.GetSliceLists(), document_.GetSelectedSlices()));
  document_.SetOutputSettings(remembered_.output);
  document_.SetAnimationLoop(remembered_.loop_count, false);
}

void MainDialog::UpdateButtonsForModifiers() {
  if ((IsAltKeyDown() && IsActive()) == reset_mode_) return;
  reset_mode_ = !reset_mode_;
  ShowButtonTexts();
}
