/*
 * Reads tokens by cutting them off the front of a view of the remaining text; nothing is copied,
 * so the text must outlive the cursor and the views it returns. SkipBlanks runs before each token
 * is tested, and Take is the step that consumes.
 */
#include "framework/layout/layout_cursor.h"

#include <algorithm>
#include <stdexcept>

#include "platform/text/ascii.h"

namespace {

constexpr int kMaxDepth = 200;

bool IsWordCharacter(char c) { return platform::IsASCIILetterOrDigit(c) || c == '_'; }

size_t CountLeading(std::string_view text, auto belongs) {
  return size_t(std::ranges::find_if_not(text, belongs) - text.begin());
}

}  // namespace

bool LayoutCursor::AtEnd() {
  SkipBlanks();
  return rest_.empty();
}

bool LayoutCursor::Accept(std::string_view token) {
  SkipBlanks();
  if (!rest_.starts_with(token)) return false;
  Take(token.size());
  return true;
}

bool LayoutCursor::IsAtOneOf(std::string_view characters) {
  return !AtEnd() && characters.find(rest_.front()) != characters.npos;
}

std::string_view LayoutCursor::ReadIdentifier() {
  // A leading digit is refused, so `12a` is no name; at a sign such as `+` the count is 0 and the
  // result is empty.
  if (AtEnd() || platform::IsASCIIDigit(rest_.front())) return {};
  return Take(CountLeading(rest_, IsWordCharacter));
}

std::optional<int32_t> LayoutCursor::ReadNumber() {
  if (AtEnd() || !platform::IsASCIIDigit(rest_.front())) return {};
  uint32_t number = 0;
  // Unsigned arithmetic makes the wrapping well defined: 4294967297 becomes 1.
  for (char digit : Take(CountLeading(rest_, platform::IsASCIIDigit))) number = number * 10 + uint32_t(digit - '0');
  return int32_t(number);
}

std::optional<std::string_view> LayoutCursor::ReadText() {
  if (!IsAtOneOf("'")) return {};
  const size_t end = rest_.find('\'', 1);
  if (end == rest_.npos) return {};
  // For `'ab'` the closing quote is at 3: four characters are taken and the middle two returned.
  return Take(end + 1).substr(1, end - 1);
}

LayoutCursor::Nesting::Nesting(LayoutCursor& cursor) : cursor_(cursor) {
  // Checked before counting, because the destructor doesn't run when a constructor throws.
  if (cursor.depth_ >= kMaxDepth) throw std::logic_error("Warning! (depth < kMaxDepth)");
  ++cursor.depth_;
}

// With only blanks left the search gives npos, which the minimum turns into the whole rest.
void LayoutCursor::SkipBlanks() { Take(std::min(rest_.find_first_not_of(kLayoutBlanks), rest_.size())); }

std::string_view LayoutCursor::Take(size_t count) {
  const std::string_view taken = rest_.substr(0, count);
  rest_.remove_prefix(count);
  return taken;
}
