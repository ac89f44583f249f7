#pragma once

#include <optional>

#include "api/basic_suite.h"
#include "framework/core/editor/plugin_framework_host.h"
#include "framework/dialogs/kvx_suites.h"

// Brings the plug-in up for one call of the editor and down again: the framework knows its host, every folder is
// registered, and preferences are loaded. They are saved at the end. With dialogs it holds the dialog manager's suites,
// and a user who starts it with Ctrl and Alt held is offered to erase the preferences.
class Bootstrap {
 public:
  Bootstrap(VDPluginReference plugin, const VDBasicSuite* basic_suite, bool with_dialogs = false);
  ~Bootstrap();
  Bootstrap(const Bootstrap&) = delete;
  Bootstrap& operator=(const Bootstrap&) = delete;

 private:
  TMWTrellisHost framework_;
  std::optional<StKVXSuites> dialog_suites_;
};
