#pragma once

#include <cstdint>
#include <string>

#include "foundation/text/unicode_string.h"

// A name as documents store it: narrow text, and Unicode text where the document has it.
class SStringPair {
 public:
  SStringPair() = default;
  SStringPair(const NanoTrellis::UnicodeString& text, std::string narrow, int32_t code = -1)
      : text_(text), narrow_(std::move(narrow)), code_(code), has_unicode_(true) {}
  explicit SStringPair(std::string narrow, int32_t code = -1) : narrow_(std::move(narrow)), code_(code) {}

  const NanoTrellis::UnicodeString& GetUnicodeString() const { return text_; }
  const std::string& GetNarrowString() const { return narrow_; }
  int32_t GetCode() const { return code_; }
  bool HasUnicode() const { return has_unicode_; }

  // Compares the Unicode texts when both have one, else the narrow texts.
  friend bool operator==(const SStringPair& a, const SStringPair& b) {
    return a.has_unicode_ && b.has_unicode_ ? a.text_ == b.text_ : a.narrow_ == b.narrow_;
  }

 private:
  NanoTrellis::UnicodeString text_;
  std::string narrow_;
  int32_t code_ = -1;
  bool has_unicode_ = false;
};
