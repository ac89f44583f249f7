/*
 * Ties a C++ object to a dialog of the dialog manager. Create stores the object as the dialog's
 * user data and installs static procedures, which find the object again through FromDialog and
 * call its virtual methods. An object that isn't modal is deleted when its dialog is destroyed,
 * while a modal one stays with its caller.
 */
#include "framework/dialogs/dialog_base.h"

#include <utility>

#include "framework/core/periodical.h"
#include "framework/dialogs/kvx_suites.h"

namespace Trellis {

BaseKVXDialog::~BaseKVXDialog() { DestroyUnheard(); }

BaseKVXDialog* BaseKVXDialog::FromDialog(KVXDialogRef dialog) {
  // The destroy procedure marks a dialog as ours; only then may the user data be taken for a
  // BaseKVXDialog.
  if (KVXDialogs().GetProcs(dialog.GetHandle()).destroy != DestroyProc) return nullptr;
  return static_cast<BaseKVXDialog*>(KVXDialogs().GetUserData(dialog.GetHandle()));
}

void BaseKVXDialog::Create(const KVXDialogShape& shape) {
  NanoTrellis::Require(!dialog_);
  dialog_ = KVXDialogs().Create(shape.title.c_str(), shape.width, shape.height, shape.resizable);
  if (!dialog_) NanoTrellis::ThrowBadAlloc();
  KVXDialogs().SetUserData(dialog_, this);
  KVXDialogs().SetProcs(dialog_, {.track = TrackProc, .notify = NotifyProc, .destroy = DestroyProc});
  try {
    Initialize();
  } catch (...) {
    // Bypasses DestroyProc, which would delete the object while its creator is still handling the
    // exception.
    DestroyUnheard();
    throw;
  }
}

int32_t BaseKVXDialog::Modal(const KVXDialogShape& shape) {
  // Must be set before Create, so that DestroyProc never deletes the caller's object.
  modal_ = true;
  Create(shape);
  // The object may go away while the dialog runs; after that no member may be touched.
  const auto life = WatchLife();
  const int32_t result = RunModal();
  if (!life.expired()) KVXDialogs().Destroy(dialog_);
  return result;
}

void BaseKVXDialog::StartTimer(int32_t milliseconds) {
  // While a timer runs, another start changes nothing, not even the interval.
  if (timer_ == 0) timer_ = KVXDialogs().StartTimer(dialog_, milliseconds, TimerProc, nullptr);
}

void BaseKVXDialog::StopTimer() {
  if (timer_ != 0) KVXDialogs().StopTimer(dialog_, std::exchange(timer_, 0));
}

bool BaseKVXDialog::Track(const KVXTracker& tracker) { return KVXDialogs().DefaultTrack(dialog_, &tracker); }

void BaseKVXDialog::Notify(const KVXNotifier& notifier) { KVXDialogs().DefaultNotify(dialog_, &notifier); }

bool BaseKVXDialog::Idle() {
  PumpIdlers();
  PumpRepeaters();
  return false;
}

bool BaseKVXDialog::TrackProc(KVXDialogHandle dialog, const KVXTracker* tracker) {
  return GuardProcedure([&] { return ThrowIfNull(FromDialog(dialog))->Track(*tracker); });
}

void BaseKVXDialog::NotifyProc(KVXDialogHandle dialog, const KVXNotifier* notifier) {
  GuardProcedure([&] { ThrowIfNull(FromDialog(dialog))->Notify(*notifier); });
}

bool BaseKVXDialog::TimerProc(KVXDialogHandle dialog, void*) {
  return GuardProcedure([&] { return ThrowIfNull(FromDialog(dialog))->Idle(); });
}

void BaseKVXDialog::DestroyProc(KVXDialogHandle dialog) {
  GuardProcedure([&] {
    BaseKVXDialog* self = ThrowIfNull(FromDialog(dialog));
    // From here on FromDialog no longer recognises this handle.
    KVXDialogs().SetProcs(dialog, {});
    GuardProcedure([&] { self->Destroyed(); });
    // Cleared before the deletion, or the destructor would destroy the dialog a second time.
    self->dialog_ = nullptr;
    self->timer_ = 0;
    if (!self->modal_) delete self;
  });
}

void BaseKVXDialog::DestroyUnheard() noexcept {
  KVXDialogHandle dialog = std::exchange(dialog_, nullptr);
  timer_ = 0;
  // Once the suites are released no call can be made, so the handle is merely forgotten.
  if (!dialog || !AreKVXSuitesAcquired()) return;
  KVXDialogs().SetProcs(dialog, {});
  KVXDialogs().SetUserData(dialog, nullptr);
  KVXDialogs().Destroy(dialog);
}

}  // namespace Trellis
