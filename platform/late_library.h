// Libraries of the system that few exports need. They aren't linked, so that the others don't wait for them to load.
#pragma once

#include <dlfcn.h>

namespace platform {

// Null where the system lacks it.
inline void* LoadLateLibrary(const char* file_name) { return dlopen(file_name, RTLD_LAZY | RTLD_LOCAL); }

}  // namespace platform

// The function `name` of such a library, with the type that its header declares.
#define LATE_FUNCTION(library, name) reinterpret_cast<decltype(&name)>(dlsym(library, #name))
