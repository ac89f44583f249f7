#pragma once

#include "foundation/files/file_path.h"
#include "target_settings/color_table.h"

class SReadStream;
class SWriteStream;

// Palettes in files: the editor's colour tables (.act) and swatches (.aco), RIFF palettes (.pal) and those of GIF
// pictures. The extension tells the kind. A palette that can't be read, or saved, is an OperationFailedException that
// says why.
bool IsColorTableFile(const FilePath& path);
ColorTable LoadColorTableFile(const FilePath& path);

// As swatches when the extension says so, else as a colour table. An old file stays until the new one is whole.
void SaveColorTableFile(const FilePath& path, const ColorTable& colors);
