#pragma once

#include "api/basic_suite.h"

// What the editor handed over with the current call. Every call brings a new basic suite: set them anew each time, and
// clear them with nulls when the call ends.
void SetPluginGlobals(VDPluginReference plugin, const VDBasicSuite* basic_suite);

VDPluginReference GetPluginReference();

// Throws NanoTrellis::NullPointerException outside a call.
const VDBasicSuite& GetBasicSuite();
