#pragma once

#include <span>

#include "host/export/export_request.h"

// A format that was chosen for another picture, or before this one had frames or transparent parts, can lose them.
// Names the slices that do, with formats as kVDPropertyImageFormats tells them.
void WarnOfLosses(const Document& document, std::span<const int32_t> image_formats, const ExportWatcher& watcher);
