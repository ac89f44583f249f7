#pragma once

#include <span>

#include "foundation/files/file_path.h"
#include "framework/dialogs/kvx_values.h"
#include "target_settings/color_tables/color_table.h"

// The file dialogs of palettes. Each answers whether the user confirmed; a failure to write reaches the caller.

DirectoryPath GetColorTableFolder();  // where the user's palettes are kept; may be empty
bool OpenColorTableDialog(const KVXText& title, const DirectoryPath& folder, FilePath& file);
bool SaveColorTable(const ColorTable& colors);  // the file then is one of the palettes that are known by name
bool SaveSwatches(std::span<const NativeQuad> colors);
