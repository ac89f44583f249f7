#include "ui/context/progress_line.h"

#include <algorithm>

#include "framework/dialogs/input_state.h"
#include "framework/dialogs/kvx_suites.h"
#include "ui/context/item_ids.h"

namespace {

constexpr uint64_t kTicksBetweenSteps = 10;
constexpr std::chrono::milliseconds kLongestWaitForEscape{8};

}  // namespace

bool IsWorthShowingProgress(double fraction, uint64_t age) {
  constexpr uint64_t kNoticeable = 15, kLong = 60;
  constexpr double kNearlyOver = 0.7;
  return fraction == LProgressScope::kIndeterminate || (age > kNoticeable && fraction < kNearlyOver) ||
         (age > kLong && fraction < 1);
}

StShownProgress::StShownProgress(KVXDialogRef main_dialog, const NanoTrellis::StringKey& message, bool busy_cursor)
    : LProgressScope(nullptr, 1, message), dialog_(main_dialog), busy_cursor_(busy_cursor) {
  SetLongestSilence(kLongestWaitForEscape);
  AddListener(this);
  if (busy_cursor_) KVXBasic().SetBusyCursor(true);
}

StShownProgress::~StShownProgress() {
  EndBusyCursor();
  SetShown(false);
}

void StShownProgress::ListenToMessage(MessageId message, void*) {
  if (message == kCaptionMessage && shown_) ShowMessage();
  if (message != kProgressMessage) return;
  EndBusyCursor();
  ShowFraction();
  const bool cancelled = CheckForUserCancel();
  if (gives_way_ && GetProgress() < 1 && IsUserWaiting()) throw GiveWayException();  // a close may be called off
  if (cancelled) throw CancelException();
}

void StShownProgress::ShowFraction() {
  constexpr int32_t kLastSteps = 90;
  const double fraction = GetProgress();
  const auto percent = int32_t(std::clamp(fraction, 0.0, 1.0) * 100);
  if (GetTicks() >= next_step_at_ || percent >= kLastSteps) {
    dialog_.Item(ItemID::kProgressBar).SetIntValue(percent);
    next_step_at_ = GetTicks() + kTicksBetweenSteps;
  }
  SetShown(fraction < 1 && (shown_ || IsWorthShowingProgress(fraction, GetElapsedTicks())));
}

// The bar begins behind the text and ends where it did. A few pixels more or less aren't worth a jump.
void StShownProgress::ShowMessage() {
  constexpr int32_t kGap = 6, kSlack = 4, kShortestBar = 40;
  const KVXItemRef label = dialog_.Item(ItemID::kProgressMessage), bar = dialog_.Item(ItemID::kProgressBar);
  const KVXText text(GetMessage());
  GRect bar_bounds = bar.GetBoundsRect();
  const int32_t lacking =
      std::min(KVXBasic().TextWidth(label.GetFont(), text.c_str()) + kGap - label.GetBoundsRect().Width(),
               bar_bounds.Width() - kShortestBar);
  if (!shown_ || std::abs(lacking) > kSlack) {
    label.ResizeBy(lacking, 0);
    bar_bounds.left += lacking;
    bar.SetBoundsRect(bar_bounds);
  }
  label.SetText(text);
}

void StShownProgress::SetShown(bool shown) {
  if (shown == shown_) return;
  if (shown) ShowMessage();
  shown_ = shown;
  for (int32_t id = ItemID::kRedLabel; id <= ItemID::kIndex; ++id) dialog_.FindItemByID(id).Show(!shown);
  for (int32_t id : {ItemID::kProgressMessage, ItemID::kProgressBar}) dialog_.FindItemByID(id).Show(shown);
}

void StShownProgress::EndBusyCursor() {
  if (std::exchange(busy_cursor_, false)) KVXBasic().SetBusyCursor(false);
}
