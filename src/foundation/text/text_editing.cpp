#include "foundation/text/text_editing.h"

#include <algorithm>
#include <span>

#include "foundation/text/char_classes.h"
#include "foundation/text/number_parsing.h"

namespace {

std::span<char16_t> GetRange(std::u16string& text, size_t first, ptrdiff_t last) {
  const size_t end = last < 0 ? text.size() : std::min(size_t(last) + 1, text.size());
  return {text.data() + std::min(first, end), text.data() + end};
}

}  // namespace

std::u16string ToUpperString(std::u16string_view text) {
  std::u16string result(text);
  std::transform(result.begin(), result.end(), result.begin(), ToUpperChar);
  return result;
}

std::u16string ToLowerString(std::u16string_view text) {
  std::u16string result(text);
  std::transform(result.begin(), result.end(), result.begin(), ToLowerChar);
  return result;
}

std::u16string TrimLeadingBlanks(std::u16string_view text) {
  return std::u16string(text.substr(std::min(text.find_first_not_of(u' '), text.size())));
}

std::u16string TrimTrailingBlanks(std::u16string_view text) {
  return std::u16string(text.substr(0, text.find_last_not_of(u' ') + 1));
}

std::u16string TrimBlanks(std::u16string_view text) { return TrimLeadingBlanks(TrimTrailingBlanks(text)); }

std::u16string StripExtension(std::u16string_view text) { return std::u16string(text.substr(0, text.rfind(u'.'))); }

std::u16string TextAfterLast(std::u16string_view text, char16_t unit) {
  size_t last = text.rfind(unit);
  return last == text.npos ? std::u16string() : std::u16string(text.substr(last + 1));
}

std::u16string DropLast(std::u16string_view text, size_t count) {
  return std::u16string(text.substr(0, text.size() - std::min(count, text.size())));
}

std::u16string RemoveTrailingEllipsis(std::u16string_view text) {
  if (text.ends_with(u'\u2026')) text.remove_suffix(1);
  return DropLast(text, text.ends_with(u"...") ? 3 : 0);
}

std::u16string StripTrailingNumber(std::u16string_view text) {
  return std::u16string(ParseInteger(TextAfterLast(text, u' ')) ? text.substr(0, text.rfind(u' ')) : text);
}

std::u16string ReplaceChar(std::u16string text, char16_t from, char16_t to, size_t first, ptrdiff_t last) {
  std::ranges::replace(GetRange(text, first, last), from, to);
  return text;
}

std::u16string RemoveChar(std::u16string text, char16_t unit, size_t first, ptrdiff_t last) {
  const std::span<char16_t> range = GetRange(text, first, last);
  const auto removed = size_t(range.end() - std::remove(range.begin(), range.end(), unit));
  return text.erase(size_t(range.data() - text.data()) + range.size() - removed, removed);
}

size_t ReplaceText(std::u16string& text, std::u16string_view from, std::u16string_view to) {
  size_t count = 0, begin = 0;
  std::u16string result;
  for (size_t at = text.find(from); at != text.npos; at = text.find(from, begin), ++count) {
    result.append(text, begin, at - begin).append(to);
    begin = at + from.size();
  }
  if (count > 0) text = result.append(text, begin);
  return count;
}

size_t ReplaceCaretParam(std::u16string& text, int n, std::u16string_view replacement) {
  const char16_t placeholder[] = {u'^', char16_t(u'0' + n)};
  return ReplaceText(text, {placeholder, 2}, replacement);
}

std::u16string StripMnemonics(std::u16string text, bool keep_bracketed) {
  text.resize(std::min(text.find(u" \b"), text.size()));
  for (size_t at = text.find(u"(&"); !keep_bracketed && at != text.npos; at = text.find(u"(&", at + 1)) {
    if (at + 3 >= text.size() || text[at + 3] != u')') continue;
    text.erase(at, 4);
    break;
  }
  std::u16string result;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == u'&' && (++i == text.size())) break;
    result += text[i];
  }
  return result;
}

std::u16string EscapeAmpersands(std::u16string text) {
  ReplaceText(text, u"&", u"&&");
  return text;
}
