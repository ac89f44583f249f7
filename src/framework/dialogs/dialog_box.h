#pragma once

#include "framework/core/listener.h"
#include "framework/core/periodical.h"
#include "framework/dialogs/building/metric_adjustor.h"
#include "framework/dialogs/window.h"

class LDialogBox;

// Shows another title on a dialog's cancel button while Alt is held.
class LDialogOptionWatcher : public LPeriodical {
 public:
  void Start(LDialogBox& dialog);  // unless the dialog has no such title
  bool IsWatching() const { return dialog_; }
  void SpendTime() override;

 private:
  LDialogBox* dialog_ = nullptr;
  bool alt_is_down_ = false;
  ZString cancel_title_;
  ZString reset_title_;
};

// The base of dialogs that are made from layouts. It ends when its default or its cancel button broadcasts msg_OK or
// msg_Cancel, and starts with the keyboard in its first field. A subclass that has a reset title gets Reset() for a
// click on Cancel with Alt held, and stays open.
class LDialogBox : public LKVXWindow, public SListener {
 public:
  LDialogBox() = default;
  // "defaultButtonID" and "cancelButtonID" are 1 and 2 unless given.
  explicit LDialogBox(const ValueDictionary& description);

  // The metric adjustor of such a dialog: a margin of 15, a spacing of 10, and the dialog font for its items.
  static void MetricDefaults(Trellis::MetricAdjustor& metrics, ValueDictionary& description);

  void FinishCreate() override;
  void ListenToMessage(MessageId message, void* parameter) override;

  // An ID that names no LKVXItem is kept and does nothing.
  virtual void SetDefaultButton(int32_t id);
  virtual void SetCancelButton(int32_t id);
  int32_t GetCancelButton() const { return cancel_button_; }

  virtual bool GetResetTitle(ZString& /*title*/) { return false; }  // which is "Reset" unless changed here
  virtual void Reset() {}

 private:
  static void CancelProc(KVXItemHandle item, const KVXNotifier* notifier);

  void ActivateFirstField();

  int32_t default_button_ = -1;
  int32_t cancel_button_ = -1;
  decltype(KVXItemProcs::notify) usual_notify_ = nullptr;  // of the cancel button
  LDialogOptionWatcher watcher_;
};
