// Tells the leak sanitiser of the libraries that keep memory to the end. One file of a test program includes this.
#pragma once

// The library that finds fonts keeps its configuration in a form that the leak sanitiser can't follow, and the
// one beneath Qt's event loops does the same with its caches for threads.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libglib-2.0";
}
