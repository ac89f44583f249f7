#pragma once

#include "foundation/files/file_path.h"

// Moves a file or folder to the desktop's trash (by the rules of freedesktop.org), from where the user can put it back.
// A failure leaves it in its place: SystemErrorException, or a file exception.
void MoveToRecycleBin(const FilePath& path);
