#pragma once

#include <atomic>
#include <compare>
#include <string>
#include <string_view>

#include "foundation/shared_handle.h"

namespace NanoTrellis {

// An immutable text. Copies share one body, which holds the text as UTF-8, as UTF-16 or as both: the missing form is
// made the first time it is asked for and then kept. Texts may be read on several threads at once.
//
// Unpaired surrogates survive as three bytes each. Text that isn't UTF-8 can be read back as bytes; asking for its
// UTF-16 form throws an OperationFailedException.
class UnicodeString {
 public:
  static constexpr size_t kToTerminator = size_t(-1);

  UnicodeString();
  UnicodeString(const char16_t* units, size_t length = kToTerminator);
  UnicodeString(std::u16string_view units);
  UnicodeString(const std::u16string& units) : UnicodeString(std::u16string_view(units)) {}
  explicit UnicodeString(const char* utf8, size_t length = kToTerminator);
  explicit UnicodeString(std::string_view utf8);
  explicit UnicodeString(const std::string& utf8) : UnicodeString(std::string_view(utf8)) {}

  // Zero-terminated; valid as long as any copy of this text.
  const char16_t* GetUTF16() const { return UTF16().c_str(); }
  const char* GetUTF8() const { return UTF8().c_str(); }
  size_t GetLength() const { return UTF16().size(); }     // in UTF-16 units
  size_t GetUTF8Length() const { return UTF8().size(); }  // in bytes
  std::u16string AsWString() const { return UTF16(); }

  // The same forms as standard strings; valid as long as any copy of this text.
  const std::u16string& UTF16() const;
  const std::string& UTF8() const;

  bool IsEmpty() const;
  bool IsNotEmpty() const { return !IsEmpty(); }

  // The order is that of the code points, and so of the UTF-8 bytes.
  friend bool operator==(const UnicodeString& a, const UnicodeString& b);
  friend std::strong_ordering operator<=>(const UnicodeString& a, const UnicodeString& b);

 private:
  struct Body {
    Body() = default;
    explicit Body(std::u16string text);
    explicit Body(std::string text);
    ~Body();

    // Set once, then never changed.
    mutable std::atomic<const std::u16string*> utf16{nullptr};
    mutable std::atomic<const std::string*> utf8{nullptr};
  };

  static const SharedHandle<Body>& EmptyBody();

  SharedHandle<Body> body_;
};

// Text as UTF-8 and back. An unpaired surrogate is written as three bytes and read back; a pair that was written as two
// three-byte sequences is read as the pair. Throws an OperationFailedException for bytes that are no such text.
std::string UTF16ToUTF8(std::u16string_view text);
std::u16string UTF8ToUTF16(std::string_view text);

}  // namespace NanoTrellis
