#include "foundation/text/unicode_string.h"

#include <memory>

#include "foundation/exceptions.h"
#include "platform/text/code_units.h"

namespace NanoTrellis {
namespace {

// Older files hold a character beyond the basic plane as two three-byte sequences. Such a text is written anew, so that
// equal texts have equal bytes.
bool HasSplitPair(std::string_view text) {
  for (size_t at = text.find('\xED'); at != text.npos && at + 5 < text.size(); at = text.find('\xED', at + 1)) {
    if (uint8_t(text[at + 1]) >= 0xA0 && uint8_t(text[at + 1]) < 0xB0 && text[at + 3] == '\xED' &&
        uint8_t(text[at + 4]) >= 0xB0) {
      return true;
    }
  }
  return false;
}

std::string JoinSplitPairs(std::string text) {
  if (!HasSplitPair(text)) return text;
  try {
    return UTF16ToUTF8(UTF8ToUTF16(text));
  } catch (const OperationFailedException&) {
    return text;  // no Unicode anyway
  }
}

template <class Text>
const Text& Publish(std::atomic<const Text*>& form, Text text) {
  auto made = std::make_unique<const Text>(std::move(text));
  const Text* present = nullptr;
  if (form.compare_exchange_strong(present, made.get(), std::memory_order_acq_rel)) return *made.release();
  return *present;  // another thread was quicker
}

}  // namespace

std::string UTF16ToUTF8(std::u16string_view text) {
  std::string result;
  result.reserve(text.size());
  while (!text.empty()) platform::AppendCharacter(result, platform::TakeCharacter(text));
  return result;
}

std::u16string UTF8ToUTF16(std::string_view text) {
  std::u16string result;
  result.reserve(text.size());
  while (!text.empty()) {
    const std::optional<char32_t> character = platform::TakeCharacter(text);
    if (!character)
      ThrowOperationFailedText(
          "$$$/Err/Basics/Unicode/UCS4NotSupported=A 32 bit UCS4 character was found; this is not supported.");
    platform::AppendCharacter(result, *character);
  }
  return result;
}

UnicodeString::Body::Body(std::u16string text) : utf16(new std::u16string(std::move(text))) {}
UnicodeString::Body::Body(std::string text) : utf8(new std::string(std::move(text))) {}
UnicodeString::Body::~Body() {
  delete utf16.load(std::memory_order_relaxed);
  delete utf8.load(std::memory_order_relaxed);
}

// Never destroyed: global objects hold empty texts until the very end.
const SharedHandle<UnicodeString::Body>& UnicodeString::EmptyBody() {
  static const auto* const empty = new SharedHandle<Body>(std::in_place, std::string());
  return *empty;
}

UnicodeString::UnicodeString() : body_(EmptyBody()) {}

UnicodeString::UnicodeString(const char16_t* units, size_t length)
    : UnicodeString(length == kToTerminator ? std::u16string_view(units) : std::u16string_view(units, length)) {}

UnicodeString::UnicodeString(std::u16string_view units) : body_(std::in_place, std::u16string(units)) {}

UnicodeString::UnicodeString(const char* utf8, size_t length)
    : UnicodeString(length == kToTerminator ? std::string_view(utf8) : std::string_view(utf8, length)) {}

UnicodeString::UnicodeString(std::string_view utf8) : body_(std::in_place, JoinSplitPairs(std::string(utf8))) {}

const std::u16string& UnicodeString::UTF16() const {
  if (const std::u16string* text = body_->utf16.load(std::memory_order_acquire)) return *text;
  return Publish(body_->utf16, UTF8ToUTF16(UTF8()));
}

const std::string& UnicodeString::UTF8() const {
  if (const std::string* text = body_->utf8.load(std::memory_order_acquire)) return *text;
  return Publish(body_->utf8, UTF16ToUTF8(*body_->utf16.load(std::memory_order_acquire)));
}

bool UnicodeString::IsEmpty() const {
  if (const std::string* text = body_->utf8.load(std::memory_order_acquire)) return text->empty();
  return UTF16().empty();
}

bool operator==(const UnicodeString& a, const UnicodeString& b) {
  return a.body_.SharesBodyWith(b.body_) || a.UTF8() == b.UTF8();
}

std::strong_ordering operator<=>(const UnicodeString& a, const UnicodeString& b) { return a.UTF8() <=> b.UTF8(); }

}  // namespace NanoTrellis
