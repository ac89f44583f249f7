#pragma once

#include "foundation/files/file_path.h"
#include "webdoc/output/output_settings.h"

// Where the page of an export goes: the name that the user chose, with the extension that the settings want for pages.
// It gets a number when it is taken and the settings number images as well.
FilePath PlanPagePath(const FilePath& destination, const HTMLSettings& settings);
