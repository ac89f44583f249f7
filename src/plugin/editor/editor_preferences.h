#pragma once

#include "plugin/editor/host_document_records.h"

// Takes over what the editor decides about every export: how the frames of an animation are cut down, and whether
// colours are converted to sRGB. Frames are cut down unless it says no. Slices are drawn as it draws them, and as lines
// alone when it doesn't tell.
void TakeOverEditorPreferences(const HostDocumentRecords& editor);
