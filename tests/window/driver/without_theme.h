#pragma once

#include <string_view>

#include "api/basic_suite.h"
#include "api/kvx_drawer.h"

// The suites of `editor`, with a dialog manager that lends no look. One editor at a time.
inline const VDBasicSuite& WithoutTheme(const VDBasicSuite& editor) {
  static VDBasicSuite original, changed;
  static KVXDrawerSuite drawers;
  changed = original = editor;
  changed.AcquireSuite = [](const char* name, int32_t version, const void** suite) {
    const VDError error = original.AcquireSuite(name, version, suite);
    if (std::string_view(name) == kKVXDrawerSuiteName) {
      drawers = *static_cast<const KVXDrawerSuite*>(*suite);
      drawers.DrawThemed = nullptr;
      *suite = &drawers;
    }
    return error;
  };
  return changed;
}
