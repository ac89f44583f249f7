#pragma once

#include "foundation/files/file_path.h"
#include "foundation/values/rgb_color.h"
#include "framework/core/property_scope.h"

// Colours and paths as properties. The getters answer false when there is no such property.

// Stored as 4 bytes: blue, green, red, alpha.
bool GetPixelProperty(const PropertyScope& scope, Atom key, NativeQuad& pixel);
void SetPixelProperty(PropertyScope& scope, Atom key, NativeQuad pixel);
bool GetColorProperty(const PropertyScope& scope, Atom key, RGBColor& color);
void SetColorProperty(PropertyScope& scope, Atom key, const RGBColor& color);

bool GetFilePathProperty(const PropertyScope& scope, Atom key, FilePath& path);
bool GetDirectoryPathProperty(const PropertyScope& scope, Atom key, DirectoryPath& path);
void SetPathProperty(PropertyScope& scope, Atom key, const FilePath& path);  // a file's or a folder's
