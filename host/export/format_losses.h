#pragma once

#include <span>

#include "host/export/export_request.h"
#include "host/suites/save_session.h"

// A format that was chosen for another picture, or before this one had frames or transparent parts, can lose them.
// Names the slices that do.
void WarnOfLosses(const Document& document, std::span<const ImageFormat> images, const ExportWatcher& watcher);
