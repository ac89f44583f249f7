/*
 * Acquires and releases the six suites as one set and hands out their procedures. The flag
 * `acquired` covers the whole set, so repeated calls of either function do nothing. While the
 * suites are held, platform messages go to ShowAlert, which needs the basic suite itself; the
 * earlier handler is kept and put back on release.
 */
#include "framework/dialogs/kvx_suites.h"

#include <array>
#include <utility>

#include "framework/core/editor/host_suite.h"
#include "framework/dialogs/framework_constants.h"
#include "framework/dialogs/kvx_values.h"
#include "framework/dialogs/pictures/picture_notes.h"
#include "platform/desktop.h"

namespace {

// Unlike other suites these never acquire themselves: a run without a window must not wake the dialog manager.
template <class Procedures>
class HeldSuite : public LSuite {
 public:
  using LSuite::LSuite;

  // The accessors below all come through here, so using a suite that isn't held throws instead of
  // following a null pointer.
  const Procedures& Get() const { return *ThrowIfNull(static_cast<const Procedures*>(procedures_)); }
};

HeldSuite<KVXDialogSuite> dialogs(kKVXDialogSuiteName, kKVXDialogSuiteVersion, {sizeof(KVXDialogSuite)});
HeldSuite<KVXItemSuite> items(kKVXItemSuiteName, kKVXItemSuiteVersion, {sizeof(KVXItemSuite)});
HeldSuite<KVXImageSuite> images(kKVXImageSuiteName, kKVXImageSuiteVersion, {sizeof(KVXImageSuite)});
// The size given ends just before IsUserWaiting, so it doesn't cover that member or those after
// it. The drawer suite does the same at DrawThemed.
HeldSuite<KVXBasicSuite> basic(kKVXBasicSuiteName, kKVXBasicSuiteVersion, {offsetof(KVXBasicSuite, IsUserWaiting)});
HeldSuite<KVXListSuite> lists(kKVXListSuiteName, kKVXListSuiteVersion, {sizeof(KVXListSuite)});
HeldSuite<KVXDrawerSuite> drawers(kKVXDrawerSuiteName, kKVXDrawerSuiteVersion, {offsetof(KVXDrawerSuite, DrawThemed)});
constexpr std::array<LSuite*, 6> kSuites = {&dialogs, &items, &images, &basic, &lists, &drawers};

bool acquired = false;
platform::MessageHandler handler_before;

void ShowAlert(platform::MessageKind kind, const std::string& title, const std::string& text) {
  // Indexed by the numeric value of the kind, so the order must follow that of MessageKind, with
  // values from 0 to 2.
  constexpr int32_t kAlertKinds[] = {kKVXAlertNote, kKVXAlertWarning, kKVXAlertError};
  const KVXText ok("$$$/Dialog/OK=OK");
  const char* const button = ok.c_str();
  KVXBasic().Ask(kAlertKinds[int(kind)], title.c_str(), text.c_str(), &button, 1);  // a plain alert takes no title
}

}  // namespace

void AcquireKVXSuites() {
  if (acquired) return;
  try {
    for (LSuite* suite : kSuites) suite->Acquire();
    RegisterMetricConstants();
  } catch (...) {
    // Goes through the whole set, including suites that the loop above never reached. `acquired`
    // is still false, so a later call starts afresh.
    for (LSuite* suite : kSuites) suite->Release();
    throw;
  }
  acquired = true;
  handler_before = platform::SetMessageHandler(ShowAlert);
}

void ReleaseKVXSuites() noexcept {
  if (!acquired) return;
  ForgetAllPictureNotes();  // they own icons
  // The handler goes back before the suites do; otherwise a message in between would reach
  // ShowAlert without a basic suite to ask.
  platform::SetMessageHandler(std::exchange(handler_before, {}));
  acquired = false;
  for (LSuite* suite : kSuites) suite->Release();
}

bool AreKVXSuitesAcquired() { return acquired; }

const KVXDialogSuite& KVXDialogs() { return dialogs.Get(); }
const KVXItemSuite& KVXItems() { return items.Get(); }
const KVXListSuite& KVXLists() { return lists.Get(); }
const KVXDrawerSuite& KVXDrawers() { return drawers.Get(); }
const KVXImageSuite& KVXImages() { return images.Get(); }
const KVXBasicSuite& KVXBasic() { return basic.Get(); }

void ThrowKVXErr(VDError code) {
  try {
    ThrowQZErr(code);
  } catch (const QZErrException&) {
    throw KVXErrException(code);
  }
}
