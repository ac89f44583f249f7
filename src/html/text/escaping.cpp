#include "html/text/escaping.h"

#include "foundation/text/hex_digits.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/unicode_string.h"
#include "platform/text/ascii.h"
#include "platform/text/code_units.h"

namespace {

void AppendReference(std::u16string& text, char16_t unit) {
  text += u"&#";
  for (char digit : std::to_string(uint32_t(unit))) text += char16_t(digit);
  text += u';';
}

// Writes the units of `marks` and all from 127 to 255 as references. What lies beyond is the page's encoding's
// business.
std::u16string EscapeMarks(std::u16string_view text, std::u16string_view marks) {
  std::u16string result;
  for (char16_t unit : text) {
    if ((unit >= 127 && unit <= 255) || marks.find(unit) != marks.npos)
      AppendReference(result, unit);
    else
      result += unit;
  }
  return result;
}

// Whether text that follows an ampersand makes a reference with it: "amp;", "#38;" or "#x26;".
bool CompletesReference(std::u16string_view text) {
  size_t length = text.starts_with(u'#') ? 1 : 0;
  size_t start = length;
  while (length < text.size() && platform::IsASCIILetterOrDigit(text[length])) length++;
  return length > start && length < text.size() && text[length] == u';';
}

bool IsLetterOr(std::u16string_view marks, char16_t unit) {
  return platform::IsASCIILetterOrDigit(unit) || marks.find(unit) != marks.npos;
}

// Characters that don't stay become the bytes of their UTF-8.
template <class Stays>
std::u16string PercentEscape(std::u16string_view text, const Stays& stays) {
  std::u16string url;
  while (!text.empty()) {
    const bool is_pair = text.size() > 1 && platform::IsLeadingSurrogate(text[0]);
    const std::u16string_view character = text.substr(0, is_pair ? 2 : 1);
    text.remove_prefix(character.size());
    if (stays(character[0])) {
      url += character;
    } else {
      for (char byte : NanoTrellis::UTF16ToUTF8(character)) {
        url += u'%';
        AppendHexByte(url, uint8_t(byte), HexLetters::kLower);
      }
    }
  }
  return url;
}

// The length of "scheme://host:port".
size_t MeasureOrigin(std::u16string_view url) {
  const size_t scheme = url.find(u"://"), host = scheme == url.npos ? 0 : scheme + 3;
  size_t end = host;
  while (end < url.size() && IsLetterOr(u".", url[end])) ++end;
  if (end == host || end == url.size() || url[end] != u':') return end;
  do ++end;
  while (end < url.size() && platform::IsASCIIDigit(url[end]));
  return end;
}

}  // namespace

std::u16string EscapeHTMLText(std::u16string_view text) { return EscapeMarks(text, u"\"&'<>"); }
std::u16string EscapeHandler(std::u16string_view script) { return EscapeMarks(script, u"\"&<>"); }

std::u16string EscapeLoneAmpersands(std::u16string_view markup) {
  std::u16string result;
  for (size_t i = 0; i < markup.size(); i++) {
    if (markup[i] == u'&' && !CompletesReference(markup.substr(i + 1)))
      AppendReference(result, markup[i]);
    else
      result += markup[i];
  }
  return result;
}

std::u16string EscapeTypedURL(std::u16string_view url) {
  std::u16string result;
  for (char16_t unit : EscapeLoneAmpersands(url)) {
    if (unit == u'"' || unit == u'<' || unit == u'>')
      AppendReference(result, unit);
    else
      result += unit;
  }
  return result;
}

std::u16string EscapeApostrophes(std::u16string_view text) {
  std::u16string result(text);
  ReplaceText(result, u"\\", u"\\\\");
  ReplaceText(result, u"'", u"\\'");
  ReplaceText(result, u"\r\n", u" ");
  return ReplaceChar(ReplaceChar(std::move(result), u'\r', u' '), u'\n', u' ');
}

std::u16string EscapeScriptString(std::u16string_view text) {
  std::u16string result = EscapeApostrophes(text);
  ReplaceText(result, u"<", u"\\x3c");
  ReplaceText(result, u"--", u"\\x2d\\x2d");
  return result;
}

std::u16string EscapeComment(std::u16string_view text) {
  std::u16string result;
  for (char16_t unit : text) {
    if (unit == u'-' && result.ends_with(u'-')) result += u' ';
    result += unit;
  }
  return result;
}

std::u16string EscapeURL(std::u16string_view path, bool escape_double_byte) {
  return PercentEscape(path,
                       [=](char16_t unit) { return unit > 255 ? !escape_double_byte : IsLetterOr(u"@_-/*.", unit); });
}

std::u16string EscapeWholeURL(std::u16string_view url, bool as_utf8) {
  const std::u16string origin(url.substr(0, MeasureOrigin(url)));
  url.remove_prefix(origin.size());
  if (!as_utf8) return origin + EscapeURL(url, false);
  return origin + PercentEscape(url, [](char16_t unit) { return IsLetterOr(u"!#$%()*+,-./:;=?@_", unit); });
}

std::u16string EscapeLettersInURL(std::u16string_view url) {
  return PercentEscape(url, [](char16_t unit) { return unit < 128; });
}

std::u16string EscapeBlanksInURL(std::u16string_view url) {
  return PercentEscape(url, [](char16_t unit) { return unit > u' ' && unit != 127; });
}

std::u16string MakeScriptIdentifier(std::u16string_view text) {
  std::u16string identifier;
  if (!text.empty() && platform::IsASCIIDigit(text[0])) identifier = u"id";
  for (char16_t unit : text) identifier += platform::IsASCIILetterOrDigit(unit) ? unit : u'_';
  return identifier;
}
