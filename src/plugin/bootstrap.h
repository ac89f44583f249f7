#pragma once

#include "api/basic_suite.h"
#include "framework/core/plugin_framework_host.h"

// Brings the plug-in up for one call of the editor and down again: the framework knows its host, every folder is
// registered, and preferences are loaded. They are saved at the end.
class Bootstrap {
 public:
  Bootstrap(VDPluginReference plugin, const VDBasicSuite* basic_suite);
  ~Bootstrap();
  Bootstrap(const Bootstrap&) = delete;
  Bootstrap& operator=(const Bootstrap&) = delete;

 private:
  TMWTrellisHost framework_;
};
