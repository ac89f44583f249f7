/*
 * Reads string files into a table of translations and answers lookups by key, with a second table
 * for the texts that the keys bring along. AddFile decodes the bytes, resolves quotes and
 * backslashes while it splits the lines, and hands each line that isn't empty to AddLine. Texts
 * from files and from keys pass through the same caret decoding before they are stored. One mutex
 * guards both tables.
 */
#include "framework/core/texts/string_dictionary.h"

#include <algorithm>

#include "foundation/byte_order.h"
#include "foundation/text/native_text.h"
#include "foundation/text/number_parsing.h"
#include "platform/text/text_bytes.h"

using NanoTrellis::UnicodeString;

namespace {

struct Escape {
  char16_t letter;
  char16_t character;
};

// The entry for the caret makes "^^" write a single one. Digits must stay out of this table, or
// the places of parameters would be lost.
constexpr Escape kEscapes[] = {
    {u'r', u'\r'},     {u'n', u'\n'},     {u'B', u'\u2022'}, {u'C', u'\u00A9'}, {u'D', u'\u00B0'}, {u'I', u'\u2206'},
    {u'R', u'\u00AE'}, {u'S', u'\u2211'}, {u'T', u'\u2122'}, {u'!', u'\u00AC'}, {u'{', u'\u2018'}, {u'}', u'\u2019'},
    {u'[', u'\u201C'}, {u']', u'\u201D'}, {u'e', u'\u00E9'}, {u'E', u'\u00EA'}, {u'd', u'\u0394'}, {u'.', u'.'},
    {u'L', u'\\'},     {u'V', u'|'},      {u'#', u'\u2318'}, {u'`', u'`'},      {u'^', u'^'},
};

std::u16string DecodeFile(std::span<const uint8_t> bytes) {
  // The mark is loaded as little-endian, so the bytes FF FE give 0xFEFF and FE FF give 0xFFFE,
  // which means big-endian units. Input shorter than two bytes has no mark.
  uint16_t mark = bytes.size() >= 2 ? LoadLittle<uint16_t>(bytes.data()) : 0;
  if (mark != 0xFEFF && mark != 0xFFFE) {
    std::string_view text = platform::AsText(bytes);
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    return NativeToWString(text);
  }
  std::u16string text;
  // Starts behind the mark; an odd byte at the end is left out.
  for (size_t at = 2; at + 1 < bytes.size(); at += 2) {
    const uint8_t* unit = &bytes[at];
    text += char16_t(mark == 0xFEFF ? LoadLittle<uint16_t>(unit) : LoadBig<uint16_t>(unit));
  }
  return text;
}

char16_t AfterBackslash(char16_t character) {
  switch (character) {
    case u'b':
      return u'\b';
    case u'n':
      return u'\n';
    case u'r':
      return u'\r';
    case u't':
      return u'\t';
    default:
      // Any other character stands for itself, which is how an escaped quote or backslash gets
      // into the text.
      return character;
  }
}

}  // namespace

UnicodeString ZStringDictionary::Lookup(std::string_view key_text) {
  size_t equals = key_text.find('=');
  // Without an equals sign the whole text is the key.
  std::string_view key = key_text.substr(0, equals);
  // Held from the search to the insertion, so threads that ask for a new key at once agree on one
  // default.
  std::lock_guard lock(mutex_);
  if (auto found = translations_.find(key); found != translations_.end()) return found->second;
  if (auto found = defaults_.find(key); found != defaults_.end()) return found->second;
  // Nothing is stored here, so a later call that brings a text can still set the default.
  if (equals == key_text.npos) return {};
  UnicodeString text = DecodeCaretEscapes(NativeToWString(key_text.substr(equals + 1)));
  return defaults_.emplace(key, text).first->second;
}

void ZStringDictionary::AddFile(std::span<const uint8_t> bytes) {
  std::u16string line;
  bool is_escaped = false;
  std::u16string text = DecodeFile(bytes);
  // Ends the last line too, since a line is only stored when its end is met.
  text += u'\n';
  for (char16_t character : text) {
    if (character == u'\r' || character == u'\n') {
      // CR LF counts as two line ends; the empty line between them is skipped here.
      if (!line.empty()) AddLine(line);
      line.clear();
      // A backslash at the end of a line is dropped and doesn't reach into the next one.
      is_escaped = false;
    } else if (is_escaped) {
      line += AfterBackslash(character);
      is_escaped = false;
    } else if (character == u'\\') {
      is_escaped = true;
    } else if (character != u'"') {
      line += character;
    }
  }
}

void ZStringDictionary::AddLine(std::u16string_view line) {
  size_t equals = line.find(u'=');
  // Without an equals sign the text is empty; npos + 1 would wrap to 0 and take the whole line.
  std::u16string_view text = equals == line.npos ? std::u16string_view() : line.substr(equals + 1);
  std::lock_guard lock(mutex_);
  // emplace leaves a key that is already there alone, so a file added later only fills gaps.
  translations_.emplace(WStringToNativeString(line.substr(0, equals)), DecodeCaretEscapes(text));
}

void ZStringDictionary::Clear() {
  std::lock_guard lock(mutex_);
  translations_.clear();
  defaults_.clear();
}

ZStringDictionary& GetStringDictionary() {
  static auto* const dictionary = new ZStringDictionary;  // never destroyed: failures at the very end need texts too
  return *dictionary;
}

std::u16string DecodeCaretEscapes(std::u16string_view text) {
  std::u16string result;
  result.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != u'^') {
      result += text[i];
      continue;
    }
    if (++i == text.size()) break;  // a caret at the end is dropped
    const Escape* escape =
        std::find_if(std::begin(kEscapes), std::end(kEscapes), [&](const Escape& e) { return e.letter == text[i]; });
    if (escape != std::end(kEscapes)) {
      result += escape->character;
    } else if (text.substr(i, 2) == u"U+" && i + 6 <= text.size()) {
      int unit = 0;
      // A digit whose value comes back below 0 counts as 0.
      for (char16_t digit : text.substr(i + 2, 4)) unit = unit << 4 | std::max(0, HexDigitValue(digit));
      result += char16_t(unit);
      // In "^U+00E9" i stands on the U; 5 more puts it on the last digit, and the loop steps past
      // that.
      i += 5;
    } else {
      // The caret goes back in, so "^1" is still there for ReplaceParam.
      result += {u'^', text[i]};
    }
  }
  return result;
}
