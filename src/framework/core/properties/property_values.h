#pragma once

#include <string>
#include <string_view>

#include "foundation/files/file_path.h"
#include "foundation/values/rgb_color.h"
#include "framework/core/properties/property_scope.h"
#include "framework/core/texts/zstring.h"

// Colours, paths and texts as properties. The getters answer false when there is no such property.

// Stored as 4 bytes: blue, green, red, alpha.
bool GetPixelProperty(const PropertyScope& scope, Atom key, NativeQuad& pixel);
void SetPixelProperty(PropertyScope& scope, Atom key, NativeQuad pixel);
bool GetColorProperty(const PropertyScope& scope, Atom key, RGBColor& color);
void SetColorProperty(PropertyScope& scope, Atom key, const RGBColor& color);

bool GetFilePathProperty(const PropertyScope& scope, Atom key, FilePath& path);
bool GetDirectoryPathProperty(const PropertyScope& scope, Atom key, DirectoryPath& path);
void SetPathProperty(PropertyScope& scope, Atom key, const FilePath& path);  // a file's or a folder's
Value FilePathToValue(const FilePath& path);
FilePath ValueToFilePath(const Value& value);  // empty for anything but bytes

bool GetScopeZString(const PropertyScope& scope, Atom key, ZString& text);
void SetScopeZString(PropertyScope& scope, Atom key, const ZString& text);

// Nobody is told when the property has that value already. A missing one counts as the empty text, or is made 0 first.
void SetScopeZStringIfChanged(PropertyScope& scope, Atom key, const ZString& text);
void SetIntegerPropertyIfChanged(PropertyScope& scope, Atom key, int32_t number);
void SetBooleanPropertyIfChanged(PropertyScope& scope, Atom key, bool truth);  // stores 0 or 1

// These copy between scopes, as a dialog does that works on a scope of its own until OK.
void CopyProperty(const PropertyScope& from, PropertyScope& to, Atom key);  // when it is there
void CopyPropertyOrDefault(const PropertyScope& from, PropertyScope& to, Atom key, const Value& missing);
void CopyScopeZString(const PropertyScope& from, PropertyScope& to, Atom key, const ZString& missing = {});
void CopyIntegerProperty(PropertyScope& from, PropertyScope& to, Atom key, int32_t missing);  // both get `missing`
// A dictionary of properties. The key "" stands for the top of a scope, whose other properties then stay.
void CopyPropertyTree(const PropertyScope& from, Atom from_key, PropertyScope& to, Atom to_key);

// The narrow, or the Unicode, texts of a list as one.
std::string JoinValueList(const ValueList& texts, std::string_view separator);
std::u16string JoinValueList(const ValueList& texts, std::u16string_view separator);
