#pragma once

#include <string>

#include "foundation/files/file_path.h"
#include "target_settings/format_capabilities.h"

class CImageDocument;
class LProgressScope;

// Writes the page and the images that a save of all slices would give into a new temporary folder, and answers the
// page. It also tells the picture's facts and lists itself. The editor's document and the save choices play no part.
FilePath WritePreviewPage(CImageDocument& document, LProgressScope& progress);

// What the images of a preview are called after: "photo.gif" for the page "photo.html".
std::string MakePreviewImageName(FileFormat format, const std::string& page_name);
