#pragma once

#include <cstdint>
#include <span>

#include "foundation/files/file_path.h"
#include "foundation/initializer.h"
#include "framework/core/properties/property_scope.h"

// Replaces the scope's values by those of a file. A missing file, one of another kind and one of another version leave
// the scope empty; a damaged one throws and leaves it as it was.
void ReadPropertiesFromFile(PropertyScope& scope, const FilePath& path, int32_t version);
// The same for the bytes of such a file, for those who mustn't take one that can't be reached now for a damaged one.
void ReadProperties(PropertyScope& scope, std::span<const uint8_t> bytes, int32_t version);

// Writes a whole new file or leaves the old one.
void WritePropertiesToFile(PropertyScope& scope, const FilePath& path, int32_t version);

// Renames a file that can't be read, so that it isn't overwritten; false when it stays.
bool SetDamagedFileAside(const FilePath& path);

// Loads the global properties from the preferences file at the start and saves them there at the end, if they changed.
// Trouble with that file never stops a start: it then begins with the defaults, and a damaged file is kept under
// another name.
SInitializer MakePropertyInitializer();
