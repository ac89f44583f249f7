#include "host/export/plugin_library.h"

#include <dlfcn.h>

#include <fstream>

#include "host/export/plugin_description.h"
#include "host/failure.h"
#include "platform/standard_folders.h"

namespace {

std::string FindEntryName(const std::filesystem::path& library) {
  std::ifstream file(library, std::ios::binary);
  if (!file) throw Failure("the plug-in can't be loaded: " + library.string() + " can't be opened");
  try {
    return ReadEntryName(file);
  } catch (const Failure& failure) {
    throw Failure(library.string() + " isn't a plug-in: " + failure.what());
  }
}

}  // namespace

VDEntryPoint LoadPlugin(const std::filesystem::path& library) {
  const std::string entry_name = FindEntryName(library);
  void* handle = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (handle == nullptr) throw Failure(std::string("the plug-in can't be loaded: ") + dlerror());
  void* entry = dlsym(handle, entry_name.c_str());
  if (entry == nullptr) throw Failure(library.string() + " isn't a plug-in: it has no " + entry_name);
  return reinterpret_cast<VDEntryPoint>(entry);
}

std::filesystem::path GetPluginPath() {
  const std::filesystem::path folder = platform::GetProgramFolder();
  if (folder.empty()) throw Failure("/proc is missing here, as in a bare chroot: mount or bind it first");
  return folder / "trimwell-export.so";
}
