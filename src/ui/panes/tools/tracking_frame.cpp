/*
 * Keeps one rectangle to draw over a picture, and can move it along a ZoomMove with a timer.
 * Changes go through SetRect, which asks for a redraw. Show stops the timer first, so a fixed
 * rectangle isn't overwritten by a move still running.
 */
#include "ui/panes/tools/tracking_frame.h"

#include <utility>

#include "foundation/regions/rect_fitting.h"
#include "foundation/tick_clock.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/procedure_guard.h"
#include "framework/widgets/drawer.h"

namespace {

constexpr uint64_t kMoveTicks = 13;
constexpr int32_t kFrameMilliseconds = 16;

}  // namespace

void TrackingFrame::Show(const GRect& rect) {
  StopTimer();
  SetRect(rect);
}

void TrackingFrame::Animate(const ZoomMove& move) {
  if (move.CountSteps() <= 1) return Show({});
  Show(move.from);
  move_ = move;
  start_tick_ = GetTicks();
  timer_ = KVXDialogs().StartTimer(item_.GetDialog().GetHandle(), kFrameMilliseconds, TimerProc, this);
}

void TrackingFrame::EndAnimation() {
  if (timer_ != 0) Show({});
}

// Black beside white shows on every picture.
void TrackingFrame::Draw(KVXDrawer& drawer) const {
  if (rect_.IsEmpty()) return;
  drawer.SetStandardColor(kKVXColorWhite);
  drawer.FrameRect(InsetRect(rect_, -1));
  drawer.SetStandardColor(kKVXColorBlack);
  drawer.FrameRect(rect_);
}

// Returns false once Advance has ended the move, by when the timer is already stopped.
bool TrackingFrame::TimerProc(KVXDialogHandle, void* frame) {
  return GuardProcedure([self = static_cast<TrackingFrame*>(frame)] {
    self->Advance();
    return self->timer_ != 0;
  });
}

void TrackingFrame::SetRect(const GRect& rect) {
  // The new rectangle is stored before the redraw is asked for, and an equal one asks for none.
  if (std::exchange(rect_, rect) != rect) redraw_();
}

void TrackingFrame::Advance() {
  const uint64_t age = GetTicks() - start_tick_;
  if (age >= kMoveTicks) return EndAnimation();
  // The step follows the time passed, so late calls skip steps instead of prolonging the move: of
  // 100 steps, 46 at tick 6.
  SetRect(move_.GetFrame(int32_t(age * uint64_t(move_.CountSteps()) / kMoveTicks)));
}

void TrackingFrame::StopTimer() {
  if (timer_ != 0 && item_) KVXDialogs().StopTimer(item_.GetDialog().GetHandle(), timer_);
  timer_ = 0;
}
