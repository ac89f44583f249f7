#include "host/export/plugin_library.h"

#include <dlfcn.h>

#include "host/failure.h"
#include "platform/standard_folders.h"

VDEntryPoint LoadPlugin(const std::filesystem::path& library) {
  void* handle = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (handle == nullptr) throw Failure(std::string("the plug-in can't be loaded: ") + dlerror());
  void* entry = dlsym(handle, kVDEntryPointName);
  if (entry == nullptr) throw Failure(library.string() + " isn't a plug-in: it has no " kVDEntryPointName);
  return reinterpret_cast<VDEntryPoint>(entry);
}

std::filesystem::path GetPluginPath() {
  return std::filesystem::path(platform::GetProgramFolder()) / "trimwell-export.so";
}
