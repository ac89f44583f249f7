#pragma once

#include <string>

#include "foundation/files/file_path.h"

class CImageDocument;
class LProgressScope;
class TargetSettings;

// Writes the optimised picture into a new temporary folder and answers its file; of layers that are exported one by
// one, the first one's. The empty path when there is none. The document stays as it is.
FilePath ExportImageForEmulation(CImageDocument& document, LProgressScope& progress);

// The line that has the device emulator show a file that was written with these settings, in UTF-8. Empty for an SVG
// profile that it doesn't know.
std::string MakeEmulationScript(const FilePath& file, const TargetSettings& settings);
