#pragma once

#include "ui/context/dialog_context.h"

// The long steps of the main dialog, one at each idle pass: loading the picture when that was asked for, else making
// the next preview. Failures are shown here. Without its first picture the dialog has nothing to show, and ends.
class IdleWork {
 public:
  static constexpr int32_t kLoadCancelledResult = -1, kLoadFailedResult = -2;

  explicit IdleWork(DialogContext& context);
  ~IdleWork();
  IdleWork(const IdleWork&) = delete;
  IdleWork& operator=(const IdleWork&) = delete;

  bool IsStopped() const { return stopped_; }
  bool HasWork() const;  // or an animation to play, which needs every idle pass
  void DoNextStep();
  bool FinishLoading();  // makes a load that waits; false when it came to nothing

 private:
  bool HasStepToDo() const { return !stopped_ && (context_.reload_requested_ || !context_.preview_queue_.IsEmpty()); }
  bool LoadImage();
  void EndFailedLoad(int32_t result);
  void GenerateNextPreview();

  DialogContext& context_;
  uint64_t rests_until_ = 0;          // the previews, since the user went first
  bool busy_cursor_pending_ = false;  // the first preview of a picture is long in starting
  bool stopped_ = false;
};
