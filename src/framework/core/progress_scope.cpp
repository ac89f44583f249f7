/*
 * Maps the progress of nested steps onto their parents' ranges and broadcasts the reports worth
 * hearing. SetProgress() stores the value, may broadcast it, then hands a scaled one to the
 * parent, which does the same. Captions climb separately, through parents that pass them up. An
 * exception from a listener ends the report there, and the scopes above don't get it.
 */
#include "framework/core/progress_scope.h"

namespace {
constexpr double kVisibleStep = 0.1;
constexpr std::chrono::milliseconds kIndeterminateInterval{100};
}  // namespace

LProgressScope::LProgressScope(LProgressScope* parent, double end, const NanoTrellis::StringKey& message) {
  SetParentRange(parent, 0, end);
  SetMessage(message);
}

void LProgressScope::Reset(LProgressScope* parent, double end, const NanoTrellis::StringKey& message) {
  value_ = told_value_ = 0;
  // Without a time the next report counts as overdue and is broadcast, however small. Listeners
  // and the longest silence are kept.
  told_at_.reset();
  pass_up_ = false;
  enabled_ = true;
  SetParentRange(parent, 0, end);
  Restart(message);
}

void LProgressScope::Restart(const NanoTrellis::StringKey& message) {
  SetStartTick();
  SetMessage(message);
}

void LProgressScope::SetParentRange(LProgressScope* parent, double start, double end) {
  parent_ = parent;
  parent_indeterminate_ = parent && parent->value_ == kIndeterminate;
  // An indeterminate parent stands at -1, which is no place to start from.
  const bool from_where_parent_stands = parent && start == 0 && !parent_indeterminate_;
  start_ = from_where_parent_stands ? parent->value_ : start;
  end_ = end;
}

void LProgressScope::SetProgress(double fraction) {
  value_ = fraction;
  if (CountListeners() != 0 && IsWorthTelling(fraction)) BroadcastProgress();
  if (!parent_) return;
  // The parent turns indeterminate too, but parent_indeterminate_ stays as it was, so the next
  // real fraction can bring the parent back.
  if (fraction == kIndeterminate) {
    parent_->SetProgress(kIndeterminate);
  } else if (parent_indeterminate_) {
    parent_->TickIndeterminateAncestors();
  } else {
    // With a range from 0.2 to 0.5, a fraction of 0.5 becomes 0.2 + 0.5 * 0.3 = 0.35.
    parent_->SetProgress(start_ + fraction * (end_ - start_));
  }
}

bool LProgressScope::IsWorthTelling(double fraction) const {
  const bool mode_changed = (fraction == kIndeterminate) != (told_value_ == kIndeterminate);
  const bool finished = fraction == 1 && told_value_ < 1;
  // After 0.3 was told, 0.35 waits and 0.41 goes out. A step backwards is never large enough and
  // waits for the silence to run out.
  return mode_changed || finished || fraction - told_value_ > kVisibleStep || WasSilentFor(longest_silence_);
}

bool LProgressScope::WasSilentFor(Clock::duration time) const { return !told_at_ || Clock::now() - *told_at_ > time; }

void LProgressScope::BroadcastProgress() {
  // Noted before the broadcast, so that a report made by a listener meanwhile is measured against
  // this one.
  told_value_ = value_;
  told_at_ = Clock::now();
  BroadcastMessage(kProgressMessage, this);
}

// A display without a known end moves as long as the steps below it report.
void LProgressScope::TickIndeterminateAncestors() {
  // Stops at the first ancestor with a known end, whose value must not change.
  for (LProgressScope* scope = this; scope && scope->value_ == kIndeterminate; scope = scope->parent_) {
    if (scope->CountListeners() != 0 && scope->WasSilentFor(kIndeterminateInterval)) scope->BroadcastProgress();
  }
}

void LProgressScope::SetMessage(const NanoTrellis::StringKey& message) {
  if (message_ != message) {
    message_ = message;
    BroadcastMessage(kCaptionMessage, this);
  }
  // Passed up even when unchanged here, since the parent may show another child's text by now.
  if (parent_ && parent_->pass_up_) parent_->SetMessage(message);
}
