/*
 * Holds the two pointers of the current call without owning them.
 */
#include "framework/core/editor/host_references.h"

#include "foundation/exceptions.h"

namespace {
VDPluginReference plugin_reference = nullptr;
const VDBasicSuite* current_basic_suite = nullptr;
}  // namespace

void SetPluginGlobals(VDPluginReference plugin, const VDBasicSuite* basic_suite) {
  plugin_reference = plugin;
  current_basic_suite = basic_suite;
}

VDPluginReference GetPluginReference() { return plugin_reference; }

const VDBasicSuite& GetBasicSuite() {
  // LSuite::Release catches this exception to learn that the editor is gone; GetPluginReference
  // just returns null.
  if (!current_basic_suite) NanoTrellis::ThrowNullPointerException();
  return *current_basic_suite;
}
