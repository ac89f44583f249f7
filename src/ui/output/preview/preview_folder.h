#pragma once

#include <string>

#include "foundation/files/file_path.h"

class CImageDocument;

// Where files go that are only shown to another program. They stay for a day: it may read them at any time.

std::string GetPreviewStem(const CImageDocument& document);  // its output name without the extension

// A new, empty folder in the plug-in's private temporary one: "photo.tmp", then "photo_001.tmp" and so on.
DirectoryPath MakePreviewFolder(const std::string& stem);
