#pragma once

#include <cstdint>
#include <functional>

#include "foundation/files/file_path.h"
#include "foundation/initializer.h"
#include "framework/core/properties/property_scope.h"

// Replaces the scope's values by those of a file. A missing file, one of another kind and one of another version leave
// the scope empty; a damaged one throws and leaves it as it was.
void ReadPropertiesFromFile(PropertyScope& scope, const FilePath& path, int32_t version);
// Writes a whole new file or leaves the old one.
void WritePropertiesToFile(const PropertyScope& scope, const FilePath& path, int32_t version);

// A file that several runs share. One that is missing or can't be reached now counts as empty; one that can't be read
// is kept under another name.
ValueDictionary LoadProperties(const FilePath& path, int32_t version);
// Puts only what differs between the two into the file. It may have changed since it was read: of several open windows
// each keeps its own choices.
void WriteChangedProperties(const ValueDictionary& before, const ValueDictionary& after, const FilePath& path,
                            int32_t version);

// Renames a file that can't be read, so that it isn't overwritten; false when it stays.
bool SetDamagedFileAside(const FilePath& path);

// Loads the global properties from the preferences file at the start, gives those that are missing their defaults, and
// saves at the end what has changed. Trouble with that file never stops a start: it then begins with the defaults, and
// a damaged file is kept under another name.
SInitializer MakePropertyInitializer(const std::function<void(PropertyScope&)>& fill_missing = {});
