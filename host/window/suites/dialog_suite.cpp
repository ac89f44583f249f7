#include "host/window/dialog.h"
#include "host/window/items/item.h"
#include "host/window/suites/forward.h"
#include "host/window/suites/suites.h"
#include "host/window/timers.h"

namespace window {
namespace {

KVXDialogHandle Create(const char* title, int32_t width, int32_t height, bool resizable) {
  return new Dialog(ToQt(title), QSize(width, height).expandedTo({0, 0}), resizable);
}

void SetTitle(Dialog& dialog, const QString& title) { dialog.window()->setWindowTitle(title); }
void SetMinSize(Dialog& dialog, int32_t width, int32_t height) { dialog.SetMinSize({width, height}); }

Item* NextItem(Dialog& dialog, KVXItemHandle item) { return dialog.NextItem(static_cast<Item*>(item)); }

int32_t StartDialogTimer(Dialog& dialog, int32_t milliseconds, KVXTimerProc proc, void* user_data) {
  if (proc == nullptr) return 0;
  return StartTimer(dialog, milliseconds, [&dialog, proc, user_data] { return proc(&dialog, user_data); });
}

}  // namespace

const KVXDialogSuite kDialogSuite = {
    .size = sizeof(KVXDialogSuite),
    .version = kKVXDialogSuiteVersion,
    .Create = Create,
    .Destroy = Forward<Dialog, &Dialog::Destroy>,
    .RunModal = Forward<Dialog, &Dialog::RunModal>,
    .EndModal = Forward<Dialog, &Dialog::EndModal>,
    .Show = Forward<Dialog, &Dialog::Show>,
    .IsActive = Forward<Dialog, &Dialog::IsActive>,
    .SetTitle = Forward<Dialog, SetTitle>,
    .SetBounds = Forward<Dialog, &Dialog::SetBounds>,
    .GetBounds = Forward<Dialog, &Dialog::GetBounds>,
    .SetMinSize = Forward<Dialog, SetMinSize>,
    .SetProcs = Forward<Dialog, &Dialog::procs>,
    .GetProcs = Forward<Dialog, &Dialog::procs>,
    .SetUserData = Forward<Dialog, &Dialog::user_data>,
    .GetUserData = Forward<Dialog, &Dialog::user_data>,
    .DefaultTrack = [](KVXDialogHandle, const KVXTracker*) { return false; },
    .DefaultNotify = [](KVXDialogHandle, const KVXNotifier*) {},
    .FindItem = Forward<Dialog, &Dialog::FindItem>,
    .NextItem = Forward<Dialog, NextItem>,
    .SetDefaultItem = Forward<Dialog, &Dialog::SetDefaultItem>,
    .GetDefaultItem = Forward<Dialog, &Dialog::default_item>,
    .SetCancelItem = Forward<Dialog, &Dialog::cancel_item>,
    .GetCancelItem = Forward<Dialog, &Dialog::cancel_item>,
    .Update = Forward<Dialog, &Dialog::Update>,
    .StartTimer = Forward<Dialog, StartDialogTimer>,
    .StopTimer = [](KVXDialogHandle, int32_t timer) { StopTimer(timer); },
};

}  // namespace window
