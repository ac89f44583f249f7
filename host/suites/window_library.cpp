#include "host/suites/window_library.h"

#include <dlfcn.h>

#include <cstdlib>

#include "host/failure.h"
#include "host/window/module.h"
#include "platform/standard_folders.h"

namespace {

FindWindowSuite find_suite = nullptr;

bool HasDisplay() {
  for (const char* variable : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
    if (const char* value = std::getenv(variable); value != nullptr && *value != 0) return true;
  return false;
}

}  // namespace

void LoadWindowModule(const std::filesystem::path& library, bool (*is_interrupted)()) {
  if (!HasDisplay()) throw Failure("there is no display for a window: neither DISPLAY nor WAYLAND_DISPLAY is set");
  void* handle = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
  void* open = handle == nullptr ? nullptr : dlsym(handle, kOpenWindowModuleName);
  if (open == nullptr) throw Failure(std::string("the window module can't be loaded: ") + dlerror());
  find_suite = reinterpret_cast<decltype(&OpenWindowModule)>(open)(is_interrupted);
}

std::filesystem::path GetWindowModulePath() {
  return std::filesystem::path(platform::GetProgramFolder()) / "trimwell-window.so";
}

const void* FindSuiteOfWindow(const char* name, int32_t version) {
  return find_suite == nullptr ? nullptr : find_suite(name, version);
}
