#pragma once

#include "api/progress_procedures.h"
#include "framework/core/progress_scope.h"

// Shows the progress of a run in the editor and ends the run when the user cancels there.
class VandelProgressAdapter : public SListener {
 public:
  // The scope must outlive the adapter.
  VandelProgressAdapter(LProgressScope& scope, VDProgressProc show, VDCancelQueryProc is_canceled)
      : scope_(scope), show_(show), is_canceled_(is_canceled) {
    scope.AddListener(this);
  }

  void ListenToMessage(MessageId message, void* parameter) override;

 private:
  LProgressScope& scope_;
  VDProgressProc show_;
  VDCancelQueryProc is_canceled_;
};
