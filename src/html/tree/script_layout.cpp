#include "html/tree/script_layout.h"

#include "foundation/exceptions.h"
#include "html/tree/code_style.h"

namespace {

constexpr std::u16string_view kOpeningMark = u"<!--";
constexpr std::u16string_view kClosingScriptMark = u"// -->";
constexpr std::u16string_view kClosingStyleMark = u"-->";

constexpr bool IsBlank(char16_t unit) {
  return unit == u' ' || unit == u'\t' || unit == u'\f' || unit == u'\u200B' || unit == u'\n' || unit == u'\r';
}

// A whole string with its quotation marks, or else one character.
std::u16string_view NextToken(std::u16string_view code) {
  char16_t quote = code[0];
  if (quote != u'"' && quote != u'\'') return code.substr(0, 1);
  size_t end = 1;
  while (end < code.size() && code[end] != quote) end += code[end] == u'\\' ? 2 : 1;
  return code.substr(0, end + 1);
}

std::u16string LayOut(std::u16string_view code, const TreeWriterSettings& settings) {
  std::u16string line_break = MakeLineBreak(settings.line_endings), result;
  int32_t braces = 0, parentheses = 0;
  bool in_line = false;
  while (!code.empty()) {
    std::u16string_view token = NextToken(code);
    code.remove_prefix(token.size());
    char16_t first = token[0];
    if (!in_line && IsBlank(first)) continue;
    if (first == u'{') braces++;
    if (first == u'}') braces--;
    if (first == u'(') parentheses++;
    if (first == u')') parentheses--;
    if (!in_line) result += line_break + MakeIndent(braces, settings.indent);
    result += token;
    if (first == u'}' && braces == 0) result += line_break;
    in_line = first != u'{' && first != u'}' && (first != u';' || parentheses != 0);
  }
  return result;
}

std::u16string Enclose(const std::u16string& code, std::u16string_view opening_mark, std::u16string_view closing_mark,
                       const TreeWriterSettings& settings) {
  std::u16string line_break = MakeLineBreak(settings.line_endings);
  return line_break + std::u16string(opening_mark) + line_break + code + line_break + std::u16string(closing_mark);
}

}  // namespace

std::u16string FormatScript(std::u16string_view script, const TreeWriterSettings& settings, bool is_xml) {
  size_t opening = script.find(kOpeningMark), closing = script.rfind(kClosingScriptMark);
  if (opening == script.npos || closing == script.npos || closing < opening)
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/HtmlUtilities/Errors/BadScript=There was an invalid scripting element.");
  size_t begin = opening + kOpeningMark.size();
  const std::u16string code = LayOut(script.substr(begin, closing - begin), settings);
  return is_xml ? Enclose(code, u"// <![CDATA[", u"// ]]>", settings)
                : Enclose(code, kOpeningMark, kClosingScriptMark, settings);
}

std::u16string FormatStyle(std::u16string_view style, const TreeWriterSettings& settings, bool is_xml) {
  if (size_t closing = style.rfind(kClosingStyleMark); closing != style.npos) style = style.substr(0, closing);
  if (size_t opening = style.find(kOpeningMark); opening != style.npos)
    style.remove_prefix(opening + kOpeningMark.size());
  const std::u16string rules = LayOut(style, settings);
  return is_xml ? rules : Enclose(rules, kOpeningMark, kClosingStyleMark, settings);
}
