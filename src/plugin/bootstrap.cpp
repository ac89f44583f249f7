#include "plugin/bootstrap.h"

#include "foundation/files/file_system.h"
#include "framework/core/error_reporter.h"
#include "framework/core/settings_folder.h"
#include "framework/dialogs/building/standard_classes.h"
#include "framework/dialogs/files/file_dialogs.h"
#include "framework/dialogs/input_state.h"
#include "framework/dialogs/kvx_values.h"
#include "plugin/startup.h"

namespace {

// With Shift or S the keys are what is left of the editor's shortcut for the export.
void OfferToErasePreferences() {
  if (!IsAltKeyDown() || !IsControlKeyDown() || IsShiftKeyDown() || KVXBasic().GetInput().character == 'S') return;
  ZString question =
      ZString::FromKey("$$$/Trimwell/Win/ZapPreferences=Are you sure you want to erase all preferences for '^1'?");
  question.ReplaceParam(1, ZString(GetPluginDisplayName()));
  const KVXText title("$$$/Trimwell/Win/ZapPreferencesTitle=Warning"), yes("$$$/Dialog/Yes=Yes"),
      no("$$$/Dialog/No=No");
  const char* const buttons[] = {yes.c_str(), no.c_str()};
  if (KVXBasic().Ask(kKVXAlertNote, title.c_str(), question.ToNativeString().c_str(), buttons, 2) != 0) return;
  if (const FilePath file = GetPreferencesFile(); Exists(file)) DeleteFile(file);
}

}  // namespace

Bootstrap::Bootstrap(VDPluginReference plugin, const VDBasicSuite* basic_suite, bool with_dialogs)
    : framework_(plugin, basic_suite) {
  RegisterFolders();
  try {
    if (with_dialogs) {
      dialog_suites_.emplace();
      RegisterStandardLayoutClasses();
      OfferToErasePreferences();
    }
    GetInitializers().StartUp();
  } catch (...) {
    UErrorDialog().ReportCurrentException();  // as long as there are texts for it
    throw;
  }
}

Bootstrap::~Bootstrap() {
  ForgetChosenFileTypes();
  try {
    if (dialog_suites_) ShowDeferredErrors();  // of a dialog's last procedures
    GetInitializers().ShutDown();
  } catch (...) {  // the export itself is done
  }
}
