#include "foundation/text/text_editing.h"

#include <algorithm>

#include "foundation/text/char_classes.h"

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

std::u16string ReplaceChar(std::u16string text, char16_t from, char16_t to) {
  std::replace(text.begin(), text.end(), from, to);
  return text;
}

std::u16string RemoveChar(std::u16string text, char16_t unit) {
  std::erase(text, unit);
  return text;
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
