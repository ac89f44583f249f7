#pragma once

#include <string>

#include "foundation/files/file_path.h"

// The address of a file or folder, as a browser takes it: "file:///pages/my%20page.html".
std::string PathToFileURL(const FilePath& path);
