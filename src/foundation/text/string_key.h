#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "foundation/text/unicode_string.h"

namespace NanoTrellis {

class StringKey;

// What a message key fills in for ^0 to ^9: a text, a whole number or the text of another key.
class StringKeyParam {
 public:
  enum class Kind { kNestedKey, kText, kNumber };

  StringKeyParam() = default;  // the empty text
  StringKeyParam(const UnicodeString& text) : value_(text) {}
  StringKeyParam(int64_t number) : value_(number) {}
  StringKeyParam(const StringKey& key);

  Kind GetKind() const;
  // Each is for its own kind only.
  const UnicodeString& GetText() const;
  int64_t GetNumber() const;
  const StringKey& GetNestedKey() const;

  friend bool operator==(const StringKeyParam& a, const StringKeyParam& b);

 private:
  std::variant<UnicodeString, int64_t, std::shared_ptr<const StringKey>> value_;
};

// Names a text for the user, which is made only when it is shown, in the user's language. A key literal holds a path
// and the English text: "$$$/Err/General/MemFull=There was not enough memory available.". A plain key carries a
// finished text instead, as its parameter ^0.
class StringKey {
 public:
  StringKey();  // the empty key: plain, with the empty text
  StringKey(const char* literal);
  StringKey(const char* literal, const StringKeyParam& param);
  StringKey(const char* literal, std::vector<StringKeyParam> params);
  StringKey(const UnicodeString& text);

  void SetKeyText(const char* literal);  // removes all parameters
  // Grows the list with empty texts up to `index` when it is shorter.
  void SetParam(size_t index, const StringKeyParam& param);

  size_t GetParamCount() const { return params_.size(); }
  const StringKeyParam& GetParam(size_t index) const;
  bool HasKeyText() const { return has_key_text_; }
  const std::string& GetKeyText() const { return key_text_; }
  UnicodeString GetDefaultText() const;  // what follows the first equals sign
  bool IsEmpty() const;

  friend bool operator==(const StringKey& a, const StringKey& b) = default;

 private:
  bool has_key_text_ = false;
  std::string key_text_;
  std::vector<StringKeyParam> params_;
};

// Finds the text of a key in the user's language. Lives in the framework, which installs it.
class StringKeyResolver {
 public:
  virtual ~StringKeyResolver() = default;
  virtual UnicodeString Resolve(const StringKey& key) const = 0;
};

// `resolver` stays the caller's; null takes the installed one away.
void SetStringKeyResolver(const StringKeyResolver* resolver);

// The text of a key from the installed resolver, or its English text when there is none.
UnicodeString LocalizeStringKey(const StringKey& key);

// The English text of a key with its parameters in place.
UnicodeString ExpandDefaultText(const StringKey& key);

}  // namespace NanoTrellis
