#include "html/tree/typed_markup.h"

#include "foundation/text/text_comparison.h"
#include "platform/text/ascii.h"

namespace {

// Whether a tag of that name begins there: "<style", but not "<style-guide".
bool BeginsTag(std::u16string_view markup, std::u16string_view opening) {
  constexpr std::u16string_view kEndsOfNames = u" \t\r\n\f/>";
  return StartsWith(markup, opening, false) && markup.size() > opening.size() &&
         kEndsOfNames.find(markup[opening.size()]) != kEndsOfNames.npos;
}

// A ">" between quotation marks doesn't end a tag.
size_t MeasureTag(std::u16string_view markup) {
  char16_t quote = 0;
  for (size_t at = 0; at < markup.size(); ++at) {
    const char16_t unit = markup[at];
    if (quote == 0 && unit == u'>') return at + 1;
    if (unit == quote)
      quote = 0;
    else if (quote == 0 && (unit == u'"' || unit == u'\''))
      quote = unit;
  }
  return markup.size();
}

size_t MeasureContent(std::u16string_view markup, std::u16string_view end_tag) {
  size_t length = 0;
  while (length < markup.size() && !BeginsTag(markup.substr(length), end_tag)) ++length;
  return length;
}

// No element begins in a comment.
size_t MeasureComment(std::u16string_view markup) {
  constexpr std::u16string_view kEnd = u"-->";
  const size_t end = markup.find(kEnd, 2);  // "<!-->" is a whole one
  return end == markup.npos ? markup.size() : end + kEnd.size();
}

}  // namespace

std::vector<MarkupPart> SplitTypedMarkup(std::u16string_view markup) {
  std::vector<MarkupPart> parts;
  size_t at = 0;
  const auto cut = [&](size_t length, TextPlace place) {
    if (length > 0) parts.push_back({markup.substr(0, length), place});
    markup.remove_prefix(length);
    at = 0;
  };
  while ((at = markup.find(u'<', at)) != markup.npos) {
    const std::u16string_view rest = markup.substr(at);
    const bool is_script = BeginsTag(rest, u"<script");
    if (is_script || BeginsTag(rest, u"<style")) {
      cut(at + MeasureTag(rest), TextPlace::kMarkup);
      cut(MeasureContent(markup, is_script ? u"</script" : u"</style"),
          is_script ? TextPlace::kScript : TextPlace::kStyle);
    } else if (rest.starts_with(u"<!--")) {
      at += MeasureComment(rest);
    } else {
      at += rest.size() > 1 && platform::IsASCIILetter(rest[1]) ? MeasureTag(rest) : 1;
    }
  }
  cut(markup.size(), TextPlace::kMarkup);
  return parts;
}
