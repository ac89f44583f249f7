#pragma once

#include <span>
#include <vector>

#include "foundation/files/file_path.h"
#include "target_settings/color_tables/color_table.h"

// Palettes in files: the editor's colour tables (.act) and swatches (.aco), RIFF palettes (.pal) and those of GIF
// pictures. The extension tells the kind. A palette that can't be read, or saved, is an OperationFailedException that
// says why.
bool IsColorTableFile(const FilePath& path);
ColorTable LoadColorTableFile(const FilePath& path);
// Appends the colours, also more swatches than a table holds, and answers how many. A failure appends none.
size_t LoadColorList(const FilePath& path, std::vector<NativeQuad>& list);

// Saves swatches when the extension says so, else a colour table. An old file stays until the new one is whole.
void SaveColorTableFile(const FilePath& path, const ColorTable& colors);
void SaveSwatchFile(std::span<const NativeQuad> colors, const FilePath& path);
