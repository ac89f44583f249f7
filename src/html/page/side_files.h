#pragma once

#include <string>

#include "foundation/files/file_path.h"
#include "webdoc/output/output_settings.h"

// Files beside the page that belong to no slice. Each replaces an older one as a whole.

// One transparent pixel, which empty cells and spacers stretch to their size.
void WriteSpacerGIF(const FilePath& path);

// The image behind the page; the empty path when the settings name none, or no picture that is there: they may
// come from somebody else's document, and what they name gets published.
FilePath FindBackgroundImage(const HTMLBackgroundSettings& settings);

// From the page to a picture that it shows where it lies. No visitor can follow a whole path, which also tells how the
// author's folders are called.
std::string FindWayToPicture(const FilePath& page, const FilePath& picture);

// Tells the user, once a page is saved, when visitors won't see the picture behind it, or can read notes in it. Within
// the current folder page and picture are taken to be published together. `copy` is the one beside the page, if any.
void WarnOfBackground(const OutputSettings& settings, const FilePath& page, const FilePath& copy);

// Puts a copy of it beside the page, which says no more beside the picture than the settings want of the other images;
// nothing happens when there is none, or when it lies at that place already. The copy may be written elsewhere at
// first.
void CopyBackgroundImage(const OutputSettings& settings, const FilePath& place, const FilePath& destination);
