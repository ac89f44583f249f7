// From what the plug-in has recorded to what its user said. The plug-in knows percentages, as editors do.
#pragma once

#include "host/export/export_settings.h"

// Adds the size in pixels that was asked for, unless it was changed in the window.
void RecordSize(const Document& document, const ExportSettings& settings, EditorDescriptor& recorded);
