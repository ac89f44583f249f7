#pragma once

#include <filesystem>
#include <vector>

#include "host/documents/picture.h"

// Opens a PNG or JPEG file, whatever its name. Transparent pixels still have the colours of the file. Throws a Failure
// that names it when it is missing, damaged, incomplete or of another kind.
Picture ReadPicture(const std::filesystem::path& path, DeepColors deep_colors = DeepColors::kBecomeSRGB);

// The same for many files, several at a time.
std::vector<Picture> ReadPictures(const std::vector<std::filesystem::path>& paths, DeepColors deep_colors);
