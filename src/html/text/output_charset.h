#pragma once

#include <span>
#include <string>
#include <string_view>

#include "webdoc/output/output_settings.h"

// Where a text stands says how a character can be written as a number: "&#321;" in markup, "\u0141" in scripts, "\141 "
// in style sheets.
enum class TextPlace { kMarkup, kScript, kStyle };

// The encoding of a page: the label that the page declares and the bytes that it is written in.
struct OutputCharset {
  int code_page;
  std::u16string label;

  bool IsUnicode() const;
  // Characters that the encoding lacks become numbers, and those that no page may hold "?".
  std::string Encode(std::u16string_view text, TextPlace place = TextPlace::kMarkup) const;
};

// UTF-8 for "automatic" and for encodings that nobody knows.
OutputCharset GetOutputCharset(const TreeWriterSettings& settings);

// The encodings that a user can choose, UTF-8 first. GetOutputCharset keeps each of their code pages as it is.
struct OfferedCharset {
  int code_page;
  const char* name;
};
std::span<const OfferedCharset> GetOfferedCharsets();
