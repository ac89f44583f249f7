#pragma once

#include "framework/dialogs/dialog_ref.h"
#include "framework/dialogs/procedure_guard.h"

// What a dialog starts as. The size is that of its inside.
struct KVXDialogShape {
  KVXText title = std::string();
  int32_t width = 0;
  int32_t height = 0;
  bool resizable = false;
};

namespace Trellis {

// The base of every dialog: owns one of the dialog manager's and hears what happens to it. A subclass makes its items
// in Initialize() and reacts in Notify():
//
//   class LoopCountDialog : public Trellis::BaseKVXDialog { … };
//   if (LoopCountDialog dialog; dialog.Modal({"$$$/Title=Set Loop Count", 260, 116}) == kOK) …
//
// Failures of Track, Notify, Idle and Destroyed are shown to the user; they never reach the dialog manager.
class BaseKVXDialog : public KVXDialogRef {
 public:
  static constexpr int32_t kIdleMilliseconds = 10;

  BaseKVXDialog() = default;
  virtual ~BaseKVXDialog();  // destroys the manager's dialog with all its items; Destroyed() isn't called
  BaseKVXDialog(const BaseKVXDialog&) = delete;
  BaseKVXDialog& operator=(const BaseKVXDialog&) = delete;

  // The object behind a dialog, or null.
  static BaseKVXDialog* FromDialog(KVXDialogRef dialog);

  // Makes the dialog, hidden, and calls Initialize(); when that fails nothing is left, and the failure reaches the
  // caller. Should anybody else destroy the dialog, this object deletes itself.
  void Create(const KVXDialogShape& shape);
  // Creates the dialog, runs it and destroys it again; this object stays. Answers what EndModal was given: the ID of
  // the default or cancel item when one of these ended it. Read the items before that, or in Destroyed().
  int32_t Modal(const KVXDialogShape& shape);

  // Calls Idle() again and again, also under nested dialogs. Starting or stopping twice does no harm.
  void StartTimer(int32_t milliseconds = kIdleMilliseconds);
  void StopTimer();
  bool IsTimerRunning() const { return timer_ != 0; }

  // Expires with this object.
  std::weak_ptr<const void> WatchLife() const { return lifetime_.Watch(); }

 protected:
  virtual void Initialize() {}
  // Keys that no focused field has taken. True: it was used.
  virtual bool Track(const KVXTracker& tracker);
  // Hears of the dialog itself (`notifier.item` is null), and of each item once the item has heard.
  virtual void Notify(const KVXNotifier& notifier);
  // Answers whether more work waits. The default gives the periodicals their turn.
  virtual bool Idle();
  // The dialog is about to go; its items are still there.
  virtual void Destroyed() {}

 private:
  static bool TrackProc(KVXDialogHandle dialog, const KVXTracker* tracker);
  static void NotifyProc(KVXDialogHandle dialog, const KVXNotifier* notifier);
  static void DestroyProc(KVXDialogHandle dialog);
  static bool TimerProc(KVXDialogHandle dialog, void* user_data);

  void DestroyUnheard() noexcept;

  bool modal_ = false;
  int32_t timer_ = 0;
  Lifetime lifetime_;
};

}  // namespace Trellis
