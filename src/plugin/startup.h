#pragma once

#include "foundation/initializer.h"

// Has every folder add what it brings to the others: kinds of layers, renderers, formats. In the first run of the
// process; again does no harm.
void RegisterFolders();

// What each run of the plug-in loads at its start and saves at its end.
InitializerList& GetInitializers();
