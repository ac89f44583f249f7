#include "metadata/metadata_text.h"

#include <bit>
#include <optional>

#include "foundation/text/encoding_mapper.h"
#include "foundation/text/native_text.h"

namespace {

// The text up to the end of its last whole sequence; nothing when a byte stands where it can't.
std::optional<std::string_view> TakeWholeSequences(std::string_view text) {
  constexpr int kLongestSequence = 6;
  size_t whole = 0;
  int due = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    const int length = UTF8SequenceLength(uint8_t(text[i]));
    if ((length == 1) != (due > 0) || length > kLongestSequence) return std::nullopt;
    if (length > 0) due = (due > 0 ? due : length) - 1;
    if (due == 0) whole = i + 1;
  }
  return text.substr(0, whole);
}

}  // namespace

int UTF8SequenceLength(uint8_t byte) { return std::countl_one(byte); }

bool IsValidUTF8(std::string_view text) { return TakeWholeSequences(text) == text; }

std::string NativeToUTF8(std::string_view text, bool may_be_cut) {
  const std::optional<std::string_view> whole = TakeWholeSequences(text);
  if (whole && (may_be_cut || whole->size() == text.size())) return std::string(*whole);
  return NanoTrellis::UTF16ToUTF8(WindowsLatinToWString(text));
}

std::string UTF8ToNative(std::string_view text) { return WStringToNativeString(NativeToWString(text)); }
