#include "plugin/bootstrap.h"

#include "plugin/startup.h"

Bootstrap::Bootstrap(VDPluginReference plugin, const VDBasicSuite* basic_suite) : framework_(plugin, basic_suite) {
  RegisterFolders();
  GetInitializers().StartUp();
}

Bootstrap::~Bootstrap() {
  try {
    GetInitializers().ShutDown();
  } catch (...) {  // the export itself is done
  }
}
