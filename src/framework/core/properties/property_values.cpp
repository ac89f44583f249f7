/*
 * Translates colours, paths and texts into values that a scope can store, and back. Getters ask
 * HasProperty first, so a missing property leaves the caller's variable untouched. Pixels and
 * paths are stored as bytes and texts as Unicode values, so each must be read by the matching
 * getter. The copying functions at the end differ in what they do when the source has no such
 * property.
 */
#include "framework/core/properties/property_values.h"

#include "foundation/exceptions.h"
#include "foundation/files/path_block.h"

namespace {

MemBlock ToBlock(const ByteArray& data) {
  return MemBlock(std::vector<uint8_t>(data.GetBytes().begin(), data.GetBytes().end()));
}

// Puts the separator only between texts: "a", "b" and "c" with ", " give "a, b, c", one text stays
// as it is, and an empty list gives an empty string. The get function decides which kind of text
// is read from each value.
template <class Character, class GetText>
std::basic_string<Character> Join(const ValueList& texts, std::basic_string_view<Character> separator, GetText get) {
  std::basic_string<Character> joined;
  for (size_t i = 0; i < texts.GetCount(); ++i) {
    if (i > 0) joined += separator;
    joined += get(texts.Get(i));
  }
  return joined;
}

}  // namespace

bool GetPixelProperty(const PropertyScope& scope, Atom key, NativeQuad& pixel) {
  if (!scope.HasProperty(key)) return false;
  const ByteArray data = scope.GetData(key);
  // Must come before the bytes are indexed: data of any other length fails here instead of being
  // read beyond its end.
  NanoTrellis::Require(data.GetSize() == 4);
  const std::span<const uint8_t> bytes = data.GetBytes();
  // The order must match SetPixelProperty. Opaque red, for example, is stored as 0, 0, 255, 255.
  pixel = {.blue = bytes[0], .green = bytes[1], .red = bytes[2], .alpha = bytes[3]};
  return true;
}

void SetPixelProperty(PropertyScope& scope, Atom key, NativeQuad pixel) {
  scope.SetData(key, ByteArray(std::vector<uint8_t>{pixel.blue, pixel.green, pixel.red, pixel.alpha}));
}

bool GetColorProperty(const PropertyScope& scope, Atom key, RGBColor& color) {
  NativeQuad pixel;
  if (!GetPixelProperty(scope, key, pixel)) return false;
  color = RGBColor(pixel);
  return true;
}

void SetColorProperty(PropertyScope& scope, Atom key, const RGBColor& color) {
  SetPixelProperty(scope, key, color.ToPixel());
}

bool GetFilePathProperty(const PropertyScope& scope, Atom key, FilePath& path) {
  if (!scope.HasProperty(key)) return false;
  path = FilePathFromUTF8Block(ToBlock(scope.GetData(key)));
  return true;
}

bool GetDirectoryPathProperty(const PropertyScope& scope, Atom key, DirectoryPath& path) {
  if (!scope.HasProperty(key)) return false;
  path = DirectoryPathFromUTF8Block(ToBlock(scope.GetData(key)));
  return true;
}

void SetPathProperty(PropertyScope& scope, Atom key, const FilePath& path) {
  scope.SetData(key, FilePathToValue(path).GetByteArray());
}

Value FilePathToValue(const FilePath& path) { return ByteArray(PathToUTF8Block(path)->GetBytes()); }

FilePath ValueToFilePath(const Value& value) {
  return value.GetType() == ValueType::kBytes ? FilePathFromUTF8Block(ToBlock(value.GetByteArray())) : FilePath();
}

bool GetScopeZString(const PropertyScope& scope, Atom key, ZString& text) {
  if (!scope.HasProperty(key)) return false;
  text = ZString(scope.GetUnicodeString(key));
  return true;
}

void SetScopeZString(PropertyScope& scope, Atom key, const ZString& text) {
  scope.SetValue(key, text.GetUnicodeString());
}

void SetScopeZStringIfChanged(PropertyScope& scope, Atom key, const ZString& text) {
  // An empty text for a missing property is no change, so the property stays missing.
  if (scope.GetUnicodeString(key) != text.GetUnicodeString()) SetScopeZString(scope, key, text);
}

void SetIntegerPropertyIfChanged(PropertyScope& scope, Atom key, int32_t number) {
  // For a missing key the comparison itself stores 0 and tells the listeners. Setting 5 then sends
  // two messages, one for 0 and one for 5, while setting 0 sends just the first.
  if (scope.GetIntegerOrZero(key) != number) scope.SetInteger(key, number);
}

void SetBooleanPropertyIfChanged(PropertyScope& scope, Atom key, bool truth) {
  // The truth value becomes a whole number, which GetBoolean accepts as well.
  SetIntegerPropertyIfChanged(scope, key, truth);
}

void CopyProperty(const PropertyScope& from, PropertyScope& to, Atom key) {
  // Without a source value the target keeps what it has, unlike in CopyPropertyOrDefault, which
  // overwrites it with the default.
  if (from.HasProperty(key)) to.SetValue(key, from.GetValue(key));
}

void CopyPropertyOrDefault(const PropertyScope& from, PropertyScope& to, Atom key, const Value& missing) {
  to.SetValue(key, from.GetValue(key, missing));
}

void CopyScopeZString(const PropertyScope& from, PropertyScope& to, Atom key, const ZString& missing) {
  to.SetValue(key, from.GetUnicodeString(key, missing.GetUnicodeString()));
}

void CopyIntegerProperty(PropertyScope& from, PropertyScope& to, Atom key, int32_t missing) {
  // The source is not const because a missing property is stored there too, and its listeners are
  // told before those of the target.
  to.SetInteger(key, from.GetOrStoreInteger(key, missing));
}

void CopyPropertyTree(const PropertyScope& from, Atom from_key, PropertyScope& to, Atom to_key) {
  // A named source must exist and be a dictionary, since a void value can't be read as one.
  const ValueDictionary tree = from_key.GetText().empty() ? from.GetValues() : from.GetValue(from_key).GetDictionary();
  if (!to_key.GetText().empty()) return to.SetValue(to_key, tree);
  // Sets the entries one by one, since a scope's top has no key to store under. {x: 1, y: 2}
  // becomes the properties x and y, each with its own messages.
  for (const auto& [key, value] : tree) to.SetValue(key, value);
}

std::string JoinValueList(const ValueList& texts, std::string_view separator) {
  return Join(texts, separator, [](const Value& text) { return text.GetStdString(); });
}

std::u16string JoinValueList(const ValueList& texts, std::u16string_view separator) {
  return Join(texts, separator, [](const Value& text) { return text.GetString().UTF16(); });
}
