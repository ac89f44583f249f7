#pragma once

#include <cstdint>
#include <functional>

#include "framework/dialogs/dialog_ref.h"
#include "ui/panes/tools/tool_rules.h"

class KVXDrawer;

// The frame that tools show over a pane's picture: the rubber band of a drag, or the one that moves for a moment after
// a zoom. Nothing waits for that move, and whatever comes next ends it.
class TrackingFrame {
 public:
  // `item` is the pane's own, which becomes null with its dialog.
  TrackingFrame(const KVXItemRef& item, std::function<void()> redraw) : item_(item), redraw_(std::move(redraw)) {}
  ~TrackingFrame() { StopTimer(); }
  TrackingFrame(const TrackingFrame&) = delete;
  TrackingFrame& operator=(const TrackingFrame&) = delete;

  void Show(const GRect& rect);  // an empty one shows nothing
  void Animate(const ZoomMove& move);
  void EndAnimation();

  void Draw(KVXDrawer& drawer) const;

 private:
  static bool TimerProc(KVXDialogHandle dialog, void* frame);

  void SetRect(const GRect& rect);
  void Advance();
  void StopTimer();

  const KVXItemRef& item_;
  std::function<void()> redraw_;
  GRect rect_;
  ZoomMove move_{};
  uint64_t start_tick_ = 0;
  int32_t timer_ = 0;
};
