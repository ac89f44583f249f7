#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "foundation/text/languages.h"

// Text in the 8-bit and double-byte code pages that old files and fonts name by number. What goes to the editor and the
// system is UTF-8 and needs none of this: see native_text.h.

constexpr int kSystemCodePage = -1;

// -1 and -2 stand for the code page of the user's language; any other number for itself.
int DefaultCodePage(int code_page = kSystemCodePage);

// The code page that is best for a character, and for most of a text's characters beyond ASCII.
int CodePageOfChar(char16_t character);
int GuessTextScript(std::u16string_view text);

// A text together with its form in a code page, which is guessed when none is named. A text that the code page can't
// hold comes as UTF-8.
class StNativeText {
 public:
  explicit StNativeText(std::u16string_view text, std::optional<int> code_page = {});

  int GetCodePage() const { return code_page_; }
  const std::string& GetText() const { return encoded_; }
  const std::u16string& GetUTF16() const { return text_; }
  std::string GetCountedText() const;  // a length byte, then the whole characters that fit into 255 bytes

 private:
  std::u16string text_;
  int code_page_;
  bool is_utf8_ = false;
  std::string encoded_;
};

// In the code pages of Chinese, Japanese and Korean a lead byte and the byte behind it are one character.
bool IsMultiByteLocale(LanguageID locale);
bool IsLeadByteForLocale(char byte, LanguageID locale);

enum class ByteKind { kSingle, kLead, kTrail };
ByteKind ByteKindAt(std::string_view text, size_t index, LanguageID locale);
inline bool IsLeadByteAt(std::string_view text, size_t index, LanguageID locale) {
  return ByteKindAt(text, index, locale) == ByteKind::kLead;
}
inline bool IsTrailByteAt(std::string_view text, size_t index, LanguageID locale) {
  return ByteKindAt(text, index, locale) == ByteKind::kTrail;
}

// The whole characters that fit into `limit` bytes.
std::string_view TruncateNativeText(std::string_view text, size_t limit, LanguageID locale);

// A single byte in the other case, where the code page has that.
char ToUpperByte(char byte, LanguageID locale);
char ToLowerByte(char byte, LanguageID locale);
