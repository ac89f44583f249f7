#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "foundation/text/unicode_string.h"

// The texts of the program in the user's language, by key. A key comes with its English text ("$$$/Path/None=<None>"),
// which holds where no file translates it. May be asked on any thread.
class ZStringDictionary {
 public:
  // The translation, else the first English text that came with this key, else nothing.
  NanoTrellis::UnicodeString Lookup(std::string_view key_text);

  // Adds the lines of a string file: key=text, as UTF-8 or as UTF-16 with a byte-order mark. Double quotes are left
  // out; a backslash keeps a quote or backslash and writes \b, \n, \r and \t. The first line of a key holds.
  void AddFile(std::span<const uint8_t> bytes);

  void Clear();

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  using Texts = std::unordered_map<std::string, NanoTrellis::UnicodeString, Hash, std::equal_to<>>;

  void AddLine(std::u16string_view line);

  std::mutex mutex_;
  Texts translations_;
  Texts defaults_;
};

// The one that every localised text is looked up in.
ZStringDictionary& GetStringDictionary();

// Texts write special characters as a caret and a letter, "^}" for an apostrophe, or as "^U+00E9". What is no such
// escape stays, above all the places ^0 to ^9 of parameters.
std::u16string DecodeCaretEscapes(std::u16string_view text);
