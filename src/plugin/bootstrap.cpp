#include "plugin/bootstrap.h"

#include "framework/core/error_reporter.h"
#include "plugin/startup.h"

Bootstrap::Bootstrap(VDPluginReference plugin, const VDBasicSuite* basic_suite) : framework_(plugin, basic_suite) {
  RegisterFolders();
  try {
    GetInitializers().StartUp();
  } catch (...) {
    UErrorDialog().ReportCurrentException();  // as long as there are texts for it
    throw;
  }
}

Bootstrap::~Bootstrap() {
  try {
    GetInitializers().ShutDown();
  } catch (...) {  // the export itself is done
  }
}
