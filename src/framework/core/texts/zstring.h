#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "foundation/text/string_key.h"
#include "foundation/text/string_pair.h"
#include "foundation/text/unicode_string.h"

// A text as the user sees it. A wide text is the text itself; a narrow one is a key that is looked up in the string
// dictionary, so it comes in through FromKey. Copies share the text.
class ZString {
 public:
  ZString() = default;
  explicit ZString(const NanoTrellis::UnicodeString& text) : text_(text) {}

  // "$$$/Path/None=<None>": the translation or the text after the equals sign.
  static ZString FromKey(std::string_view key_text);
  static ZString FromKey(const char* key_text) { return FromKey(std::string_view(key_text)); }
  // The same with the key's parameters in place. They are filled in one after the other, so that a parameter which
  // itself holds "^1" gets the next one in: pass names of files and layers last.
  static ZString FromKey(const NanoTrellis::StringKey& key);
  static ZString FromKey(std::string_view key_text, std::initializer_list<ZString> params);  // for ^1, ^2 and so on
  static ZString FromInteger(int64_t number);
  static ZString FromNativeBytes(std::string_view text);
  static ZString FromStringPair(const SStringPair& pair);

  const NanoTrellis::UnicodeString& GetUnicodeString() const { return text_; }
  const std::u16string& ToStdWString() const { return text_.UTF16(); }
  const std::string& ToNativeString() const { return text_.UTF8(); }
  SStringPair ToStringPair() const { return {text_, text_.UTF8()}; }

  size_t GetLength() const { return text_.GetLength(); }
  bool IsEmpty() const { return text_.IsEmpty(); }
  bool ContainsChar(char16_t unit) const { return ToStdWString().find(unit) != std::u16string::npos; }
  size_t GetNativeLength() const { return ToNativeString().size(); }  // in bytes

  // Below 0, 0 or above 0: the order in which people of the user's language look for texts.
  int Compare(const ZString& other) const;

  // Takes the last full stop and what follows away, and tells whether there was one.
  bool RemoveExtension();

  // Replaces every ^n, with n from 0 to 9, and tells how many there were.
  size_t ReplaceParam(int n, const ZString& text);
  size_t CountParam(int n) const;
  bool HasParam(int n) const { return CountParam(n) > 0; }

  // Takes away the dots at the end that tell that a command asks something: the one character, then the three.
  void RemoveEllipsis();

  // Copies as many whole characters as fit beside the terminating 0, or the length byte; nothing into an empty buffer.
  void CopyToUnicodeBuffer(std::span<char16_t> buffer) const;
  void CopyToCString(std::span<char> buffer) const;
  void CopyToPascalString(std::span<uint8_t> buffer) const;

  friend bool operator==(const ZString&, const ZString&) = default;

 private:
  NanoTrellis::UnicodeString text_;
};

inline bool IsLocalisationKey(std::string_view text) { return text.starts_with("$$$"); }
