#include "plugin/bootstrap.h"

#include "framework/core/string_file.h"
#include "platform/standard_folders.h"
#include "plugin/startup.h"

Bootstrap::Bootstrap(VDPluginReference plugin, const VDBasicSuite* basic_suite) : framework_(plugin, basic_suite) {
  LoadStringDictionary("TrimwellStrings.txt", platform::GetProgramFolder());
  RegisterFolders();
  GetInitializers().StartUp();
}

Bootstrap::~Bootstrap() {
  try {
    GetInitializers().ShutDown();
  } catch (...) {  // the export itself is done
  }
}
