#pragma once

#include "foundation/files/file_path.h"
#include "webdoc/output/output_settings.h"

// Files beside the page that belong to no slice. Each replaces an older one as a whole.

// One transparent pixel, which empty cells and spacers stretch to their size.
void WriteSpacerGIF(const FilePath& path);

// The image behind the page; the empty path when the settings name none, or no picture that is there: they may
// come from somebody else's document, and what they name gets published.
FilePath FindBackgroundImage(const HTMLBackgroundSettings& settings);

// Puts a copy of it beside the page, which says no more beside the picture than the settings want of the other images;
// nothing happens when there is none, or when it lies at that place already. The copy may be written elsewhere at
// first.
void CopyBackgroundImage(const OutputSettings& settings, const FilePath& place, const FilePath& destination);
