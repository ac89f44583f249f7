#pragma once

#include <cstdint>

#include "framework/core/progress_scope.h"
#include "framework/dialogs/dialog_ref.h"

inline constexpr const char* kGeneratingCaption = "$$$/Trimwell/GenOptimizedCaption=Generating Optimized:";

// Whether work that has come so far in so many ticks is worth a progress bar. Work that is nearly over isn't.
bool IsWorthShowingProgress(double fraction, uint64_t age);

// A progress scope that shows in the main dialog's status line, in place of the colour readouts, once the work takes
// its time. Escape ends the work with a CancelException from its next report. It only sets items: no pane is drawn and
// the document isn't touched while the work runs.
class StShownProgress : public LProgressScope, private SListener {
 public:
  // With `busy_cursor` the pointer shows that we are busy until the work first reports.
  StShownProgress(KVXDialogRef main_dialog, const NanoTrellis::StringKey& message, bool busy_cursor = false);
  ~StShownProgress() override;

  // For work that can begin again later: a click, a key or the wheel ends it with a GiveWayException.
  void SetGivesWay() { gives_way_ = true; }

 private:
  void ListenToMessage(MessageId message, void* parameter) override;
  void ShowFraction();
  void ShowMessage();
  void SetShown(bool shown);
  void EndBusyCursor();

  const KVXDialogRef dialog_;
  bool busy_cursor_;
  bool shown_ = false;
  bool gives_way_ = false;
  uint64_t next_step_at_ = 0;
};
